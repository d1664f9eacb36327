#include "config/Spreadsheet.h"

#include "config/SheetFile.h"
#include "config/SheetSource.h"
#include "config/Values.h"
#include "engine/Log.h"
#include "engine/Text.h"

#include <algorithm>

namespace kelmor
{
namespace
{
constexpr std::string_view EMPTY_OVERRIDE_VAL = "<empty>";
constexpr std::string_view REMOVE_OVERRIDE_VAL = "<remove>";
constexpr std::string_view ADD_FILE_SUFFIX = "_ADD";

// The names of HTML.
constexpr std::pair<std::string_view, std::uint32_t> kColorNames[] = {
    {"black", 0x000000}, {"silver", 0xC0C0C0}, {"gray", 0x808080},  {"white", 0xFFFFFF},   {"maroon", 0x800000},
    {"red", 0xFF0000},   {"purple", 0x800080}, {"green", 0x008000}, {"fuchsia", 0xFF00FF}, {"lime", 0x00FF00},
    {"olive", 0x808000}, {"yellow", 0xFFFF00}, {"navy", 0x000080},  {"blue", 0x0000FF},    {"teal", 0x008080},
    {"aqua", 0x00FFFF},  {"grey", 0x808080},   {"orange", 0xFFA500}};

std::string s_overrideSuffix;

void Merge(const Spreadsheet::Row& from, Spreadsheet::Row& to, std::size_t idColumn)
{
    for (std::size_t i = 0; i < to.size(); ++i)
        if (i != idColumn && !from[i].empty()) to[i] = from[i] == EMPTY_OVERRIDE_VAL ? std::string_view() : from[i];
}
} // namespace

void Spreadsheet::SetOverrideSuffix(std::string suffix) { s_overrideSuffix = std::move(suffix); }
const std::string& Spreadsheet::OverrideSuffix() { return s_overrideSuffix; }

std::string ReadCell(std::string_view cell, std::string& value)
{
    if (!cell.empty()) value = cell;
    return {};
}
std::string ReadCell(std::string_view cell, bool& value)
{
    if (!cell.empty()) value = EqualsIgnoringCase(cell, "true");
    return {};
}

std::string ReadCell(std::string_view cell, Color& value)
{
    if (cell.empty()) return {};
    for (const auto& [name, rgb] : kColorNames)
        if (EqualsIgnoringCase(cell, name)) return value = Color::Hex(rgb), std::string();
    try {
        value = KUtility::ToColor(cell);
    } catch (const std::invalid_argument&) {
        return "is not a colour";
    }
    return {};
}

std::string UnknownName(std::string_view cell, std::string_view prettyFunction)
{
    const std::size_t start = prettyFunction.rfind("E = ") + 4;
    return fmt::format("could not resolve enum ({}) in type: {}", cell,
                       prettyFunction.substr(start, prettyFunction.rfind(']') - start));
}

Spreadsheet::Spreadsheet(std::string name, std::string_view idHeading)
    : Spreadsheet(std::move(name), GetSheetSource(), s_overrideSuffix, idHeading)
{}

Spreadsheet::Spreadsheet(std::string name, SheetSource* source, const std::string& overrideSuffix, std::string_view idHeading)
    : m_name(std::move(name))
{
    const std::string overriding = m_name + overrideSuffix;
    if (const std::string* base = Open(source, Txt2Bin(m_name))) {
        auto file = ReadBinarySheet(*base, m_name);
        TakeHeadings(file, idHeading);
        Append(std::move(file));
        if (!overrideSuffix.empty()) Lay(source, Txt2Bin(overriding), &Spreadsheet::Override);
    } else if (const std::string* text = Open(source, m_name)) {
        auto file = ReadTextSheet(*text, m_name);
        TakeHeadings(file, idHeading);
        Append(std::move(file));
    } else {
        LogError("SpreadSheet: Could not open file \"{}\"", m_name);
        return;
    }
    Lay(source, Txt2Bin(overriding + std::string(ADD_FILE_SUFFIX)), &Spreadsheet::Append);
}

const std::string* Spreadsheet::Open(SheetSource* source, const std::string& asset)
{
    auto bytes = source ? source->Read(asset) : nullptr;
    return bytes ? m_files.emplace_back(std::move(bytes)).get() : nullptr;
}

void Spreadsheet::TakeHeadings(const proto::DataSpreadsheet& file, std::string_view idHeading)
{
    for (const std::string_view heading : file.header->headings) {
        const std::size_t column = m_headings.size();
        if (!m_headings.emplace(heading, column).second)
            throw SheetError(fmt::format("Spreadsheet: {} has the heading \"{}\" twice", m_name, heading));
        if (!idHeading.empty() && heading == idHeading) m_idColumn = column;
    }
}

void Spreadsheet::Lay(SheetSource* source, const std::string& asset, void (Spreadsheet::*over)(proto::DataSpreadsheet))
{
    const std::string* bytes = Open(source, asset);
    if (!bytes) return;
    auto file = ReadBinarySheet(*bytes, asset);
    if (file.header->headings.size() == m_headings.size())
        (this->*over)(std::move(file));
    else
        LogWarning("Spreadsheet has inconsistent heading. File: {}", asset);
}

Spreadsheet::Tab& Spreadsheet::MakeTab(std::string_view category)
{
    const auto [place, isNew] = m_tabPlaces.emplace(category, m_tabs.size());
    if (isNew) m_tabs.push_back({category, {}});
    return m_tabs[place->second];
}

void Spreadsheet::Append(proto::DataSpreadsheet file)
{
    Tab* tab = nullptr;
    for (proto::DataRow& row : file.rows) {
        if (!tab || tab->name != row.category) tab = &MakeTab(row.category);
        tab->rows.push_back(std::move(row.rowEntries));
    }
}

void Spreadsheet::Override(proto::DataSpreadsheet file)
{
    // Find the row for each id of the base sheet; the last one counts. Categories that only exist in the override are searched
    // row by row, and there a row must also have the same number of cells.
    std::unordered_map<std::string_view, Places> ids;
    for (const Tab& tab : m_tabs) {
        Places& places = ids[tab.name];
        for (std::size_t row = 0; row < tab.rows.size(); ++row)
            if (m_idColumn < tab.rows[row].size()) places[tab.rows[row][m_idColumn]] = row;
    }

    for (proto::DataRow& row : file.rows) {
        if (row.rowEntries.size() <= m_idColumn) continue;
        std::string_view id = row.rowEntries[m_idColumn];
        const bool remove = id.starts_with(REMOVE_OVERRIDE_VAL);
        if (remove) id.remove_prefix(REMOVE_OVERRIDE_VAL.size());
        std::vector<Row>& rows = MakeTab(row.category).rows;

        const auto indexed = ids.find(row.category);
        std::size_t place = rows.size();
        if (indexed != ids.end()) {
            const auto found = indexed->second.find(id);
            if (found != indexed->second.end()) place = found->second;
        } else {
            const auto found = std::find_if(rows.begin(), rows.end(), [&](const Row& other) {
                return other.size() == row.rowEntries.size() && other[m_idColumn] == id;
            });
            place = static_cast<std::size_t>(found - rows.begin());
        }

        if (place == rows.size()) {
            if (remove) continue;
            if (indexed != ids.end()) indexed->second[id] = place;
            rows.push_back(std::move(row.rowEntries));
        } else if (!remove) {
            if (rows[place].size() == row.rowEntries.size()) Merge(row.rowEntries, rows[place], m_idColumn);
        } else {
            rows.erase(rows.begin() + static_cast<std::ptrdiff_t>(place));
            if (indexed == ids.end()) continue;
            indexed->second.erase(id);
            for (auto& [otherId, otherPlace] : indexed->second)
                if (otherPlace > place) --otherPlace;
        }
    }
}

std::vector<std::string> Spreadsheet::Categories() const
{
    std::vector<std::string> names;
    for (const Tab& tab : m_tabs) names.emplace_back(tab.name);
    return names;
}

const Spreadsheet::Tab* Spreadsheet::FindTab(std::string_view category) const
{
    if (m_lastTab < m_tabs.size() && m_tabs[m_lastTab].name == category) return &m_tabs[m_lastTab];
    const auto place = m_tabPlaces.find(category);
    if (place == m_tabPlaces.end()) return nullptr;
    m_lastTab = place->second;
    return &m_tabs[m_lastTab];
}

bool Spreadsheet::HasCategory(std::string_view category) const
{
    if (FindTab(category)) return true;
    if (!m_tabs.empty()) LogWarning("Spreadsheet: {} Does not have category ({})", m_name, category);
    return false;
}

int Spreadsheet::GetNumRows(std::string_view category) const
{
    if (const Tab* tab = FindTab(category)) return static_cast<int>(tab->rows.size());
    LogWarning("Spreadsheet: {} Does not category ({})", m_name, category);
    return 0;
}

int Spreadsheet::GetHeadingIndex(std::string_view heading) const
{
    const auto place = m_headings.find(heading);
    return place == m_headings.end() ? -1 : static_cast<int>(place->second);
}

std::string_view Spreadsheet::GetValue(std::string_view category, std::string_view heading, int row,
                                       std::string_view fallback) const
{
    const int column = GetHeadingIndex(heading);
    if (column < 0) {
        LogWarning("Spreadsheet: {} Does not contain heading ({})", m_name, heading);
        return fallback;
    }
    if (!HasCategory(category)) return fallback;
    const std::vector<Row>& rows = m_tabs[m_lastTab].rows;
    if (row < 0 || static_cast<std::size_t>(row) >= rows.size()) {
        LogWarning("Spreadsheet: {}({} + {}) does not contain row {}", m_name, category, heading, row);
        return fallback;
    }
    const Row& cells = rows[static_cast<std::size_t>(row)];
    return static_cast<std::size_t>(column) < cells.size() ? cells[static_cast<std::size_t>(column)] : fallback;
}

void Spreadsheet::Complain(std::string_view category, std::string_view heading, int row, std::string_view complaint) const
{
    LogWarning("Spreadsheet: {}({} + {} + {}) {}", m_name, category, heading, row, complaint);
}

} // namespace kelmor
