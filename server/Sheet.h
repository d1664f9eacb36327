#pragma once

#include "config/SheetRows.h"

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

// Gives the server access to the client's design sheets, so that no price, reward or limit is defined twice.
//     const ServerSheet<StoreRow> stores{"StoreInfo", &DescribeStore};        // the row from the feature's StoreRows.h
//     const ServerSetting<int> kTicketMax{"PvpTicketMax", 10};                 // from the sheet GameConfig
// Sheets are read at first use and can be used from several threads. Rows stay valid until the program ends.
namespace kelmor::practice
{

// The folder of the sheets. Set by each PracticeServer when it starts.
class ServerSheets
{
public:
    static void Use(const std::string& folder, const std::string& overrideSuffix);
    static Spreadsheet Open(const std::string& name);
    static std::uint32_t Changes() { return s_changes; } // changes whenever sheets may have changed

private:
    static std::atomic<std::uint32_t> s_changes;
};

// A value computed from sheets, once for all users:
//     const FromSheets<CampaignNodes> nodes{[] { return CampaignNodes(normal.Rows(), elite.Rows(), hell.Rows()); }};
//     nodes->Find("C1_E1_Normal");
template <class T>
class FromSheets
{
public:
    explicit FromSheets(std::function<T()> make) : m_make(std::move(make)) {}
    const T& operator*() const
    {
        const std::lock_guard lock(m_mutex);
        if (m_made.empty() || m_seen != ServerSheets::Changes()) {
            m_seen = ServerSheets::Changes();
            m_made.push_back(std::make_unique<const T>(m_make()));
        }
        return *m_made.back();
    }
    const T* operator->() const { return &**this; }

private:
    std::function<T()> m_make;
    mutable std::mutex m_mutex;
    mutable std::vector<std::unique_ptr<const T>>
        m_made; // the last is the current one; the others are kept because references to them may exist
    mutable std::uint32_t m_seen = 0;
};

template <class Row>
class ServerSheet : public SheetQuestions<ServerSheet<Row>, Row>
{
public:
    ServerSheet(std::string sheet, void (*describe)(Columns<Row>&), SheetRules rules = {})
        : m_rules(rules), m_rows([sheet = std::move(sheet), describe, rules] { return Read(sheet, describe, rules); })
    {}

private:
    friend SheetQuestions<ServerSheet, Row>;
    static SheetRows<Row> Read(const std::string& sheet, void (*describe)(Columns<Row>&), const SheetRules& rules)
    try {
        return {ServerSheets::Open(sheet), describe, rules};
    } catch (const SheetError&) {
        LogFailure(sheet);
        return {};
    }
    const SheetRows<Row>& Current() const { return *m_rows; }
    const SheetRules& Rules() const { return m_rules; }
    static std::string_view TestGroup() { return {}; } // the server has no test groups

    const SheetRules m_rules;
    const FromSheets<SheetRows<Row>> m_rows;
};

std::string_view FindSetting(std::string_view key); // empty if there is none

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
