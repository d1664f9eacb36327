#pragma once

#include "config/TextMap.h"
#include "engine/Event.h"

#include <algorithm>
#include <memory>
#include <set>
#include <vector>

// The things of one kind that a player owns, in the order in which they were received. Entries are immutable: a change replaces
// the entry and raises OnChanged once. A stored entry keeps the state of its time.
//     const auto hero = m_heroes.Find(id);
//     Hero better = *hero;
//     ++better.info.star;
//     m_heroes.Put(std::move(better), HeroChange::ImproveRarity);
//     On(Roster<Hero, HeroChange>::OnChanged, &Self::ShowChange);      // before (null: new), after, reason
// T needs Id() and Settle(const T* before), which updates everything that depends on its record.
namespace kelmor
{

template <class T, class Change>
class Roster
{
public:
    using Entry = std::shared_ptr<const T>;

    Entry Find(std::string_view id) const // null if the id is unknown
    {
        const auto place = m_places.find(id);
        return place == m_places.end() ? nullptr : m_all[place->second];
    }
    const std::vector<Entry>& All() const { return m_all; }

    void Put(T thing, Change why)
    {
        const std::string id(thing.Id());
        const auto known = m_places.find(id);
        const Entry before = known == m_places.end() ? nullptr : m_all[known->second];
        thing.Settle(before.get());
        const Entry after = std::make_shared<const T>(std::move(thing));
        if (before) {
            m_all[known->second] = after;
        } else {
            m_places.emplace(id, m_all.size());
            m_all.push_back(after);
            if (m_isLoaded && !m_known.contains(id)) m_new.insert(id);
        }
        OnChanged(before, after, why);
    }

    void Remove(std::string_view id, Change why)
    {
        const Entry before = Find(id);
        if (!before) return;
        std::erase(m_all, before);
        Number();
        m_new.erase(std::string(id));
        OnChanged(before, nullptr, why);
    }

    // Replaces all entries by those from the server. Raises OnChanged for each.
    void Replace(std::vector<T> things, Change why)
    {
        for (const auto& [id, place] : m_places) m_known.insert(id);
        m_all.clear();
        m_places.clear();
        for (T& thing : things) Put(std::move(thing), why);
        std::erase_if(m_new, [this](const std::string& id) { return !m_places.contains(id); });
        m_known.clear();
        m_isLoaded = true;
    }

    // Things received after the first load are new until See is called.
    bool IsNew(std::string_view id) const { return m_new.contains(id); }
    bool HasNew() const { return !m_new.empty(); }
    void See(std::string_view id)
    {
        if (const auto mark = m_new.find(id); mark != m_new.end()) m_new.erase(mark);
    }

    // Subscriptions remain when the player's data is loaded again.
    inline static Event<const Entry&, const Entry&, Change> OnChanged;

private:
    void Number()
    {
        m_places.clear();
        for (std::size_t i = 0; i < m_all.size(); ++i) m_places.emplace(m_all[i]->Id(), i);
    }

    std::vector<Entry> m_all;
    TextMap<std::size_t> m_places;
    std::set<std::string, std::less<>> m_new, m_known; // known: ids from before the current load
    bool m_isLoaded = false;
};

} // namespace kelmor
