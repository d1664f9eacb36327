#include "battle/team/GameScreenCombatSetup.h"
#include "collection/heroes/HeroTables.h"
#include "collection/runes/RuneSnapshot.h"
#include "config/ServerTime.h"
#include "core/Game.h"
#include "core/Nodes.h"
#include "modes/campaign/CampaignMgr.h"
#include "modes/city/CityFeatures.h"
#include "modes/crusade/CrusaderBattle.h"
#include "modes/crusade/CrusaderVisualMgr.h"
#include "modes/crusade/GameScreenBattleToc.h"
#include "modes/crusade/GameScreenCrusader.h"
#include "net/Answers.h"
#include "player/PlayerData.h"
#include "ui/Entrances.h"
#include "ui/GameUI.h"
#include "ui/Prompts.h"

namespace kelmor
{
using namespace proto;

namespace
{
// A run at its fourth round, for the gallery.
Crusader SampleRun()
{
    Crusader run{.startTime = KUtility::NowMilliSec(),
                 .level = 4,
                 .tier = 1,
                 .playerState = {{.id = "HC001", .hpRate = 2500}, {.id = "HC003", .defeat = true}},
                 .teamEnergy = 25,
                 .clearTier = 1};
    for (int round = 1; round <= 6; ++round) {
        CrusaderLevel level{.level = round, .playerLevel = 10 + round, .name = "Torvald"};
        for (const char* id : {"HC001", "HC002", "HC005"}) {
            level.levelHeros.push_back({.id = id, .level = 12, .colorRank = 3, .star = 2});
            level.levelDefHeros.push_back({.id = id, .row = static_cast<int>(level.levelDefHeros.size()) * 2});
        }
        run.allLevels.push_back(std::move(level));
    }
    run.levelState = {{.id = "HC001", .hpRate = 0, .defeat = true}};
    return run;
}

// The map leads to the current round. The gallery returns from there to draw the map.
bool s_returns = false;
void ReturnToMap(const std::string&, const std::string& to)
{
    if (to == "BattleTocSetup" && std::exchange(s_returns, false)) SwitchOut({}, {key::IgnoreIdle = true});
}

void HandleRaid(const MsgCrusaderRaidRsp& answer)
{
    if (answer.crusader.Has()) CrusaderMgr::Instance().UpdateState(*answer.crusader);
    if (!answer.rewards.empty())
        ShowGains({.things = ThingsOf(answer.rewards), .title = "PRE_BATTLE_RAID_RESULT", .desc = "QUEST/CLAIM_REWARD_NOTICE"});
}
} // namespace

const Feature crusade = [](Game& game) {
    game.playerData.At(LoadStep::Crusader, [](Player&, MsgPlayerDataRsp& data) {
        if (data.crusader.Has()) CrusaderMgr::Instance().UpdateState(*data.crusader);
    });
    game.answers.On(MSG_CRUSADER_NTY, +[](const MsgCrusaderNty& news) { CrusaderMgr::Instance().UpdateState(*news.state); });
    game.answers.On(MSG_CRUSADER_RAID_RSP, &HandleRaid);
    RuneSnapshot::s_chest = {.find = [](int id) { return CrusaderMgr::Instance().FindRuneInChest(id); },
                             .take = [](int id) { CrusaderMgr::Instance().TakeRuneFromChest(id); }};

    game.screens.Add<GameScreenCrusader>("Crusader", {.prefab = "Game/screen_crusader", .seeThrough = true}).sample = [] {
        CrusaderMgr::Instance().UpdateState(SampleRun());
        SwitchIn(ContextNodeType::Crusader);
        s_returns = true;
        GameUI::OnScreenSwitchEnd.Add(&ReturnToMap);
    };
    game.dialogs.Add<GameDialogTocTierSelect>("TocTierSelect", {.prefab = "Game/dialog_toctierselect", .ofScreen = true})
        .sample = [] { Show(UITocTierSelectInfo{CrusaderMgr::Instance().Tiers()}); };
    game.screens
        .Add<GameScreenCombatSetupBase>("BattleTocSetup",
                                        {.prefab = "Game/screen_combatsetup", .indoors = true, .place = "field"})
        .sample = [] {
        CrusaderMgr::Instance().UpdateState(SampleRun());
        GameUI::SwitchWhenIdle("BattleTocSetup", std::make_shared<CrusaderBattleSetupSnapshot>(4));
    };
    game.screens
        .Add<GameScreenTocEditTeam>("BattleTocEditTeam",
                                    {.prefab = "Game/screen_toceditteam", .indoors = true, .place = "field"})
        .sample = [] {
        CrusaderMgr::Instance().UpdateState(SampleRun());
        GameUI::SwitchWhenIdle("BattleTocEditTeam", GameScreenTocEditTeam::Team());
    };

    game.screens.Add<GameScreenBattleToc>("BattleToc", {.prefab = "Game/screen_battletoc", .indoors = true, .place = "field"})
        .sample = [] {
        CrusaderMgr::Instance().UpdateState(SampleRun());
        GameUI::SwitchWhenIdle("BattleToc", CrusaderMgr::Instance());
    };
    game.dialogs.Add<GameDialogRewardReceived>("RewardReceived", {.prefab = "Game/dialog_rewardreceived"}).sample = [] {
        Show(UIChestRewardInfo{.gold = 4000, .tocPoint = 100, .items = {ThingOf(GameGemCurrency, 20)}});
    };

    game.nodes.AddMode(GAMEMODE_CRUSADER, &CrusaderMgr::Instance);
    game.nodes.Add(ContextNodeType::Crusader, {.passby = &CrusaderMgr::Instance, .instead = [] {
                                                   CrusaderVisualMgr* map = CrusaderVisualMgr::Current();
                                                   return map && map->RewardTocVisual();
                                               }});
    game.nodes.Add(ContextNodeType::CrusaderSetup, {.passby = [](const NodeParameters& parameters) {
                       const int round = parameters.Get(key::CrusadeRound);
                       return std::make_shared<CrusaderBattleSetupSnapshot>(round > 0 ? round
                                                                                      : CrusaderMgr::Instance().Round());
                   }});
    game.nodes.Add(ContextNodeType::CrusaderEditTeam, {.passby = &GameScreenTocEditTeam::Team});

    Entrances::Of("Crusader") = {.open = [](const std::string&) { SwitchIn(ContextNodeType::Crusader); }};
    CityFeatures::Of(BUILDING_TOC) = {.isOpen = &CrusaderMgr::IsCrusaderEnable};
};

} // namespace kelmor
