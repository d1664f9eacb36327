#pragma once

#include "config/TextMap.h"
#include "engine/Event.h"

#include <algorithm>
#include <memory>
#include <set>
#include <vector>

// What a player owns of one kind, in the order in which it came. An entry never changes: a change is another entry in its
// place, told once. Whoever holds an entry keeps the state of that moment.
//     const auto hero = m_heroes.Find(id);
//     Hero better = *hero;
//     ++better.info.star;
//     m_heroes.Put(std::move(better), HeroChange::ImproveRarity);
//     On(Roster<Hero, HeroChange>::OnChanged, &Self::ShowChange);      // before, after, why; none before: it is new
// A T has an Id() and a Settle(const T* before), which works out what follows from its record.
namespace kelmor
{

template <class T, class Change>
class Roster
{
public:
    using Entry = std::shared_ptr<const T>;

    Entry Find(std::string_view id) const // none for an unknown id
    {
        const auto place = m_places.find(id);
        return place == m_places.end() ? nullptr : m_all[place->second];
    }
    const std::vector<Entry>& All() const { return m_all; }

    // Another number after every change: for what is worked out from several of them.
    unsigned Revision() const { return m_revision; }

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
        ++m_revision;
        OnChanged(before, after, why);
    }

    void Remove(std::string_view id, Change why)
    {
        const Entry before = Find(id);
        if (!before) return;
        std::erase(m_all, before);
        Number();
        m_new.erase(std::string(id));
        ++m_revision;
        OnChanged(before, nullptr, why);
    }

    // All of them, as the server tells it; each one is told.
    void Replace(std::vector<T> things, Change why)
    {
        for (const auto& [id, place] : m_places) m_known.insert(id);
        m_all.clear();
        m_places.clear();
        ++m_revision;
        for (T& thing : things) Put(std::move(thing), why);
        std::erase_if(m_new, [this](const std::string& id) { return !m_places.contains(id); });
        m_known.clear();
        m_isLoaded = true;
    }

    // What came after the first load, until the player has looked at it.
    bool IsNew(std::string_view id) const { return m_new.contains(id); }
    bool HasNew() const { return !m_new.empty(); }
    void See(std::string_view id)
    {
        if (const auto mark = m_new.find(id); mark != m_new.end()) m_new.erase(mark);
    }

    // Subscriptions outlast the player's record.
    inline static Event<const Entry&, const Entry&, Change> OnChanged;

private:
    void Number()
    {
        m_places.clear();
        for (std::size_t i = 0; i < m_all.size(); ++i) m_places.emplace(m_all[i]->Id(), i);
    }

    std::vector<Entry> m_all;
    TextMap<std::size_t> m_places;
    std::set<std::string, std::less<>> m_new, m_known; // known: before the load that is under way
    bool m_isLoaded = false;
    unsigned m_revision = 0;
};

} // namespace kelmor
