#include "modes/siege/SiegeHistory.h"

#include "battle/flow/CombatMgr.h"
#include "battle/report/Sharing.h"
#include "config/Configurations.h"
#include "core/WorldNotice.h"
#include "modes/arena/BattleHistoryMgr.h"
#include "modes/siege/SiegeMgr.h"
#include "player/Player.h"

namespace kelmor
{
using namespace proto;

static const Setting<bool> kAllowRevenge{"SiegeAllowRevenge", false};

int SiegeBattleHistoryMgr::rating() const { return Me().siegeRating; }

void SiegeBattleHistoryMgr::HandleHistory(const MsgSiegeHistoryRsp& answer)
{
    const auto fill = [this](Fights& list, const std::vector<SiegeBattleHistory>& raids, bool areDefences) {
        list.clear();
        for (const SiegeBattleHistory& raid : raids) list.push_back(Entry(raid, areDefences));
        std::ranges::stable_sort(list, std::greater(), [](const Fight& raid) { return raid->battleEndTime; });
    };
    fill(m_attackList, answer.attackHistory, false);
    fill(m_defendList, answer.defendHistory, true);
    onHistoryUpdateComplete();
}

SiegeBattleHistoryMgr::Fight SiegeBattleHistoryMgr::Find(std::int64_t battleId) const
{
    for (const Fights* list : {&m_attackList, &m_defendList})
        for (const Fight& raid : *list)
            for (const Fight& fight : raid->battleList)
                if (fight->battleId == battleId) return fight;
    return nullptr;
}

// The actions look up the fight by its id, because the list may have been replaced.
SiegeBattleHistoryMgr::Fight SiegeBattleHistoryMgr::EntryOfFight(const SiegeBattleHistory& raid,
                                                                 const SingleSiegeBattle& battle, bool isDefence) const
{
    PvpBattleHistory common{.common = battle.common,
                            .opponentId = raid.opponentId,
                            .revengeId = raid.revengeId,
                            .attacker = raid.attacker,
                            .defender = raid.defender,
                            .hasBeenRevenged = raid.hasBeenRevenged,
                            .hasReported = battle.hasReported};
    common.attacker.Make().power = battle.attackerPower;
    common.defender.Make().power = battle.defenderPower;
    const auto fight = std::make_shared<UIReplayInfo>(Me().UserId(), common);
    if (isDefence) fight->SetDefender();
    fight->place = SiegeMgr::NameOf(battle.building);
    const std::int64_t id = fight->battleId;
    fight->replayCallback = [this, id] { CombatMgr::Instance().RequestCombatReplay(id, RM_InstantReplay, Find(id), true); };
    fight->subMenuCallback = [this, id] { BattleHistoryMgr::OpenMenu(Find(id)); };
    fight->statsCallback = [this, id] { BattleHistoryMgr::Instance().ShowStats(Find(id)); };
    if (WorldChat::s_current && MayShare(BATTLE_MODE_CITY_SIEGE))
        fight->shareCallback = [this, id] { BattleHistoryMgr::Share(Find(id)); };
    return fight;
}

SiegeBattleHistoryMgr::Fight SiegeBattleHistoryMgr::Entry(const SiegeBattleHistory& raid, bool isDefence) const
{
    UIReplayInfo entry;
    for (const SingleSiegeBattle& battle : raid.battles) entry.battleList.push_back(EntryOfFight(raid, battle, isDefence));
    entry.mode = BATTLE_MODE_CITY_SIEGE;
    entry.result = raid.result;
    entry.battleEndTime = raid.endTime;
    entry.attacker = UIReplayPlayerInfo(*raid.attacker);
    entry.defender = UIReplayPlayerInfo(*raid.defender);
    entry.attacker.resourceChange = raid.lootRes;
    entry.defender.resourceChange = -raid.lootRes;
    entry.opponentUserId = raid.opponentId;
    entry.revengeId = raid.revengeId;
    entry.hasBeenRevenged = raid.hasBeenRevenged;
    if (isDefence) entry.SetDefender();
    if (isDefence && kAllowRevenge && !entry.battleList.empty())
        entry.revengeCallback = [raider = std::string(raid.revengeId), id = entry.battleList[0]->battleId] {
            SiegeMgr::Instance().RequestRevenge(raider, id);
        };
    return std::make_shared<const UIReplayInfo>(std::move(entry));
}

} // namespace kelmor
