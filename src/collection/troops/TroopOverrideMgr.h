#pragma once

#include "collection/troops/TroopRows.h"
#include "collection/units/Roster.h"
#include "collection/units/UnitRecords.h"

#include <span>

namespace kelmor
{

struct OwnedTroop
{
    proto::TroopInfo info;
    std::string_view Id() const { return info.index; }
    void Settle(const OwnedTroop* before); // fills in defaults: the basic ability, and the highest bond with its hero
    bool IsBound() const { return !info.heroId.empty(); }
};

int MaxTacitWith(const proto::TroopInfo& troop, std::string_view hero); // the highest possible bond between the two

enum class TroopChange
{
    Loaded, // all troops have been loaded
    Other,  // not announced to the player
    Summoned,
    LevelUp,
    Evolved, // a star
    Bound,   // assigned to a hero, or released
    Sold
};

// The troops that a player owns. Heroes without a troop lead the usual soldiers.
//     TroopOverrideMgr& troops = Me().Get<TroopOverrideMgr>();
//     troops.ImproveStar("7");                                  paid with the troop's stones
//     On(TroopOverrideMgr::Troops::OnChanged, &Self::Refresh);   the troop before and after, and the reason
class TroopOverrideMgr
{
public:
    using Troops = Roster<OwnedTroop, TroopChange>;
    using Entry = Troops::Entry;

    // ---- the troops, in the order in which the player got them
    const std::vector<Entry>& GetAll() const { return m_troops.All(); }
    Entry Find(std::string_view index) const { return m_troops.Find(index); }
    const proto::TroopInfo* GetTroopInfo(std::string_view index) const; // null if the player doesn't own it
    const proto::TroopInfo* FindType(std::string_view type) const;      // the first of this type
    const proto::TroopInfo* Of(const proto::MemHero& hero) const;       // the hero's troop; null: the usual soldiers
    int GetUnlockedTroops() const;                                      // number of troops that can be assigned
    bool TroopNotice() const { return m_troops.HasNew(); }
    void See(std::string_view index) { m_troops.See(index); }
    static int PowerOf(const proto::TroopInfo& troop);
    // The factor by which the bond strengthens heals, shields and buffs of the army. 1 without a troop.
    static float BondFactor(const proto::TroopInfo& troop);
    float BondFactor(const proto::MemHero& hero) const;
    static float BondFactor(float tacitValue); // of another player's troop, too
    static const std::string& UsualType();     // of the soldiers that a hero without a troop leads
    static bool EnableTroopSystem();
    inline static bool (*s_isAchieved)(std::string_view quest) = nullptr; // set by the quests

    // Adds the hero's troop for a battle, unless the battle has already set one. Without a troop, the hero leads the usual
    // soldiers.
    void FollowHero(proto::BattleHero& hero) const;

    // ---- upgrades. They are applied at once and then sent to the server. False if the upgrade isn't possible.
    bool SummonTroop(std::string_view index); // paid with the troop's stones
    bool ImproveStar(std::string_view index);
    bool Sell(std::span<const std::string> indices);     // for stones; sells none if one of them can't be sold
    static int StonesFor(const proto::TroopInfo& troop); // the number of stones that selling it brings
    void ChooseAbility(std::string_view index, bool takesNew);
    // Why the troop can't be sold: it is a favourite or assigned to a hero. Empty if it can be sold.
    Text WhyKept(std::string_view index) const;
    static Text WhomItFollows(const proto::TroopInfo& troop); // the hero, as a reason
    int RoomForExp(std::string_view index) const;             // troops can't exceed the player's level
    void AddExp(std::string_view index, int exp);
    int RoomForStones(std::string_view index) const; // stones until it can be summoned or gets the next star
    void AddStones(std::string_view index, int count);
    int RoomForTacit(std::string_view index, bool isCap) const;
    void AddTacit(std::string_view index, bool isCap, int points);

    // ---- updates from the server
    void Load(std::vector<proto::TroopInfo> troops);
    void UpdateTroops(const std::vector<proto::TroopInfo>& troops); // only changes these
    // Only takes their heroes from the records, because the rest may be older than the player's latest changes.
    void BindTroops(const std::vector<proto::TroopInfo>& troops);
    // The troop can now learn this ability; false if the player doesn't own the troop.
    bool Rolled(std::string_view index, std::string_view ability);

private:
    template <class Change>
    void Alter(std::string_view index, TroopChange why, Change change);
    Troops m_troops;
};

} // namespace kelmor
