#pragma once

#include "collection/troops/TroopTables.h"
#include "collection/units/Roster.h"

// The soldiers that a player owns, to follow one hero each.
//     TroopMgr& troops = player.Get<TroopMgr>();
//     if (const auto troop = troops.Of(hero.info)) model = GetTroopOverrideData(troop->info.type).TroopMeleeModel;
namespace kelmor
{

struct PlayerTroop
{
    proto::TroopInfo info;
    std::string_view Id() const { return info.index.Has() ? std::string_view(info.index) : std::string_view(info.type); }
    void Settle(const PlayerTroop*) {}
};

enum class TroopChange
{
    Loaded,
    Other,
    NewTroop
};

class TroopMgr
{
public:
    using Troops = Roster<PlayerTroop, TroopChange>;
    using Entry = Troops::Entry;

    Entry Find(std::string_view index) const { return m_troops.Find(index); }
    Entry FindType(std::string_view type) const; // the first of that kind
    Entry Of(const proto::MemHero& hero) const;  // who follows him; null: the default troop
    const std::vector<Entry>& All() const { return m_troops.All(); }

    void Load(std::vector<proto::TroopInfo> troops);
    void Update(std::vector<proto::TroopInfo> troops); // only these

    static int PowerOf(const proto::TroopInfo& troop);

private:
    Troops m_troops;
};

} // namespace kelmor
