#include "battle/team/GameScreenEditTeam.h"
#include "collection/awakening/HeroCouncil.h"
#include "config/Configurations.h"
#include "core/Game.h"
#include "core/Lessons.h"
#include "core/NodeTable.h"
#include "core/Nodes.h"
#include "core/Starts.h"
#include "modes/challenges/DailyChallenge.h"
#include "modes/challenges/HallOfFame.h"
#include "modes/challenges/MiniBoss.h"
#include "modes/challenges/Samples.h"
#include "modes/challenges/SpecialChallenge.h"
#include "modes/city/CityFeatures.h"
#include "net/Answers.h"
#include "player/Lock.h"
#include "player/PlayerData.h"
#include "proto/city.pb.h"
#include "shop/StoreMgr.h"
#include "social/Rankings.h"
#include "ui/Entrances.h"
#include "ui/GameUI.h"
#include "ui/Notices.h"
#include "ui/hud/HeroPromo.h"
#include "ui/tools/DebugConsoleMgr.h"

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<bool> kEventOnGround{"ShowMiniBossStoreInEventArea", true}, kTutorial{"TutorialEnabled", true};

void ShowDaily()
{
    const DailyChallenge challenge = SampleDailyChallenge();
    DailyChallengeMgr::Initial(challenge);
    GameUI::SwitchWhenIdle("ScreenDailyChallenge", std::make_shared<DailyChallengeProvider>(challenge));
}
void ShowSpecial()
{
    const MsgSpecialChallengeRsp answer = SampleSpecialChallenge();
    SpecialChallengeMgr::OnSpecialChallengeRsp(&answer);
    GameUI::SwitchWhenIdle("ScreenSpecialChallenge", std::make_shared<SpecialChallengeProvider>());
}
void TellOfMiniBoss() { MiniBossMgr::HandleMiniBossRsp({.data = SampleMiniBoss()}); }
void SampleHall()
{
    std::vector<GuinnessChallengeInfo> records;
    for (const char* id : {"Rask", "Oak", "Smith"}) {
        GuinnessChallengeInfo& record = records.emplace_back();
        record.challengeId = id;
        record.challengeIndex = 1;
        record.time = 48;
        record.foodCost = 6;
        record.victoryLoot = "Record_Won";
        record.breakLoot = "Record_Broken";
        record.userInfo = GuinnessUserInfo{
            .name = "Hedda", .allianceName = "", .level = 12, .portrait = "icon_player_03", .frameIcon = "player_headframe_01"};
        record.tier = 7;
        record.victoryRecord = {records.size() == 2, false};
        for (const char* hero : {"HC004", "HC006", "HC009"})
            record.playerHeroes.push_back(
                {.memHero = MemHero{.id = hero, .level = 20, .colorRank = 3, .star = 2, .power = 2100}});
        record.enemyHeroes = record.playerHeroes;
    }
    GuinnessChallengeMgr::Update(records);
}
} // namespace

// Entered only with a team for a certain fight.
void AddTeam(Game& game, ContextNodeType node)
{
    game.screens.Add<GameScreenBasicEditTeam>(FindNode(node)->screen,
                                              {.prefab = "Game/screen_editteam", .indoors = true, .place = "field"});
    game.nodes.Add(node, {.passby = [] { return nullptr; }});
}

const Feature challenges = [](Game& game) {
    const ScreenOptions setup{.prefab = "Game/screen_combatsetup", .indoors = true, .place = "field"};

    // one a day
    game.playerData.At(LoadStep::DailyChallenge, [](Player&, MsgPlayerDataRsp& data) {
        if (data.dailyChallenge.Has()) DailyChallengeMgr::Initial(*data.dailyChallenge);
    });
    game.answers.On(MSG_DAILY_CHALLENGE_RSP, &DailyChallengeMgr::HandleDailyChallengeRsp, Errors::Mine);
    game.screens.Add<GameScreenCombatSetupBase>("ScreenDailyChallenge", setup).sample = &ShowDaily;
    AddTeam(game, ContextNodeType::DailyChallengeEditTeam);
    game.nodes.Add(ContextNodeType::DailyChallengeSetup, {.passby = []() -> Passby {
                       const DailyChallenge* mine = DailyChallengeMgr::Until() ? DailyChallengeMgr::Mine() : nullptr;
                       return mine ? Passby(std::make_shared<DailyChallengeProvider>(*mine)) : Passby();
                   }});
    game.dialogs.Add<GameDialogDailyChallengeHelp>("DailyChallengeHelp", {.ofScreen = true}).sample = [] {
        Show(UIDailyChallengeInfo{"8,200"});
    };
    Entrances::Of("DailyChallenge") = {.until = &DailyChallengeMgr::Until,
                                       .open = [](const std::string&) { DailyChallengeMgr::OpenMyDailyChallenge(); },
                                       .onUpdate = &DailyChallengeMgr::OnUpdate,
                                       .figure = [](bool) -> std::optional<EntranceFigure> {
                                           const DailyChallenge* mine =
                                               DailyChallengeMgr::Until() ? DailyChallengeMgr::Mine() : nullptr;
                                           const auto info =
                                               mine ? DailyChallengeProvider(*mine).GetCampaignInfo() : std::nullopt;
                                           return info ? FigureOf(info->armyHeros, true) : std::nullopt;
                                       }};

    // one that grows
    game.starts.Add("MgrResSpecialChallengeRankReward", &MgrResSpecialChallengeRankReward::Init);
    game.answers.On(MSG_SPECIAL_CHALLENGE_RSP, &SpecialChallengeMgr::OnSpecialChallengeRsp);
    game.answers.On(MSG_SPECIAL_CHALLENGE_REFRESH_RSP, &SpecialChallengeMgr::OnSpecialRefreshRsp);
    game.answers.On(MSG_SPECIAL_CHALLENGE_RAID_RSP, &SpecialChallengeMgr::HandleSpecialChallengeRaidRsp);
    game.screens.Add<GameScreenCombatSetupBase>("ScreenSpecialChallenge", setup).sample = &ShowSpecial;
    AddTeam(game, ContextNodeType::SpecialChallengeEditTeam);
    game.nodes.Add(ContextNodeType::SpecialChallengeSetup, {.passby = []() -> Passby {
                       return SpecialChallengeMgr::IsEnd() ? Passby() : Passby(std::make_shared<SpecialChallengeProvider>());
                   }});
    game.dialogs
        .Add<GameDialogSpecialChallengeRefresh>("SpecialChallengeRefresh",
                                                {.prefab = "Game/dialog_specialchallengerefresh", .place = "festival"})
        .sample = [] { Show(UISpecialChallengeRefresh{.model = "RIG_HC101_Jorun", .gems = 20}); };
    Entrances::Of("SpecialChallenge") = {.until = &SpecialChallengeMgr::Until,
                                         .open = [](const std::string&) { SpecialChallengeMgr::OpenSpecialChallenge(); },
                                         .onUpdate = &SpecialChallengeMgr::OnUpdate,
                                         .figure = [](bool) -> std::optional<EntranceFigure> {
                                             if (SpecialChallengeMgr::ShowInTopLeft()) return {};
                                             const auto info = SpecialChallengeProvider().GetCampaignInfo();
                                             auto figure = info ? FigureOf(info->armyHeros, true) : std::nullopt;
                                             if (figure) figure->hasLight = SpecialChallengeMgr::IsRefreshed();
                                             return figure;
                                         }};

    // the boss on the campaign map, and its event
    game.answers.On(MSG_MINI_EVENT_RSP, &MiniBossMgr::HandleMiniBossRsp);
    game.answers.On(MSG_MINI_EVENT_UPDATE_RSP, &MiniBossMgr::HandelMiniEventDataRsp);
    game.answers.On(MSG_MINI_EVENT_POINT_RSP, &MiniBossMgr::HandleMiniEventAllianceMemberInfo);
    game.screens
        .Add<GameScreenBattleMiniBossSetup>("MiniBossSetup",
                                            {.prefab = "Game/screen_minibosssetup", .indoors = true, .place = "field"})
        .sample = [] {
        TellOfMiniBoss();
        GameUI::SwitchWhenIdle("MiniBossSetup", std::make_shared<MiniBossProvider>());
    };
    AddTeam(game, ContextNodeType::MiniBossEditTeam);
    game.nodes.Add(ContextNodeType::MiniBossSetup, {.passby = []() -> Passby {
                       return MiniBossMgr::Current() ? Passby(std::make_shared<MiniBossProvider>()) : Passby();
                   }});
    // Dialogs that its buttons open appear in front of it.
    game.dialogs
        .Add<GameDialogMiniEvent>("MiniEvent",
                                  {.priority = 110, .prefab = "Game/dialog_minievent", .ofScreen = true, .place = "festival"})
        .sample = [] {
        TellOfMiniBoss();
        Show(UIMiniEventInfo{});
    };
    game.dialogs.Add<GameDialogRanking>("MiniEventRank", {.prefab = "Game/dialog_ranking", .ofScreen = true});
    SetRequirement(InMiniEvent, &MiniBossMgr::MiniEventActived);
    StoreMgr::s_miniBossPoints = [] { return int(MiniBossMgr::Data().contribution); };
    StoreMgr::s_phaseUntil = &MiniBossMgr::StoreUntil;
    PlayerCouncilSnapshot::s_maySee = &MiniBossMgr::CanInCitadel;
    HeroPromo::s_miniEvent = [] {
        const MiniBossData& data = MiniBossMgr::Data();
        return HeroPromo::MiniEvent{data.enableMiniEvent, data.startTime, data.currentPhase};
    };
    Entrances::Of("MiniBoss") = {.until = &MiniBossMgr::Until,
                                 .open = [](const std::string&) { MiniBossMgr::OpenMiniBossSetup(); },
                                 .onUpdate = &MiniBossMgr::onMiniBossUpdate,
                                 .chapter = &MiniBossMgr::Chapter,
                                 .figure = [](bool) { return FigureOf(MiniBossMgr::ArmyOfFace(0)); }};
    Entrances::Of("MiniEvent") = {.isOn =
                                      [] {
                                          return kEventOnGround && MiniBossMgr::MiniEventActived() &&
                                                 (Lessons::IsDone("TutorialComplete") || !kTutorial);
                                      },
                                  .open =
                                      [](const std::string&) {
                                          Send<MSG_MINI_EVENT_UPDATE_REQ>();
                                          Show(UIMiniEventInfo{});
                                      },
                                  .onUpdate = &MiniBossMgr::onMiniBossUpdate,
                                  .look = 4};

    // the hall
    game.answers.On(MSG_GUINNESS_CHALLENGE_OPEN_RSP, &GuinnessChallengeMgr::UpdateGuinnessChallenge);
    game.playerData.At(LoadStep::Guinness,
                       [](Player&, MsgPlayerDataRsp& data) { GuinnessChallengeMgr::Update(data.guinness); });
    game.screens
        .Add<GameScreenGuinnessPreview>("GuinnessChallengePreview",
                                        {.prefab = "Game/screen_halloffame", .indoors = true, .place = "temple"})
        .sample = [] {
        SampleHall();
        GameUI::SwitchWhenIdle("GuinnessChallengePreview", GuinnessChallengeMgr::Instance());
    };
    game.screens.Add<GameScreenCombatSetupBase>("GuinnessChallengeSetup", setup).sample = [] {
        SampleHall();
        GameUI::SwitchWhenIdle("GuinnessChallengeSetup", std::make_shared<GuinnessChallengeSetupProvider>("Rask", false));
    };
    AddTeam(game, ContextNodeType::GuinnessChallengeEditTeam);
    game.dialogs.Add<GameDialogRanking>("GuinnessChallengeRecord", {.prefab = "Game/dialog_ranking", .ofScreen = true});
    game.nodes.Add(ContextNodeType::GuinnessChallengePreview, {.passby = &GuinnessChallengeMgr::Instance});
    game.nodes.Add(ContextNodeType::GuinnessChallengeSetup, {.passby = [] { return nullptr; }}); // a record is chosen before
    game.notices.Add("HallOfFame", &GuinnessChallengeMgr::ShowNotice);
    CityFeatures::Of(BUILDING_GUINNESS) = {.hasNews = &GuinnessChallengeMgr::ShowNotice, .newsEffect = "fx_enemy_challenge"};
};

const ConsoleCommand miniEvent{
    "minieventstarted", "the small event on the road begins",
    [](const ConsoleCommand::Words& words) { DebugConsoleMgr::ForwardToServer("minieventstarted", words); }};

} // namespace kelmor
