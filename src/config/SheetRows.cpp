#include "config/SheetRows.h"

#include <cstring>
#include <fmt/format.h>

namespace kelmor::sheets
{

void KeyText::Add(std::string_view text)
{
    // The length in front distinguishes ("a", "bc") from ("ab", "c").
    const auto length = static_cast<std::uint32_t>(text.size());
    bytes.append(reinterpret_cast<const char*>(&length), sizeof length).append(text);
    kinds += 't';
}

void KeyText::AddNumber(std::int64_t number)
{
    bytes.append(reinterpret_cast<const char*>(&number), sizeof number);
    kinds += 'n';
}

std::optional<std::int64_t> KeyText::FirstNumber() const
{
    if (!kinds.starts_with('n')) return {};
    std::int64_t number;
    std::memcpy(&number, bytes.data(), sizeof number);
    return number;
}

void RowReader::Begin(const Spreadsheet::Tab& tab, std::size_t row)
{
    m_tab = &tab;
    m_row = row;
    m_next = 0;
    key = KeyText();
    group.clear();
}

std::string_view RowReader::Find(std::string_view heading, int number, bool mayLack)
{
    if (m_next == m_places.size() || m_places[m_next].heading != heading || m_places[m_next].number != number) {
        const std::size_t mark = heading.find("{}");
        const std::string name = mark == heading.npos
                                     ? std::string(heading)
                                     : fmt::format("{}{}{}", heading.substr(0, mark), number, heading.substr(mark + 2));
        const int column = m_sheet.GetHeadingIndex(name);
        if (column < 0 && !mayLack && m_lacking.insert(name).second)
            LogWarning("Spreadsheet: {} Does not contain heading ({})", m_sheet.Name(), name);
        m_places.resize(m_next);
        m_places.push_back({std::string(heading), number, column});
    }
    const int column = m_places[m_next++].column;
    if (column < 0) return {};
    ++cellsFound;
    const Spreadsheet::Row& cells = m_tab->rows[m_row];
    return static_cast<std::size_t>(column) < cells.size() ? cells[static_cast<std::size_t>(column)] : std::string_view();
}

void RowReader::Complain(std::string_view heading, std::string_view complaint) const
{
    m_sheet.Complain(m_tab->name, heading, static_cast<int>(m_row), complaint);
}

std::string RowReader::Where() const
{
    const Spreadsheet::Row& cells = m_tab->rows[m_row];
    return fmt::format("Spreadsheet: {}({} + {}: {})", m_sheet.Name(), m_tab->name, m_row, cells.empty() ? "" : cells.front());
}

std::optional<std::size_t> Index::Place(const RowReader& row, const SheetRules& rules, std::size_t count)
{
    if (row.key.kinds.empty()) return count;
    m_kinds = row.key.kinds;
    if (const auto number = row.key.FirstNumber(); number && (*number < rules.from || *number > rules.to)) {
        LogWarning("{} has the key {}, which is not from {} to {}", row.Where(), *number, rules.from, rules.to);
        return {};
    }
    const auto place = static_cast<std::uint32_t>(count);
    std::string key = row.key.bytes;
    if (!row.group.empty()) {
        m_hasGroups = true;
        m_entries.try_emplace(key, Entry{{place}, true});
        key += row.group;
    }
    const auto [found, isNew] = m_entries.try_emplace(std::move(key));
    Entry& entry = found->second;
    if (isNew || entry.borrowed) {
        entry = {{place}, false};
        return count;
    }
    switch (rules.repeated) {
    case Repeated::Last:
        LogWarning("{} repeats the key of an earlier row and replaces it", row.Where());
        return entry.places.front();
    case Repeated::Collect:
        entry.places.push_back(place);
        return count;
    case Repeated::Refuse:
        LogError("{} repeats the key of an earlier row", row.Where());
        return {};
    case Repeated::First:
        LogWarning("{} repeats the key of an earlier row and is ignored", row.Where());
        break;
    }
    return {};
}

const std::vector<std::uint32_t>& Index::Find(const KeyText& key, std::string_view testGroup) const
{
    static const std::vector<std::uint32_t> none;
    if (!m_kinds.empty() && key.kinds != m_kinds)
        throw std::logic_error("a sheet table is asked for another kind of key than it has");
    if (m_hasGroups && !testGroup.empty()) {
        const auto own = m_entries.find(key.bytes + std::string(testGroup));
        if (own != m_entries.end()) return own->second.places;
    }
    const auto found = m_entries.find(key.bytes);
    return found == m_entries.end() ? none : found->second.places;
}

} // namespace kelmor::sheets
