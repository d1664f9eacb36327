#pragma once

#include "battle/SiegeRows.h"
#include "battle/report/PvpTeamPanel.h"
#include "config/Deadline.h"
#include "core/GameModes.h"
#include "engine/Singleton.h"
#include "net/Pending.h"

#include <array>

namespace kelmor
{

class SiegeMap;

// A building of a city for maps and panels. Slot 0 is the citadel.
struct UISiegeFortressBaseInfo
{
    int fortressSlot = 0;
    bool locked = true;    // not built yet
    bool canBuild = false; // can be built now
    bool defeated = false; // in the raid that runs
    int level = 0;
    int storeCurrency = 0, storeMax = 0;
    int lootRes = 0; // obsidian that raiders take
    int rate = 0;    // seconds for each piece of obsidian; 0: without guards
    int heroSlotMax = 0, towerSlotMax = 0;
    std::vector<UIBattlePlayerHeroInfo> heroes; // the guards, including the tower
    std::optional<UITroopItemDetailInfo> troopInfo;

    static UISiegeFortressBaseInfo Of(int slot, const proto::SiegeBuilding& building); // without its guards
    bool IsEmpty() const { return heroes.empty(); }
    int Power() const;
    int Towers() const;
};

enum class SiegePlayerStatues
{
    In_progress, // the player raids this city now
    Win,         // the player's last raid was on this city
    Loss,
    None
};

// A whole city with its owner.
struct UISiegePlayerDetailInfo
{
    std::string playerID, name, guildShortName, playerIcon, playerFrameIcon;
    int level = 0, rating = 0;
    int fightCost = 0; // of a raid, in food
    int resGet = 0;    // obsidian that a raid can still bring
    SiegePlayerStatues progress = SiegePlayerStatues::None;
    int Power() const; // of all guards
    std::array<UISiegeFortressBaseInfo, 5> fortresseDefenses;
};

// The player's citadel and four fortresses, which produce obsidian, and raids on those of other players. The player's own city
// is in SiegeMgr.cpp, opponents and raids are in SiegeRaid.cpp.
//     SiegeMgr& siege = SiegeMgr::Instance();
//     siege.Collect(1);                                   what the first fortress has dug
//     siege.EnterOpponentView(opponent.playerID);         to that city; this begins the raid
//     siege.Fight(2);                                     for its second fortress
class SiegeMgr : public Singleton<SiegeMgr>, public IClientState
{
    PLAIN_COMPONENT(SiegeMgr)

    static proto::SiegeBuildingType GetSiegeFortressType(int slot) { return proto::SiegeBuildingType(slot + 1); }
    static std::string NameOf(proto::SiegeBuildingType type);
    static const SiegeBuildingInfo* GetBuildingInfo(proto::SiegeBuildingType type, int level); // null: there is no row
    static bool IsEnabled();
    static bool CanSiege();             // whether the player has unlocked sieges
    static int GetSiegeCurrencyLimit(); // the citadel's
    static bool IsCitadelFull();

    // ---- the player's own city
    const UISiegePlayerDetailInfo& GetOwnDefense(); // made anew when something has changed
    const proto::SiegeBuilding* GetOwnBuildingData(int slot) const;
    int ProcessLootResources() const; // how much raiders would take now
    bool CanUpgrade(int slot) const;
    bool Collect(int slot); // false: there is nothing, or no room for it
    Process UpgradeFortress(int slot);
    bool EditFortressTeam(int slot);
    bool UnderAttack() const;
    Event<> OnSiegeUpdate; // raised for all changes

    // ---- others
    std::vector<UISiegePlayerDetailInfo> GetMatchList() const;
    std::optional<UISiegePlayerDetailInfo> GetOppDetail(std::string_view playerId) const;
    Outcome<Answer> RequestOpponents() { return m_list.Join<proto::MSG_SIEGE_OPPONENT_LIST_REQ>({.refresh = false}); }
    static int RefreshCost();
    bool Refresh(); // replaces the opponents, for gold
    static std::vector<Thing> GetChanceToLoot(int rating);
    Process RequestRevenge(std::string raider, std::int64_t battleId);
    std::string RevengeOpponent() const; // empty: no revenge has been chosen, or its raid has begun
    void ClearRevengeInfo();
    Process ShowRewards(); // shows the weekly rewards, with the player's tier

    // ---- the city on the screen
    bool isOwnerView() const { return m_viewed.empty(); }
    std::optional<UISiegePlayerDetailInfo> curPlayerDefenseInfo();
    void EnterOwnerView();
    Process EnterOpponentView(std::string playerId);
    int SelectedSlot() const { return m_selected; }
    int AttackedSlot() const { return m_attacked; } // of the latest fight
    void Select(int slot) { OnSiegeFortressSelected(m_selected = slot); }
    Event<int> OnSiegeFortressSelected;

    // ---- the raid
    const proto::SiegeAttack* Attack() const; // null: none runs
    const Deadline& RaidEnd() const { return m_raidEnd; }
    bool CanAttackCitadel();
    bool Fight(int slot);
    Process Retreat();
    bool IsRetreating() const { return m_retreat.IsBusy(); }                        // until the raid's report
    std::vector<proto::SiegeBuilding> GetSelectedValidOpponentBuildingInfo() const; // those that help the citadel

    // ---- what the server says
    void UpdateInfo(const proto::MsgSiegeInfoRsp& answer);
    void UpdateInfo(const proto::SiegeInfo& info);
    void UpdateBuildings(const std::vector<proto::SiegeBuilding>& buildings);
    void UpdateDefender(const proto::MsgSiegeSaveDefenderTeamRsp& answer);
    void UpdateOpponents(proto::MsgSiegeOpponentListRsp& answer);
    void UpdateAttack(const proto::Opt<proto::SiegeAttack>& attack); // none: there is no raid
    void HandleResult(const proto::MsgCombatEndRsp& end);
    void EndRaid();

    void OnEnterState() override;
    void OnExitState() override;
    void Request(const std::string& customTag) override;
    void Changed(); // raises OnSiegeUpdate

protected:
    void Created() override;

private:
    UISiegePlayerDetailInfo CreateOpponent(const proto::SiegeOpponentInfo& opponent) const;
    Process OnLoaded(bool failed);
    Process WatchRaid();
    bool HasChosen(std::string_view what, std::string_view id, int exceptSlot) const;
    friend struct SiegeDefence;

    std::optional<proto::SiegeInfo> m_info;
    std::optional<UISiegePlayerDetailInfo> m_own;
    std::vector<proto::SiegeOpponentInfo> m_opponents;
    std::optional<proto::SiegeOpponentInfo> m_revenge;
    std::int64_t m_revengeBattle = 0;
    std::string m_viewed; // a player's id; empty: the own city
    int m_selected = -1, m_attacked = -1;
    Deadline m_raidEnd;
    Process m_watch;
    Pending m_list, m_refresh, m_deed, m_retreat;
};

} // namespace kelmor
