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
    void Settle(const OwnedTroop* before); // one that was never taught anything else has the basic ability of its kind
    bool IsBound() const { return !info.heroId.empty(); }
};

enum class TroopChange
{
    Loaded, // with all others
    Other,  // nothing that is celebrated
    Summoned,
    LevelUp,
    Evolved, // a star
    Bound,   // to a hero, or free again
    Sold
};

// The troops that a player owns. A hero takes one along by its index; the others lead their usual soldiers.
//     TroopOverrideMgr& troops = Me().Get<TroopOverrideMgr>();
//     troops.ImproveStar("7");                                  for the stones that it has been given
//     On(TroopOverrideMgr::Troops::OnChanged, &Self::Refresh);   before, after and why
class TroopOverrideMgr
{
public:
    using Troops = Roster<OwnedTroop, TroopChange>;
    using Entry = Troops::Entry;

    // ---- who there is, in the order in which they came
    const std::vector<Entry>& GetAll() const { return m_troops.All(); }
    Entry Find(std::string_view index) const { return m_troops.Find(index); }
    const proto::TroopInfo* GetTroopInfo(std::string_view index) const; // null: the player hasn't this one
    const proto::TroopInfo* FindType(std::string_view type) const;      // the first of that kind
    const proto::TroopInfo* Of(const proto::MemHero& hero) const;       // who follows him; null: his usual soldiers
    int GetUnlockedTroops() const;                                      // how many there are to choose among
    bool TroopNotice() const { return m_troops.HasNew(); }
    void See(std::string_view index) { m_troops.See(index); }
    static int PowerOf(const proto::TroopInfo& troop);
    static bool EnableTroopSystem();
    inline static bool (*s_isAchieved)(std::string_view quest) = nullptr; // whoever knows the quests answers

    // Into a battle. What that has given the hero already stays; without a troop of his own he leads his usual soldiers.
    void FollowHero(proto::BattleHero& hero) const;

    // ---- deeds: done here first, then told to the server. False: it can't be done, and nothing has changed.
    bool SummonTroop(std::string_view index); // for the stones that it has been given
    bool ImproveStar(std::string_view index);
    bool Sell(std::span<const std::string> indices); // for their stones; none of them if one has to stay
    void ChooseAbility(std::string_view index, bool takesNew);
    // Why it has to stay: the player loves it, or it follows somebody. Empty: it may go.
    Text WhyKept(std::string_view index) const;
    static Text WhomItFollows(const proto::TroopInfo& troop); // as a reason
    int RoomForExp(std::string_view index) const;             // no troop passes the player's level
    void AddExp(std::string_view index, int exp);
    int RoomForStones(std::string_view index) const; // until it can be summoned, or gets its next star
    void AddStones(std::string_view index, int count);
    int RoomForTacit(std::string_view index, bool isCap) const;
    void AddTacit(std::string_view index, bool isCap, int points);

    // ---- what others have changed
    void Load(std::vector<proto::TroopInfo> troops);
    void UpdateTroops(const std::vector<proto::TroopInfo>& troops); // only these
    // Whom they follow. What else is told of them may be older than what the player has done since.
    void BindTroops(const std::vector<proto::TroopInfo>& troops);
    bool Rolled(std::string_view index, std::string_view ability); // it could learn this instead; false: it is gone

private:
    template <class Change>
    void Alter(std::string_view index, TroopChange why, Change change);
    Troops m_troops;
};

} // namespace kelmor
