#include "config/SheetFile.h"

#include "config/Spreadsheet.h"
#include "engine/Log.h"
#include "engine/Text.h"
#include "proto/Record.h"

#include <algorithm>

namespace kelmor
{
namespace
{
constexpr std::string_view kLineBreak = "\r\n";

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

proto::DataSpreadsheet ReadTextSheet(std::string_view text, std::string_view name)
{
    proto::DataSpreadsheet sheet;
    while (!text.empty()) {
        const std::size_t end = std::min(text.find(kLineBreak), text.size());
        const std::string_view line = text.substr(0, end);
        text.remove_prefix(std::min(end + kLineBreak.size(), text.size()));
        if (line.empty()) continue;
        auto cells = SplitCells(line);
        const std::string_view category = cells.front();
        cells.erase(cells.begin());
        if (!sheet.header.Has()) {
            sheet.header.Make().headings = std::move(cells);
            continue;
        }
        if (cells.size() < sheet.header->headings.size()) {
            LogWarning("Spreadsheet: {} Is missing some data", name);
            cells.resize(sheet.header->headings.size());
        }
        sheet.rows.push_back({category, std::move(cells)});
    }
    return sheet;
}

proto::DataSpreadsheet ReadBinarySheet(std::string_view bytes, std::string_view name)
{
    try {
        auto sheet = proto::Read<proto::DataSpreadsheet>(bytes);
        const bool isWhole =
            sheet.header.Has() && std::ranges::all_of(sheet.rows, [](const proto::DataRow& row) { return row.category.Has(); });
        if (isWhole) return sheet;
    } catch (const proto::WireError& failure) {
        throw SheetError(fmt::format("Spreadsheet: {} can't be decoded: {}", name, failure.what()));
    }
    throw SheetError(fmt::format("Spreadsheet: {} lacks its headings or a row's category", name));
}

std::string PackSheet(std::string_view text, std::string_view name)
{
    constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";
    if (text.starts_with(kByteOrderMark)) text.remove_prefix(kByteOrderMark.size());
    const std::string lines = Join(SplitLines(text), kLineBreak);
    return proto::Write(ReadTextSheet(lines, name));
}

} // namespace kelmor
