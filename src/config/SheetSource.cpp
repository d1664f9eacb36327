#include "config/SheetSource.h"

#include "config/Session.h"
#include "config/SheetFile.h"
#include "config/Spreadsheet.h"
#include "engine/Files.h"

#include <filesystem>

namespace kelmor
{
namespace
{
std::shared_ptr<SheetSource> s_source;
Session<std::shared_ptr<SheetSource>> s_updated;
} // namespace

void SetSheetSource(std::shared_ptr<SheetSource> source)
{
    s_source = std::move(source);
    s_updated->reset();
}
void UseUpdatedSheets(std::shared_ptr<SheetSource> source) { *s_updated = std::move(source); }
SheetSource* GetSheetSource() { return *s_updated ? s_updated->get() : s_source.get(); }

FolderSheets::FolderSheets(const std::filesystem::path& folder)
{
    std::error_code missing;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder, missing))
        if (entry.path().extension() == ".csv") m_files[Spreadsheet::Txt2Bin(entry.path().stem().string())] = entry.path();
}

std::shared_ptr<const std::string> FolderSheets::Read(std::string_view asset)
{
    const auto found = m_files.find(asset);
    const auto text = found == m_files.end() ? std::nullopt : ReadFile(found->second.string());
    if (!text) return nullptr;
    return std::make_shared<const std::string>(PackSheet(*text, found->second.stem().string()));
}

std::vector<std::string> FolderSheets::Names()
{
    std::vector<std::string> names;
    for (const auto& [name, path] : m_files) names.push_back(name);
    return names;
}

} // namespace kelmor
