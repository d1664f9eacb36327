#pragma once

#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace kelmor
{

// Where design sheets get their bytes: a folder, or the bundle "design". The text form of a sheet N is the asset N, its
// binary form the asset N + "b".
class SheetSource
{
public:
    virtual ~SheetSource() = default;
    virtual std::shared_ptr<const std::string> Read(std::string_view asset) = 0; // null: there is none
    virtual std::vector<std::string> Names() = 0; // of all assets, without folders and extensions
};

// Comma-separated files (.csv) below a folder, as people write them; served in the binary form. Safe on any thread.
class FolderSheets final : public SheetSource
{
public:
    explicit FolderSheets(const std::filesystem::path& folder);
    std::shared_ptr<const std::string> Read(std::string_view asset) override;
    std::vector<std::string> Names() override;

private:
    std::map<std::string, std::vector<std::filesystem::path>> m_files; // by sheet
};

// Those that come with the game outlive a restart; updated ones take their place until then. Without a source every sheet is
// missing.
void SetSheetSource(std::shared_ptr<SheetSource> source);
void UseUpdatedSheets(std::shared_ptr<SheetSource> source);
SheetSource* GetSheetSource();

} // namespace kelmor
