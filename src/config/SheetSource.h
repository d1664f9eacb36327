#pragma once

#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace kelmor
{

// Reads the bytes of design sheets from a folder or from the bundle "design". The text format of the sheet N is the asset N;
// its binary format is the asset N + "b".
class SheetSource
{
public:
    virtual ~SheetSource() = default;
    virtual std::shared_ptr<const std::string> Read(std::string_view asset) = 0; // null if it doesn't exist
    virtual std::vector<std::string> Names() = 0; // names of all assets, without folders and extensions
};

// Reads the .csv files in a folder and returns them in the binary format. Thread-safe.
class FolderSheets final : public SheetSource
{
public:
    explicit FolderSheets(const std::filesystem::path& folder);
    std::shared_ptr<const std::string> Read(std::string_view asset) override;
    std::vector<std::string> Names() override;

private:
    std::map<std::string, std::vector<std::filesystem::path>> m_files; // by sheet
};

// SetSheetSource sets the sheets that ship with the game, which survive a restart. Updated sheets replace them until then.
// Without a source, all sheets count as missing.
void SetSheetSource(std::shared_ptr<SheetSource> source);
void UseUpdatedSheets(std::shared_ptr<SheetSource> source);
SheetSource* GetSheetSource();

} // namespace kelmor
