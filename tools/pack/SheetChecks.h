#pragma once

#include <filesystem>
#include <vector>

namespace kelmor
{

// Reports mistakes in design sheets with file and line: shifted cells, ids that no sheet has, and effects that aren't in
// their folder. The game's own reader knows neither file nor line.
void CheckSheets(const std::vector<std::filesystem::path>& files, const std::filesystem::path& effects);

} // namespace kelmor
