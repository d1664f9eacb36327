#include "config/SheetFile.h"

#include "engine/Log.h"

#include <algorithm>

namespace kelmor
{
namespace
{
std::vector<std::string_view> SplitCells(std::string_view line)
{
    std::vector<std::string_view> cells;
    cells.reserve(static_cast<std::size_t>(std::count(line.begin(), line.end(), ',')) + 1);
    for (std::size_t comma; (comma = line.find(',')) != line.npos; line.remove_prefix(comma + 1))
        cells.push_back(line.substr(0, comma));
    cells.push_back(line);
    return cells;
}
} // namespace

SheetFile ReadTextSheet(std::string_view text, std::string_view sheetName)
{
    constexpr std::string_view kLineBreak = "\r\n";
    SheetFile sheet;
    bool first = true;
    while (!text.empty()) {
        const std::size_t end = std::min(text.find(kLineBreak), text.size());
        const std::string_view line = text.substr(0, end);
        text.remove_prefix(std::min(end + kLineBreak.size(), text.size()));
        if (line.empty()) continue;
        auto cells = SplitCells(line);
        const std::string_view category = cells.front();
        cells.erase(cells.begin());
        if (first) {
            sheet.headings = std::move(cells);
            first = false;
            continue;
        }
        if (cells.size() < sheet.headings.size()) {
            LogWarning("Spreadsheet: {} Is missing some data", sheetName);
            cells.resize(sheet.headings.size());
        }
        sheet.rows.push_back({category, std::move(cells)});
    }
    return sheet;
}

} // namespace kelmor
