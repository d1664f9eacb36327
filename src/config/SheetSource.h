#pragma once

#include <filesystem>
#include <memory>
#include <optional>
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
    virtual std::optional<std::string> Read(std::string_view asset) = 0;
    virtual std::vector<std::string> Names() = 0; // of all assets, without folders and extensions
};

// Outlives a restart. Without a source every sheet is missing.
void SetSheetSource(std::shared_ptr<SheetSource> source);
SheetSource* GetSheetSource();

} // namespace kelmor
