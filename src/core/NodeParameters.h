#pragma once

#include "core/Passby.h"
#include "proto/shared.pb.h"

#include <any>
#include <initializer_list>
#include <map>
#include <string_view>

namespace kelmor
{

// With what a place is entered. The stack and the place share one table: what is removed from it is gone for the next time.
class NodeParameters
{
public:
    struct Entry
    {
        std::string_view name;
        std::any value;
    };

    NodeParameters() = default;
    NodeParameters(std::initializer_list<Entry> entries); // throws std::invalid_argument if a key comes twice

    template <class Key>
    bool Has(const Key& key) const
    {
        return m_values.contains(key.name);
    }
    template <class Key>
    typename Key::Value Get(const Key& key) const // what the key stands for if it wasn't given
    {
        const auto found = m_values.find(key.name);
        return found == m_values.end() ? key.absent : std::any_cast<const typename Key::Value&>(found->second);
    }
    void Set(Entry entry) { m_values[entry.name] = std::move(entry.value); }
    template <class Key>
    void Remove(const Key& key)
    {
        m_values.erase(key.name);
    }

private:
    std::map<std::string_view, std::any> m_values;
};

// Features declare their own beside the place that reads them:
//     namespace key { inline const NodeKey<int> FortressSlot{"FortressSlot", -1}; }
template <class T>
struct NodeKey
{
    using Value = T;
    const char* name;
    T absent{};
    NodeParameters::Entry operator=(T value) const { return {name, std::move(value)}; }
};

struct ResCampaignInfo; // a row of the campaign's own sheet

namespace key
{
// For the stack
inline const NodeKey<bool> IgnoreIdle{"IgnoreIdle"}; // given at all: also while the UI is busy; the screen follows then
inline const NodeKey<bool> IsThread{"IsThread"};     // a side trip: leaving it leads back to here

// For every place
inline const NodeKey<Passby> Snapshot{"Snapshot"}; // the screen's data; given at all: instead of its usual one
inline const NodeKey<std::string> BI{"BI"};        // what the switch is counted under
inline const NodeKey<bool> doTrans{"doTrans", true};
inline const NodeKey<int> forceToTab{"forceToTab"};
inline const NodeKey<bool> Ignore{"Ignore"};         // nothing is shown: somebody is on the way through
inline const NodeKey<bool> IgnoreOnce{"IgnoreOnce"}; // likewise, until it is entered again

inline const NodeKey<std::string> Store{"Store"}; // which one, for whoever has a button to his own

// For the campaign
inline const NodeKey<int> EnterRegion{"EnterRegion", -1}; // the chapter
inline const NodeKey<proto::CampaignDifficulty> EnterDiff{"EnterDiff", proto::CampaignDifficultyNormal};
inline const NodeKey<bool> UseCache{"UseCache"};                             // the chapter that was shown last
inline const NodeKey<const ResCampaignInfo*> EnterCampaign{"EnterCampaign"}; // its chapter and difficulty win
inline const NodeKey<bool> Instant{"Instant", true};                         // without the camera's way to the region
inline const NodeKey<bool> OverrideLoader{"OverrideLoader"};                 // enters again after the map's next load
} // namespace key

} // namespace kelmor
