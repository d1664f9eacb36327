#include "config/SheetFile.h"

#include "config/Spreadsheet.h"
#include "engine/Log.h"
#include "engine/Text.h"
#include "proto/Record.h"

#include <algorithm>
#include <list>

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

void Join(proto::DataSpreadsheet part, proto::DataSpreadsheet& all)
{
    if (!part.header.Has()) return;
    for (auto& own = part.header.Make().headings; !own.empty() && own.back().empty(); own.pop_back())
        for (proto::DataRow& row : part.rows) row.rowEntries.resize(own.size() - 1); // a spreadsheet program has added columns
    if (!all.header.Has()) return void(all = std::move(part));
    auto& headings = all.header.Make().headings;
    std::vector<std::size_t> places;
    for (const std::string_view heading : part.header->headings) {
        places.push_back(static_cast<std::size_t>(std::ranges::find(headings, heading) - headings.begin()));
        if (places.back() == headings.size()) headings.push_back(heading);
    }
    for (const proto::DataRow& row : part.rows) {
        std::vector<std::string_view> cells(headings.size());
        for (std::size_t i = 0; i < places.size(); ++i) cells[places[i]] = row.rowEntries[i];
        all.rows.push_back({row.category, std::move(cells)});
    }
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

std::string PackSheet(std::string_view text, std::string_view name) { return PackSheet(std::vector{std::string(text)}, name); }

std::string PackSheet(const std::vector<std::string>& texts, std::string_view name)
{
    constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";
    std::list<std::string> lines; // the cells are views into them
    proto::DataSpreadsheet all;
    for (std::string_view text : texts) {
        if (text.starts_with(kByteOrderMark)) text.remove_prefix(kByteOrderMark.size());
        std::vector<std::string> rows = SplitLines(text);
        std::erase_if(rows, [](const std::string& row) { return row.find_first_not_of(',') == row.npos; }); // blank rows
        Join(ReadTextSheet(lines.emplace_back(Join(rows, kLineBreak)), name), all);
    }
    for (proto::DataRow& row : all.rows) row.rowEntries.resize(std::max(row.rowEntries.size(), all.header->headings.size()));
    return proto::Write(all);
}

std::map<std::string, std::vector<std::filesystem::path>> SheetFiles(const std::vector<std::filesystem::path>& files)
{
    std::map<std::string, std::filesystem::path> ordered;
    for (const std::filesystem::path& file : files) {
        const auto [known, isNew] = ordered.emplace(file.stem().string(), file);
        if (!isNew) LogError("{} is ignored, because {} has the same name", file.string(), known->second.string());
    }
    std::map<std::string, std::vector<std::filesystem::path>> sheets;
    for (const auto& [stem, file] : ordered) sheets[stem.substr(0, stem.find('.'))].push_back(file);
    return sheets;
}

} // namespace kelmor
