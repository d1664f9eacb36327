#pragma once

#include "config/AbTest.h"
#include "config/GlobalConfig.h"
#include "config/Session.h"
#include "config/SheetColumns.h"
#include "engine/Log.h"

// A design sheet as a table of records. The record's own start values are the defaults of its columns.
//
//     struct StoreRow { std::string name, group; std::vector<int> refreshCost; CurrencyType currency{}; };
//     SheetTable<StoreRow> stores{"StoreInfo", [](Columns<StoreRow>& column) {
//         column("Name", &StoreRow::name).Key();                  // two key columns: Find(type, rating)
//         column("ab group id", &StoreRow::group).TestGroup();    // the player's own variant is found first
//         column("Refresh Cost", &StoreRow::refreshCost, ';');
//         column("Currency", &StoreRow::currency, Match::Contains);
//     }};
//     const StoreRow* row = stores.Find("ItemStore");
//
// Read at first use or by Load, dropped with the session. What is wrong with a cell or a row is logged, the rest goes on.
namespace kelmor
{

enum class Repeated
{
    Last, // takes the place of the earlier row
    First,
    Collect, // FindAll gives them together
    Refuse   // the first one counts, and an error is logged
};

struct SheetRules
{
    std::string_view tab = {}; // only this one; without it all
    Repeated repeated = Repeated::Last;
    int from = std::numeric_limits<int>::min(); // rows whose (first) key is a number outside are refused: it may index an array
    int to = std::numeric_limits<int>::max();
    std::string_view fallback = {}; // the key of the row that Get gives for unknown ones
    bool variants = false;          // the whole sheet has A/B variants
};

namespace sheets
{
class Index
{
public:
    // Where the next row belongs: at the end, in the place of an earlier one, or nowhere.
    std::optional<std::size_t> Place(const RowReader& row, const SheetRules& rules, std::size_t count);
    // All rows with this key; the player's own test group first.
    const std::vector<std::uint32_t>& Find(const KeyText& key) const;

private:
    struct Entry
    {
        std::vector<std::uint32_t> places;
        bool borrowed = false; // from a test group: its row answers to the plain key while no plain row does
    };
    TextMap<Entry> m_entries;
    std::string m_kinds;
    bool m_hasGroups = false;
};
} // namespace sheets

template <class Row>
class SheetTable
{
public:
    SheetTable(std::string sheet, void (*describe)(Columns<Row>&), SheetRules rules = {})
        : m_sheet(std::move(sheet)), m_describe(describe), m_rules(rules)
    {}

    // Throws SheetError if the sheet as a whole is broken. At first use that is only logged, and the table is empty.
    void Load()
    {
        auto loaded = LoadAll();
        m_data->sets = std::move(loaded);
        m_data->loaded = true;
    }

    // Null for an unknown key. Valid as long as the session.
    template <class... Keys>
    const Row* Find(const Keys&... keys) const
    {
        const Set& set = Current();
        const auto& places = set.index.Find(sheets::KeyText(keys...));
        return places.empty() ? nullptr : &set.rows[places.front()];
    }
    template <class... Keys>
    std::vector<const Row*> FindAll(const Keys&... keys) const
    {
        const Set& set = Current();
        std::vector<const Row*> found;
        for (const std::uint32_t place : set.index.Find(sheets::KeyText(keys...))) found.push_back(&set.rows[place]);
        return found;
    }
    // The fallback row for an unknown key; without one, a row of defaults.
    template <class... Keys>
    const Row& Get(const Keys&... keys) const
    {
        static const Row defaults{};
        const Row* row = Find(keys...);
        if (!row && !m_rules.fallback.empty()) row = Find(m_rules.fallback);
        return row ? *row : defaults;
    }

    // In load order. With test groups it has every group's rows: the player's are those that Find gives for their key.
    const std::vector<Row>& Rows() const { return Current().rows; }
    auto begin() const { return Rows().begin(); }
    auto end() const { return Rows().end(); }

private:
    struct Set
    {
        std::vector<Row> rows;
        sheets::Index index;
    };
    struct Data
    {
        AbTestDataContainer<Set> sets;
        bool loaded = false;
    };

    Set LoadSet(const std::string& name) const
    {
        const Spreadsheet sheet(name);
        sheets::RowReader reader(sheet);
        Set set;
        if (!m_rules.tab.empty() && !sheet.HasCategory(m_rules.tab)) return set;
        for (const Spreadsheet::Tab& tab : sheet.Tabs()) {
            if (!m_rules.tab.empty() && tab.name != m_rules.tab) continue;
            for (std::size_t i = 0; i < tab.rows.size(); ++i) {
                reader.Begin(tab, i);
                try {
                    Row row{};
                    Columns<Row> columns(reader, row);
                    m_describe(columns);
                    if (!columns.IsKept()) continue;
                    const auto place = set.index.Place(reader, m_rules, set.rows.size());
                    if (place == set.rows.size())
                        set.rows.push_back(std::move(row));
                    else if (place)
                        set.rows[*place] = std::move(row);
                } catch (...) {
                    LogFailure(reader.Where());
                }
            }
        }
        return set;
    }

    AbTestDataContainer<Set> LoadAll() const
    {
        AbTestDataContainer<Set> sets;
        sets.Load(m_sheet, [this](const std::string& name) { return LoadSet(name); }, m_rules.variants);
        return sets;
    }

    const Set& Current() const
    {
        if (!m_data->loaded) {
            m_data->loaded = true;
            try {
                m_data->sets = LoadAll();
            } catch (const SheetError&) {
                LogFailure(m_sheet);
            }
        }
        return m_data->sets.GetDataSet();
    }

    std::string m_sheet;
    void (*m_describe)(Columns<Row>&);
    SheetRules m_rules;
    mutable Session<Data> m_data;
};

} // namespace kelmor
