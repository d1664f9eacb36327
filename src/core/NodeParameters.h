#pragma once

#include "core/Passby.h"
#include "proto/shared.pb.h"

#include <any>
#include <initializer_list>
#include <map>
#include <string_view>

namespace kelmor
{

// The parameters with which a place is entered. The navigation stack shares them with the place: a parameter that the place
// removes is also missing when the player comes back.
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
    typename Key::Value Get(const Key& key) const // the key's default if it wasn't given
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

// Features declare their own keys beside the code that reads them:
//     namespace key { inline const NodeKey<int> FortressSlot{"FortressSlot", -1}; }
template <class T>
struct NodeKey
{
    using Value = T;
    const char* name;
    T absent{};
    NodeParameters::Entry operator=(T value) const { return {name, std::move(value)}; }
};

struct ResCampaignInfo; // a row of the campaign sheet

namespace key
{
// For the navigation stack
inline const NodeKey<bool> IgnoreIdle{"IgnoreIdle"}; // if given, enters even while the UI is busy, and shows the screen later
inline const NodeKey<bool> IsThread{"IsThread"};     // a side trip: leaving it leads back to this place

// For all places
inline const NodeKey<Passby> Snapshot{"Snapshot"}; // data for the screen; if given, replaces the default data
inline const NodeKey<std::string> BI{"BI"};        // name of this switch in the analytics
inline const NodeKey<bool> doTrans{"doTrans", true};
inline const NodeKey<int> forceToTab{"forceToTab"};
inline const NodeKey<bool> Ignore{"Ignore"};         // shows no screen: the player is only passing through
inline const NodeKey<bool> IgnoreOnce{"IgnoreOnce"}; // the same, but only for the first time

inline const NodeKey<std::string> Store{"Store"}; // which store, for buttons that lead to one

// For the campaign
inline const NodeKey<int> EnterRegion{"EnterRegion", -1}; // the chapter
inline const NodeKey<proto::CampaignDifficulty> EnterDiff{"EnterDiff", proto::CampaignDifficultyNormal};
inline const NodeKey<bool> UseCache{"UseCache"};                             // return to the chapter shown last
inline const NodeKey<const ResCampaignInfo*> EnterCampaign{"EnterCampaign"}; // overrides EnterRegion and EnterDiff
inline const NodeKey<bool> Instant{"Instant", true};                         // without the camera's flight to the region
inline const NodeKey<bool> OverrideLoader{"OverrideLoader"};                 // enters again after the map has been reloaded
} // namespace key

} // namespace kelmor
