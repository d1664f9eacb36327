#pragma once

#include "config/SheetRows.h"

#include <atomic>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

// The design sheets, as the game reads them: no price, reward or limit is written a second time.
//     const ServerSheet<StoreRow> stores{"StoreInfo", &DescribeStore};        // the row from the feature's StoreRows.h
//     const ServerSetting<int> kTicketMax{"PvpTicketMax", 10};                 // from the sheet GameConfig
// Read at first use. Several threads may ask; rows stay valid until the program ends.
namespace kelmor::practice
{

// Where they come from: every PracticeServer says so when it begins.
class ServerSheets
{
public:
    static void Use(const std::string& folder, const std::string& overrideSuffix);
    static Spreadsheet Open(const std::string& name);
    static std::uint32_t Changes() { return s_changes; } // another number when others may be read

private:
    static std::atomic<std::uint32_t> s_changes;
};

template <class Row>
class ServerSheet : public SheetQuestions<ServerSheet<Row>, Row>
{
public:
    ServerSheet(std::string sheet, void (*describe)(Columns<Row>&), SheetRules rules = {})
        : m_sheet(std::move(sheet)), m_describe(describe), m_rules(rules)
    {}

private:
    friend SheetQuestions<ServerSheet, Row>;
    const SheetRows<Row>& Current() const
    {
        const std::lock_guard lock(m_mutex);
        if (m_read.empty() || m_seen != ServerSheets::Changes()) {
            m_seen = ServerSheets::Changes();
            try {
                m_read.push_back(std::make_unique<SheetRows<Row>>(ServerSheets::Open(m_sheet), m_describe, m_rules));
            } catch (const SheetError&) {
                LogFailure(m_sheet);
                m_read.push_back(std::make_unique<SheetRows<Row>>());
            }
        }
        return *m_read.back();
    }
    const SheetRules& Rules() const { return m_rules; }
    static std::string_view TestGroup() { return {}; } // nobody is in a test here

    std::string m_sheet;
    void (*m_describe)(Columns<Row>&);
    SheetRules m_rules;
    mutable std::mutex m_mutex;
    mutable std::vector<std::unique_ptr<const SheetRows<Row>>> m_read; // the last one counts; nobody loses a row
    mutable std::uint32_t m_seen = 0;
};

std::string_view FindSetting(std::string_view key); // empty: there is none

template <class T>
class ServerSetting
{
public:
    ServerSetting(const char* key, T fallback) : m_key(key), m_fallback(std::move(fallback)) {}
    T Get() const
    {
        T value = m_fallback;
        ReadCell(FindSetting(m_key), value);
        return value;
    }
    operator T() const { return Get(); }

private:
    const char* m_key;
    T m_fallback;
};

} // namespace kelmor::practice
