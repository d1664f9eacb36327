#pragma once

#include "config/SheetColumns.h"
#include "engine/Log.h"

#include <optional>

// An immutable table made from a sheet; any thread can read it. SheetTable.h has the game's tables and server/Sheet.h the
// practice server's. Both use the same description of a row.
namespace kelmor
{

enum class Repeated
{
    Last, // the last row replaces earlier ones
    First,
    Collect, // all rows are kept: see FindAll
    Refuse   // the first row is kept, and an error is logged
};

struct SheetRules
{
    std::string_view tab = {}; // read only this tab; empty: all
    Repeated repeated = Repeated::Last;
    int from = std::numeric_limits<int>::min(); // refuses numeric keys outside from..to, because they may index an array
    int to = std::numeric_limits<int>::max();
    std::string_view fallback = {}; // key of the row that Get returns for unknown keys
    bool variants = false;          // the whole sheet has A/B variants
};

namespace sheets
{
class Index
{
public:
    // Where to store the next row: at the end, in place of an earlier row, or nowhere.
    std::optional<std::size_t> Place(const RowReader& row, const SheetRules& rules, std::size_t count);
    // All rows with this key; those of the test group come first.
    const std::vector<std::uint32_t>& Find(const KeyText& key, std::string_view testGroup) const;

private:
    struct Entry
    {
        std::vector<std::uint32_t> places;
        bool borrowed = false; // of a test group; used for all players until a row without a group replaces it
    };
    TextMap<Entry> m_entries;
    std::string m_kinds;
    bool m_hasGroups = false;
};
} // namespace sheets

template <class Row>
class SheetRows
{
public:
    using Describe = void (*)(Columns<Row>&);

    SheetRows() = default;
    // Errors in a cell or row are logged; the remaining rows are still read.
    SheetRows(const Spreadsheet& sheet, Describe describe, const SheetRules& rules)
    {
        sheets::RowReader reader(sheet);
        if (!rules.tab.empty() && !sheet.HasCategory(rules.tab)) return;
        for (const Spreadsheet::Tab& tab : sheet.Tabs()) {
            if (!rules.tab.empty() && tab.name != rules.tab) continue;
            for (std::size_t i = 0; i < tab.rows.size(); ++i) {
                reader.Begin(tab, i);
                try {
                    Row row{};
                    Columns<Row> columns(reader, row);
                    describe(columns);
                    if (!columns.IsKept()) continue;
                    const auto place = m_index.Place(reader, rules, m_rows.size());
                    if (place == m_rows.size())
                        m_rows.push_back(std::move(row));
                    else if (place)
                        m_rows[*place] = std::move(row);
                } catch (...) {
                    LogFailure(reader.Where());
                }
            }
        }
    }

    const std::vector<Row>& All() const { return m_rows; }
    std::vector<const Row*> FindAll(const sheets::KeyText& key, std::string_view testGroup) const
    {
        std::vector<const Row*> found;
        for (const std::uint32_t place : m_index.Find(key, testGroup)) found.push_back(&m_rows[place]);
        return found;
    }
    const Row* Find(const sheets::KeyText& key, std::string_view testGroup) const
    {
        const auto& places = m_index.Find(key, testGroup);
        return places.empty() ? nullptr : &m_rows[places.front()];
    }

private:
    std::vector<Row> m_rows;
    sheets::Index m_index;
};

// The functions that all tables offer. A Table provides Current() rows, Rules() and the player's TestGroup().
template <class Table, class Row>
class SheetQuestions
{
public:
    // Null for an unknown key.
    template <class... Keys>
    const Row* Find(const Keys&... keys) const
    {
        return Self().Current().Find(sheets::KeyText(keys...), Self().TestGroup());
    }
    template <class... Keys>
    std::vector<const Row*> FindAll(const Keys&... keys) const
    {
        return Self().Current().FindAll(sheets::KeyText(keys...), Self().TestGroup());
    }
    // Returns the fallback row for an unknown key; if there is none, a row of default values.
    template <class... Keys>
    const Row& Get(const Keys&... keys) const
    {
        static const Row defaults{};
        const Row* row = Find(keys...);
        if (const std::string_view fallback = Self().Rules().fallback; !row && !fallback.empty()) row = Find(fallback);
        return row ? *row : defaults;
    }

    // All rows in the order of the sheet, including those of all test groups. Use Find to get the row that applies to the
    // player.
    const std::vector<Row>& Rows() const { return Self().Current().All(); }
    auto begin() const { return Rows().begin(); }
    auto end() const { return Rows().end(); }

private:
    const Table& Self() const { return static_cast<const Table&>(*this); }
};

} // namespace kelmor
