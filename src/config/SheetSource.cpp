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
    std::vector<std::filesystem::path> files;
    std::error_code missing;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder, missing))
        if (entry.path().extension() == ".csv") files.push_back(entry.path());
    m_files = SheetFiles(files);
}

std::shared_ptr<const std::string> FolderSheets::Read(std::string_view asset)
{
    const std::string name = Spreadsheet::Bin2Txt(asset);
    const auto found = m_files.find(name);
    if (found == m_files.end() || name.size() == asset.size()) return nullptr;
    std::vector<std::string> texts;
    for (const auto& file : found->second)
        if (auto text = ReadFile(file.string())) texts.push_back(std::move(*text));
    return texts.empty() ? nullptr : std::make_shared<const std::string>(PackSheet(texts, name));
}

std::vector<std::string> FolderSheets::Names()
{
    std::vector<std::string> names;
    for (const auto& [name, files] : m_files) names.push_back(Spreadsheet::Txt2Bin(name));
    return names;
}

} // namespace kelmor
