#include "battle/Battle.h"
#include "battle/Modes.h"
#include "battle/flow/Defences.h"
#include "battle/team/GameScreenEditTeam.h"
#include "config/Configurations.h"
#include "core/ChatLinks.h"
#include "core/Game.h"
#include "core/GameCore.h"
#include "core/Nodes.h"
#include "core/Starts.h"
#include "modes/tournament/GameScreenTournament.h"
#include "modes/tournament/TournamentHeroSelect.h"
#include "net/Answers.h"
#include "player/Player.h"
#include "player/PlayerData.h"
#include "ui/Entrances.h"
#include "ui/Notices.h"
#include "ui/ScreenStates.h"

namespace kelmor
{
using namespace proto;

namespace
{
const DefenceRules s_defences{.plan = &TournamentMgr::DefencePlan,
                              .load = [](const std::string& slot) { return TournamentMgr::Instance().DefenceAt(slot); },
                              .save = [](std::string slot, DefenderInfo defenders) -> Task<bool> {
                                  const Answer answer = co_await Send<MSG_TOURNAMENT_DEFENDER_TEAM_REQ>(
                                      {.slot = slot == "2" ? 2 : 1, .defender = std::move(defenders)});
                                  co_return bool(answer);
                              },
                              .ground = "Tournament Scene"};

std::string OpponentOf(const Battle&)
{
    const TournamentParticipant* other = TournamentMgr::Instance().GetLastOppInfo();
    return other ? std::string(other->name) : std::string();
}

const BattleModeFeature s_battles{BATTLE_MODE_TOURNAMENT,
                                  {.title = &OpponentOf,
                                   .defence = &s_defences,
                                   .deployUntil =
                                       [](const Battle& battle) {
                                           const TournamentMgr& tournament = TournamentMgr::Instance();
                                           return battle.isDefence ? tournament.PlaceUntil() : tournament.FightUntil();
                                       },
                                   .fightUntil = [](const Battle&) { // none for a fight whose match has ended early
                                       const TournamentMgr& tournament = TournamentMgr::Instance();
                                       return tournament.StepEnd(TSP_BATTLE) ? tournament.FightUntil() : Deadline();
                                   }}};

const Setting<std::string> kIcon{"TournamentIconStr", "icon_sword"}, kFrameIcon{"TournamentIconFrameStr", ""};
const Setting<Color> kFrame{"TournamentIconFrameColor", theme::kGold};

// ---- samples for the gallery, without a server

TournamentParticipant Somebody(int pos, const std::string& name, bool isMe)
{
    TournamentParticipant one{.userId = isMe ? Me().UserId() : "somebody" + std::to_string(pos),
                              .pos = pos,
                              .protrait = "icon_player_0" + std::to_string(1 + pos % 8),
                              .protraitFrame = "player_headframe_01",
                              .fieldKey = "sample",
                              .level = 15 + pos * 3,
                              .power = 30'000 + pos * 90,
                              .name = name,
                              .allianceName = "The Long Table"};
    for (const UIHeroSelectInfo& row : TournamentHeroes::Enter().GetAllHeroInfo())
        if (std::cmp_less(one.heroes.size(), TournamentMgr::GetMaxApplyCount()))
            one.heroes.push_back({.ban = false,
                                  .hero = MemHero{.id = row.id,
                                                  .level = 50,
                                                  .colorRank = 13,
                                                  .star = 5,
                                                  .abilityLevels = {50, 50, 50, -1, -1},
                                                  .power = row.power}});
    for (const int slot : {1, 2}) {
        TournamentTeam& team = one.defenses.emplace_back(TournamentTeam{.pos = slot, .state = TTS_DEFENDING});
        for (int i = 0; i < 5; ++i)
            team.defenderTeam.Make().heros.push_back(
                {.id = one.heroes.at(static_cast<std::size_t>(slot * 5 - 5 + i)).hero->id, .row = i, .column = 0});
    }
    return one;
}

// The server knows nothing of the sample, so it isn't asked. Rounds aren't announced.
void KeepServerOut() { Configuration().Load("TournamentEnable=false\nTournamentCenterMessageEnable=false\n", "sample"); }

// The player has won all matches before `round`. In the other matches the upper player wins.
void ShowField(TournamentFieldPhase round, TournamentSquadPhase step)
{
    KeepServerOut();
    constexpr std::array kNames{"Ansa", "Linnet", "Hob", "Perrin", "Ottoline", "Edda", "Quill", "Torvald"};
    MsgTournamentUpdateRsp now{.startTime = 1, .phase = TGP_MATCH, .participantsCount = 8};
    TournamentField& field = now.field.Make();
    std::vector<TournamentParticipant> players;
    for (int pos = 1; pos <= 8; ++pos) players.push_back(Somebody(pos, kNames.at(static_cast<std::size_t>(pos) - 1), pos == 1));
    now.person = players.front();
    for (int phase = TFP_QUARTER; phase <= round; ++phase) {
        std::vector<TournamentParticipant> next;
        for (std::size_t i = 0; i < players.size(); i += 2) {
            const bool isOpen = i == 0 && phase == round && step != TSP_END;
            TournamentSquad& match = field.squads.emplace_back(TournamentSquad{.pos = static_cast<int>(i / 2) + 1,
                                                                               .fieldPhase = TournamentFieldPhase(phase),
                                                                               .squadPhase = isOpen ? step : TSP_END,
                                                                               .participants = {players[i], players[i + 1]}});
            if (!isOpen) match.participants[0].rank = 1;
            if (!isOpen) match.participants[1].rank = 2;
            next.push_back(players[i]);
        }
        players = std::move(next);
    }
    if (round == TFP_FINAL && step == TSP_END) field.phase = TFP_END;
    now.banTime = now.depolyTime = now.battleTime = 50;
    TournamentMgr::Instance().HandleUpdate(now);
    GameUI::SwitchWhenIdle("Tournament", TournamentMgr::Instance());
}

void ShowApplication()
{
    KeepServerOut();
    MsgTournamentUpdateRsp now{.startTime = KUtility::NowSecond() * 1000LL,
                               .phase = TGP_APPLY,
                               .participantsCount = 5,
                               .person = Somebody(1, "Ansa", true),
                               .applyTime = 50};
    TournamentMgr::Instance().HandleUpdate(now);
    GameUI::SwitchWhenIdle("Tournament", TournamentMgr::Instance());
}

const ScreenState s_states[]{{"Tournament", "Application", &ShowApplication},
                             {"Tournament", "Placing", [] { ShowField(TFP_QUARTER, TSP_DEPLOY); }},
                             {"Tournament", "Attacking", [] { ShowField(TFP_SEMI, TSP_BATTLE); }},
                             {"Tournament", "Champion", [] { ShowField(TFP_FINAL, TSP_END); }}};
} // namespace

const Feature tournament = [](Game& game) {
    game.starts.Add("TournamentResMgr", &TournamentMgr::Instance);
    game.playerData.At(LoadStep::Events, [](Player&, MsgPlayerDataRsp&) { TournamentMgr::Instance().SendUpdate(); });
    GameCore::OnApplicationInFocusNetworkRequest().Add([] { TournamentMgr::Instance().SendUpdate(); });
    game.answers.On(MSG_TOURNAMENT_UPDATE_RSP, &TournamentMgr::HandleUpdate);
    game.answers.On(MSG_TOURNAMENT_APPLY_RSP, &TournamentMgr::HandleApply);
    game.answers.On(MSG_TOURNAMENT_FIELD_DETAIL_RSP, &TournamentMgr::HandleField<MsgTournamentFieldDetailRsp>);
    game.answers.On(MSG_TOURNAMENT_BAN_RSP, &TournamentMgr::HandleField<MsgTournamentBanRsp>);
    game.answers.On(MSG_TOURNAMENT_DEPLOY_RSP, &TournamentMgr::HandleField<MsgTournamentDeployRsp>);
    game.answers.On(MSG_TOURNAMENT_DEFENDER_TEAM_RSP, &TournamentMgr::HandleField<MsgTournamentDefenderTeamRsp>);
    game.answers.On(MSG_TOURNAMENT_REWARD_RSP, &TournamentMgr::HandleRewards);

    game.notices.Add("Tournament", [] {
        const TournamentMgr& tournament = TournamentMgr::Instance();
        return tournament.IsNotice() || tournament.HasPrize();
    });
    Entrances::Of("Tournament") = {.isOn = [] { return TournamentMgr::Instance().GetTournamentActive(); },
                                   .until = [] { return TournamentMgr::Instance().GetRemaining(); },
                                   .staysWithoutEnd = true, // also between two steps
                                   .open = [](const std::string&) { TournamentMgr::Instance().OpenView(); },
                                   .onUpdate = []() -> kelmor::Event<>& { return TournamentMgr::Instance().OnUpdate; },
                                   .ended = [] { TournamentMgr::Instance().SendUpdate(); },
                                   .icon = [] { return *kIcon; },
                                   .frame = [] { return *kFrame; },
                                   .frameIcon = [] { return *kFrameIcon; },
                                   .caption = "TOURNAMENT/SHORT",
                                   .notice = "Tournament"};

    game.screens
        .Add<GameScreenTournament>("Tournament", {.prefab = "Game/screen_tournament", .indoors = true, .place = "festival"})
        .sample = [] { ShowField(TFP_QUARTER, TSP_BAN); };
    game.screens
        .Add<GameScreenTournamentHeroSelect>("TournamentHeroSelect",
                                             {.prefab = "Game/screen_tournamentheroes", .indoors = true, .place = "festival"})
        .sample = [] { GameUI::SwitchWhenIdle("TournamentHeroSelect", TournamentHeroes::Enter()); };
    game.screens.Add<GameScreenBasicEditTeam>("BattleTournamentEditTeam",
                                              {.prefab = "Game/screen_editteam", .indoors = true, .place = "festival"});
    game.nodes.Add(ContextNodeType::Tournament, {.open = [](NodeParameters&) { ShowTournament(); }});
    game.nodes.Add(ContextNodeType::TournamentEditTeam, {.passby = [] { return Passby(); }});
    game.dialogs.Add<GameDialogTournamentReplay>("TournamentReplay", {.ofScreen = true}).sample = [] {
        const std::string me = Me().UserId();
        Show(TournamentReplays{
            {{.battleId = 1, .phase = TFP_QUARTER, .duration = 55, .attackId = me, .attackKill = 5, .defendKill = 2},
             {.battleId = 2, .phase = TFP_QUARTER, .duration = 40, .attackId = me, .attackKill = 3, .defendKill = 5},
             {.battleId = 3, .phase = TFP_QUARTER, .duration = 62, .defendId = me, .attackKill = 4, .defendKill = 5}}});
    };
};

// "A tournament has begun". It's shown as long as players can apply.
const ChatLink news{
    "global_tournament",
    {.least = 7,
     .from = ChatSender::Service,
     .words = [](const ChatLine& line) { return TournamentMgr::MayApplyFor(line) ? Text("TOURNAMENT/MESSAGE_BEGIN") : Text(); },
     .arrived = [](const ChatLine& line) { TournamentMgr::Instance().Reload(line); },
     .isYellow = true}};

} // namespace kelmor
