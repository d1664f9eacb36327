#include "battle/report/FightHistory.h"
#include "battle/report/ReplayDialogs.h"
#include "battle/team/GameScreenEditTeam.h"
#include "collection/items/ItemDef.h"
#include "collection/towers/TowerMgr.h"
#include "config/Configurations.h"
#include "core/Ask.h"
#include "core/ChatLinks.h"
#include "core/Game.h"
#include "core/Nodes.h"
#include "engine/Numbers.h"
#include "modes/arena/BattleHistoryMgr.h"
#include "modes/arena/GameScreenBattlePvpSetup.h"
#include "modes/arena/PvpRanking.h"
#include "modes/arena/PvpRobot.h"
#include "modes/city/CityFeatures.h"
#include "net/Answers.h"
#include "player/Player.h"
#include "player/PlayerDialogs.h"
#include "social/Rankings.h"
#include "ui/Notices.h"

namespace kelmor
{
using namespace proto;

static const Setting<int> kTowerLevel{"TowerUnlockLv", 0};
static const Setting<std::string> kTowerReward{"TowerUnlockReward", ""};

// The level that unlocks towers gives the first tower, or a stone if the player already has it. A new tower may be this gift:
// the server can send it before the level is announced.
static void AddTower(int level, std::vector<Thing>& rewards)
{
    if (level != kTowerLevel || !TowerMgr::GetDef(*kTowerReward)) return;
    const auto own = Me().Get<TowerMgr>().Find(*kTowerReward);
    if (own && (own->info.star > 1 || own->info.level > 1 || own->info.exp > 0))
        rewards.push_back(ThingOf(GameItem, 1, ItemMgr::GetHeroStoneId(*kTowerReward)));
    else
        rewards.push_back(ThingOf({.thing = GameTower, .count = 1, .key = *kTowerReward, .note = "1"})); // with one star
}

const Feature arena = [](Game& game) {
    OnLevelRewardsAsked.Add(&AddTower);
    game.answers.On(MSG_COMBAT_OPPONENT_LIST_RSP, &PvpMgr::HandleOpponents);
    game.answers.On(TEST_MSG_PVP_ROBOT_RSP, &GmPvpRobotPreBattle::GetRsp);
    game.answers.On(MSG_PVP_REFILL_RSP, &PvpMgr::HandlePvpRefillResponse);
    game.answers.On(MSG_COMBAT_BATTLE_LIST_RSP, &BattleHistoryMgr::HandleCombatBattleListRsp);
    game.answers.On(MSG_PVP_LEADER_BOARD_RSP, &PvpTiersSnapshot::HandleLeaderBorardRsp);
    constexpr auto kHasNews = [] { return BattleHistoryMgr::Instance().HasUnseenDefences(); };
    game.notices.Add("PvpHistory", kHasNews);
    CityFeatures::Of(BUILDING_FORTRESS) = {.hasNews = kHasNews, .newsEffect = "fx_history_defend_hud"};

    game.screens.Add<GameScreenBattlePvpSetup>("BattlePvpSetup",
                                               {.prefab = "Game/screen_battlepvpsetup", .indoors = true, .place = "fortress"});
    game.nodes.Add(ContextNodeType::PvpSetup, {.passby = &PvpMgr::Instance});
    for (const char* name : {"BattlePvpEditTeam", "BattlePvpTestAllEditTeam"})
        game.screens.Add<GameScreenBasicEditTeam>(name, {.prefab = "Game/screen_editteam", .indoors = true, .place = "field"});
    for (const ContextNodeType team :
         {ContextNodeType::PvpEditTeam, ContextNodeType::RevengeEditTeam, ContextNodeType::BattlePvpTestAllEditTeam})
        game.nodes.Add(team, {.passby = [] { return nullptr; }}); // the opponent is passed by the caller

    game.screens.Add<GameScreenHistory>("PvpHistory", {.prefab = "Game/screen_history", .indoors = true, .place = "fortress"});
    game.nodes.Add(ContextNodeType::PvpHistory, {.passby = &BattleHistoryMgr::Instance});

    PvpTiersSnapshot::Add();
    game.screens.Add<GameScreenRanking>("PvpRanking", {.prefab = "Game/screen_ranking", .indoors = true, .place = "fortress"});
    game.nodes.Add(ContextNodeType::PvpRanking, {.passby = [] { return FindRankingBoard("PvpRanking"); }});
    game.dialogs.Add<GameDialogPvpChallenge>("PvpChallenge", {.prefab = "Game/dialog_pvpchallenge"}).sample = [] {
        UIPVPPlayerTeamInfo team = PvpMgr::GetOwnTeam();
        team.fightCost = 10;
        Show(std::move(team));
    };
    game.dialogs.Add<GameDialogPvpRankingRewardTips>("PvpRankingRewardTips").sample = [] {
        Show(PvpRankingRewardTipsInfo{PvpTiersSnapshot::GetRewardTips(LeagueGold)});
    };
};

// A shared replay: "Ansa against Torvald".
const ChatLink replays{"replay",
                       {.least = 2,
                        .words = [](const ChatLine& line) { return Text::Plain(line.name); },
                        .tapped =
                            [](const ChatLine& line) {
                                const auto id = Parse<std::int64_t>(line.values[1]);
                                if (!id)
                                    Toast(Text::Plain("Unable to get replay info!"), MessageType::Error);
                                else if (MayWatchHere())
                                    BattleHistoryMgr::Instance().RequestCombatReplaySummary(line.values[0], *id);
                            }}};

} // namespace kelmor
