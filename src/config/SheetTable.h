#pragma once

#include "config/AbTest.h"
#include "config/Session.h"
#include "config/SheetRows.h"

// A design sheet as a table of records. The default values of the record are the defaults of its columns.
//
//     struct StoreRow { std::string name, group; std::vector<int> refreshCost; CurrencyType currency{}; };
//     inline void DescribeStore(Columns<StoreRow>& column)
//     {
//         column("Name", &StoreRow::name).Key();                  // with two key columns: Find(type, rating)
//         column("ab group id", &StoreRow::group).TestGroup();    // rows of the player's test group are found first
//         column("Refresh Cost", &StoreRow::refreshCost, ';');
//         column("Currency", &StoreRow::currency, Match::Contains);
//     }
//     SheetTable<StoreRow> stores{"StoreInfo", &DescribeStore};
//     const StoreRow* row = stores.Find("ItemStore");
//
// If the practice server needs the sheet as well, put the row and its description into a header of their own (StoreRows.h). The
// table is read at first use or by Load, and dropped with the session.
namespace kelmor
{

template <class Row>
class SheetTable : public SheetQuestions<SheetTable<Row>, Row>
{
public:
    SheetTable(std::string sheet, void (*describe)(Columns<Row>&), SheetRules rules = {})
        : m_sheet(std::move(sheet)), m_describe(describe), m_rules(rules)
    {}

    // Throws SheetError if the whole sheet is invalid. At first use the error is only logged, and the table stays empty.
    void Load()
    {
        auto loaded = LoadAll();
        m_data->sets = std::move(loaded);
        m_data->loaded = true;
    }

private:
    friend SheetQuestions<SheetTable, Row>;
    struct Data
    {
        AbTestDataContainer<SheetRows<Row>> sets;
        bool loaded = false;
    };

    AbTestDataContainer<SheetRows<Row>> LoadAll() const
    {
        AbTestDataContainer<SheetRows<Row>> sets;
        sets.Load(
            m_sheet, [this](const std::string& name) { return SheetRows<Row>(Spreadsheet(name), m_describe, m_rules); },
            m_rules.variants);
        return sets;
    }

    const SheetRows<Row>& Current() const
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
    const SheetRules& Rules() const { return m_rules; }
    static std::string_view TestGroup() { return AbTestMgr::LocalAbId(); }

    std::string m_sheet;
    void (*m_describe)(Columns<Row>&);
    SheetRules m_rules;
    mutable Session<Data> m_data;
};

} // namespace kelmor
