#pragma once

#include <filesystem>
#include <vector>

namespace kelmor
{

// Reports mistakes in design sheets with file and line: shifted cells, and ids that no sheet has. The game's own reader knows
// neither file nor line.
void CheckSheets(const std::vector<std::filesystem::path>& files);

} // namespace kelmor
