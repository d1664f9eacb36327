#include "config/SheetSource.h"

#include "config/SheetFile.h"
#include "config/Spreadsheet.h"

#include <fstream>
#include <iterator>

namespace kelmor
{
namespace
{
std::shared_ptr<SheetSource> s_source;
}

void SetSheetSource(std::shared_ptr<SheetSource> source) { s_source = std::move(source); }
SheetSource* GetSheetSource() { return s_source.get(); }

FolderSheets::FolderSheets(const std::filesystem::path& folder)
{
    std::error_code missing;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder, missing))
        if (entry.path().extension() == ".csv") m_files[Spreadsheet::Txt2Bin(entry.path().stem().string())] = entry.path();
}

std::optional<std::string> FolderSheets::Read(std::string_view asset)
{
    const auto found = m_files.find(asset);
    if (found == m_files.end()) return {};
    std::ifstream file(found->second, std::ios::binary);
    const std::string text{std::istreambuf_iterator<char>(file), {}};
    return PackSheet(text, found->second.stem().string());
}

std::vector<std::string> FolderSheets::Names()
{
    std::vector<std::string> names;
    for (const auto& [name, path] : m_files) names.push_back(name);
    return names;
}

} // namespace kelmor
