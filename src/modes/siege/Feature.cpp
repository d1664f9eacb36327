#include "battle/team/GameScreenEditTeam.h"
#include "collection/items/ItemDef.h"
#include "config/Configurations.h"
#include "core/Game.h"
#include "core/NodeTable.h"
#include "core/Nodes.h"
#include "modes/city/CityFeatures.h"
#include "modes/siege/GameScreenSiege.h"
#include "modes/siege/GameScreenSiegeSetup.h"
#include "modes/siege/SiegeHistory.h"
#include "modes/siege/SiegeRankings.h"
#include "modes/siege/SiegeUpgrade.h"
#include "net/Answers.h"
#include "player/Lock.h"
#include "player/PlayerData.h"
#include "player/PlayerDialogs.h"
#include "player/PlayerMgr.h"
#include "social/Rankings.h"

namespace kelmor
{
using namespace proto;

static const Setting<int> kLevel{"SiegeUnlockLevel", 0};
static const Setting<std::string> kBadge{"Siege Badge Item", ""};

// The level that unlocks sieges announces them, unless a node of the campaign is still missing.
static void AddBadge(int level, std::vector<Thing>& rewards)
{
    static constexpr Lock kNode{.nodeIfSet = "SiegeUnlockNode"};
    if (level == kLevel && !kBadge->empty() && SiegeMgr::IsEnabled() && kNode.IsOpen())
        rewards.push_back(ThingOf(GameItem, 1, *kBadge));
}

const Feature sieges = [](Game& game) {
    OnLevelRewardsAsked.Add(&AddBadge);
    CityFeatures::s_canSiege = &SiegeMgr::CanSiege;
    PlayerMgr::SetResourceLimit(ResSiegeCurrency, &SiegeMgr::GetSiegeCurrencyLimit);
    game.playerData.At(LoadStep::Siege, [](Player&, MsgPlayerDataRsp& data) {
        if (data.siegeInfo.Has()) SiegeMgr::Instance().UpdateInfo(SiegeInfo(*data.siegeInfo));
    });
    game.answers.On(MSG_SIEGE_INFO_RSP, [](const MsgSiegeInfoRsp& answer) { SiegeMgr::Instance().UpdateInfo(answer); });
    game.answers.On(MSG_SIEGE_CHANGED_NTY, [](const MsgSiegeChangedNty& news) {
        if (news.rating.Has()) Me().siegeRating = news.rating;
    });
    game.answers.On(MSG_SIEGE_BUILD_RSP,
                    [](const MsgSiegeBuildRsp& answer) { SiegeMgr::Instance().UpdateBuildings({*answer.building}); });
    game.answers.On(MSG_SIEGE_GATHER_RSP,
                    [](const MsgSiegeGatherRsp& answer) { SiegeMgr::Instance().UpdateBuildings(answer.buildings); });
    game.answers.On(MSG_SIEGE_SAVE_DEFENDER_TEAM_RSP, &SiegeMgr::UpdateDefender);
    game.answers.On(MSG_SIEGE_OPPONENT_LIST_RSP, &SiegeMgr::UpdateOpponents);
    game.answers.On(MSG_SIEGE_ATTACK_RSP,
                    [](const MsgSiegeAttackRsp& answer) { SiegeMgr::Instance().UpdateAttack(answer.attack); });
    game.answers.On(MSG_SIEGE_LEADER_BOARD_RSP, &HandleSiegeLeaderboardResponse);
    game.answers.On(MSG_SIEGE_HISTORY_RSP, &SiegeBattleHistoryMgr::HandleHistory);

    game.nodes.AddMode(GAMEMODE_SIEGE, &SiegeMgr::Instance);
    game.screens.Add<GameScreenSiegeSetup>("SiegeSetup",
                                           {.prefab = "Game/screen_siegesetup", .indoors = true, .place = "fortress"});
    game.nodes.Add(ContextNodeType::SiegeSetup, {.passby = &SiegeMgr::Instance});
    game.screens.Add<GameScreenSiege>("Siege", {.prefab = "Game/screen_siege", .seeThrough = true});
    game.dialogs.Add<UISiegeUpgradePanel>("SiegeUpgrade", {.prefab = "Game/dialog_siegeupgrade"}).sample = [] {
        Show(UISiegeFortressUpgradeInfo{.title = Text("SIEGE/UPGRADE_TITLE", {"3"}),
                                        .confirmText = "SIEGE/UPGRADE",
                                        .slot = 1,
                                        .level = 3,
                                        .guardianHeroes = {2, 1},
                                        .guardianTowers = {0, 1},
                                        .storageCapacity = {1150, 350},
                                        .generationRate = {600, 120},
                                        .costs = {ThingOf(GameGoldCurrency, 2000), ThingOf(GameSiegeCurrency, 200)}});
    };
    game.nodes.Add(ContextNodeType::Siege, {.passby = &SiegeMgr::Instance});
    game.screens.Add<GameScreenBasicEditTeam>("BattleSiegeEditTeam",
                                              {.prefab = "Game/screen_editteam", .indoors = true, .place = "field"});
    game.nodes.Add(ContextNodeType::SiegeEditTeam, {.passby = [] { return nullptr; }}); // the caller passes the target
    game.screens.Add<GameScreenHistory>("SiegeHistory",
                                        {.prefab = "Game/screen_history", .indoors = true, .place = "fortress"});
    game.nodes.Add(ContextNodeType::SiegeHistory, {.passby = &SiegeBattleHistoryMgr::Instance});
    AddSiegeRankings();
    game.dialogs.Add<GameDialogRanking>("SiegeRanking", {.prefab = "Game/dialog_ranking", .ofScreen = true});
};

} // namespace kelmor
