#include "battle/Battle.h"
#include "battle/Battlefield.h"
#include "battle/CombatObjMgr.h"
#include "battle/army/Army.h"
#include "battle/deploy/GameScreenDeployNew.h"
#include "battle/flow/Replays.h"
#include "battle/team/FortressEditTeam.h"
#include "battle/team/GameScreenEditTeam.h"
#include "battle/ui/GameDialogCombatPause.h"
#include "collection/heroes/HeroMgr.h"
#include "core/Nodes.h"
#include "engine/Localisation.h"
#include "modes/tournament/GameScreenTournament.h"
#include "modes/tournament/TournamentHeroSelect.h"
#include "player/PlayerMgr.h"
#include "proto/practice.pb.h"
#include "server/Alliances.h"
#include "server/Time.h"
#include "server/World.h"
#include "tests/battle/FieldTest.h"
#include "ui/Entrances.h"

namespace kelmor
{
using namespace proto;

namespace
{

class TournamentTest : public FieldTest
{
protected:
    TournamentTest()
    {
        constexpr std::time_t kDay = 86'400;
        practice::s_saidTime = 20'447 * kDay + kDay / 2; // of a day on which there is one
        server.With("player", [](practice::Player& me) {
            me.Change<MSG_PLAYER_DATA_RSP>().level = 20;
            me.Give({{.thing = GameTournamentToken, .count = 3}});
        });
    }
    static TournamentMgr& Mgr() { return TournamentMgr::Instance(); }
    static void Pass(int seconds)
    {
        practice::s_saidTime += seconds;
        Mgr().SendUpdate();
        Run(1);
    }
    static TournamentSquadPhase Step() { return Mgr().GetLastSquad() ? Mgr().GetLastSquad()->squadPhase.Get() : TSP_NONE; }
    static bool IsDecided()
    {
        const TournamentParticipant* own = Mgr().GetOwnParticipantByFieldPhase(TFP_QUARTER);
        return own && own->rank != 0;
    }
    static std::vector<std::string> FreeHeroes(const BattlePlan& plan)
    {
        std::vector<std::string> ids;
        for (const MemHero& hero : plan.heroes())
            if (!plan.Bars(UnitKind::Hero, hero.id)) ids.emplace_back(hero.id);
        return ids;
    }
    // Server and game, second by second.
    static void Live(int seconds)
    {
        constexpr int kFrames = 5;
        for (int i = 0; i < seconds * kFrames; ++i) {
            if (i % kFrames == 0) practice::s_saidTime += 1;
            Engine::Step(1.0 / kFrames);
        }
    }
    testing::AssertionResult Choose()
    {
        if (const auto city = EnterCity(); !city) return city;
        Run(1);
        Entrances::Of("Tournament").open("Tournament");
        if (const auto done = Reach("TournamentHeroSelect"); !done) return done;
        return Press("HeroFill");
    }
    testing::AssertionResult Join()
    {
        if (const auto done = Choose(); !done) return done;
        return TakeSteps({{"HeroesGo"}, {"btnOkay", "Tournament"}});
    }
    // The attacks, after the time for bans and defences has passed without any.
    testing::AssertionResult JoinFights()
    {
        if (const auto joined = Join(); !joined) return joined;
        for (const int step : {61, 61, 241}) Pass(step);
        return Wait("the fights", [] { return Step() == TSP_BATTLE; });
    }
    testing::AssertionResult Place(int slot)
    {
        if (const auto asked = Press("TournamentDefence_" + std::to_string(slot)); !asked) return asked;
        if (const auto team = Reach("BattleFortressEditTeam"); !team) return team;
        const auto model = std::make_shared<FortressEditTeamSnapshot>(); // as taps do it, without their time
        for (const std::string& hero : FreeHeroes(TournamentMgr::DefencePlan(std::to_string(slot))))
            if (model->GetSeletedCount() < 5) model->HeroSelected(hero);
        if (!model->TurnForward()) return testing::AssertionFailure() << "they can't stand there";
        if (const auto field = Reach("DefenderDeploy"); !field) return field;
        if (const auto saved = Press("buttonStart"); !saved) return saved;
        return Reach("Tournament");
    }
    // Five heroes for the first defence, on the page where they are chosen.
    testing::AssertionResult ChooseDefenders()
    {
        if (const auto joined = Join(); !joined) return joined;
        for (const int step : {61, 61}) Pass(step);
        if (const auto asked = Press("TournamentDefence_1"); !asked) return asked;
        if (const auto page = Reach("BattleFortressEditTeam"); !page) return page;
        const auto team = Object::Find("screen_editteam")->Get<GameScreenBasicEditTeam>()->GetProvider();
        for (const std::string& hero : FreeHeroes(TournamentMgr::DefencePlan("1")))
            if (team->GetSeletedCount() < 5) team->HeroSelected(hero);
        return testing::AssertionSuccess();
    }
    // The first chosen hero for one that stays at home, which is returned.
    static std::string Exchange()
    {
        TournamentHeroes& all = TournamentHeroes::Instance();
        std::string other;
        for (const UIHeroSelectInfo& row : all.GetAllHeroInfo())
            if (!row.isTaken) other = row.id;
        all.SwitchToHero(std::string(all.Selected().front()));
        all.SummonHero();
        all.SwitchToHero(other);
        all.SummonHero();
        return other;
    }
    static bool HasSaved(const std::string& hero)
    {
        return Contains(Mgr().GetPersonData()->heroes, hero,
                        [](const TournamentHero& one) { return std::string(one.hero->id); });
    }
    static void LookAway()
    {
        Engine::Pause();
        Run(1);
        Engine::Resume();
    }
    testing::AssertionResult EnterAttack(int pos)
    {
        if (const auto asked = Press("TournamentAttack_" + std::to_string(pos)); !asked) return asked;
        if (const auto screen = Reach("BattleTournamentEditTeam"); !screen) return screen;
        BattleEditTeamBasicSnapshot team(Mgr().AttackOn(pos)); // as taps do it, without their time
        for (const std::string& hero : FreeHeroes(Mgr().AttackOn(pos)))
            if (team.GetSeletedCount() < 5) team.HeroSelected(hero);
        if (!team.TurnForward()) return testing::AssertionFailure() << "they can't go";
        return Reach("CombatDeploy");
    }
    testing::AssertionResult BeginAttack(int pos)
    {
        if (const auto field = EnterAttack(pos); !field) return field;
        if (const auto begun = Press("Begin"); !begun) return begun;
        return Wait("the fight", [] { return CombatMgr::Instance().IsInCombat(); });
    }
    testing::AssertionResult Attack(int pos)
    {
        if (const auto fight = BeginAttack(pos); !fight) return fight;
        Run(1);
        CombatMgr::Instance().Retreat();
        if (const auto report = Reach("TournamentCombatReport"); !report) return report;
        if (const auto back = Press("Continue"); !back) return back;
        return Reach("Tournament");
    }
};

TEST_F(TournamentTest, AWholeMatch)
{
    ASSERT_TRUE(EnterCity());
    Run(1);
    ASSERT_TRUE(Entrances::Of("Tournament").IsOn());
    EXPECT_TRUE(Mgr().IsNotice());
    Entrances::Of("Tournament").open("Tournament");
    ASSERT_TRUE(Reach("TournamentHeroSelect"));
    ASSERT_TRUE(Press("HeroSummon"));
    ASSERT_TRUE(Press("HeroFill"));
    TournamentHeroes& heroes = TournamentHeroes::Instance();
    EXPECT_EQ(heroes.Selected().size(), 12u);
    for (const UIHeroSelectInfo& row : heroes.GetAllHeroInfo())
        if (!row.isTaken) heroes.SwitchToHero(row.id);
    EXPECT_FALSE(heroes.SummonHero()) << "a thirteenth stays";
    ASSERT_TRUE(Press("HeroesGo"));
    ASSERT_TRUE(Press("btnOkay"));
    ASSERT_TRUE(Reach("Tournament"));
    EXPECT_TRUE(Mgr().HasApply());

    Pass(61);
    ASSERT_EQ(Step(), TSP_BAN);
    const auto& theirs = Mgr().GetLastOppInfo()->heroes;
    const std::string a = theirs[0].hero->id, b = theirs[1].hero->id, c = theirs[2].hero->id;
    for (const std::string& hero : {a, b, b, c}) ASSERT_TRUE(Press("TournamentHero_" + hero));
    Pass(1);
    EXPECT_EQ(Mgr().Bans(), (std::vector{b, c})) << "the latest two, also after news from the server";
    ASSERT_TRUE(Press("TournamentBan"));
    ASSERT_TRUE(Wait("the next step", [] { return Step() == TSP_DEPLOY; }));
    for (const TournamentHero& hero : Mgr().GetLastOppInfo()->heroes)
        EXPECT_EQ(hero.ban, hero.hero->id == b || hero.hero->id == c);

    ASSERT_TRUE(Place(1));
    const BattlePlan second = TournamentMgr::DefencePlan("2");
    EXPECT_EQ(FreeHeroes(second).size(), 5u) << "two are banned, five stand in the other one";
    EXPECT_FALSE(second.towers().empty());
    ASSERT_TRUE(Place(2));
    ASSERT_TRUE(Press("TournamentReady"));
    ASSERT_TRUE(Wait("the fights", [] { return Step() == TSP_BATTLE; }));

    const auto attacks = [](std::size_t count) { return Mgr().GetLastOwnInfo()->attackers.size() == count; };
    ASSERT_TRUE(Attack(1));
    ASSERT_TRUE(Wait("what came of it", [&] { return attacks(1); }));
    EXPECT_EQ(FreeHeroes(Mgr().AttackOn(2)).size(), 5u) << "who has fought doesn't go again";
    ASSERT_TRUE(Attack(2));
    ASSERT_TRUE(Wait("what came of it", [&] { return attacks(2); }));
    for (const TournamentHero& hero : Mgr().GetLastOwnInfo()->heroes) EXPECT_FALSE(hero.isDeath) << "no defence has fallen";
    EXPECT_TRUE(FreeHeroes(Mgr().AttackOn(1)).empty());
    Pass(20);
    ASSERT_TRUE(Wait("the end of the round", &IsDecided, 60)); // the server calculates two fights
    ASSERT_EQ(Mgr().Field().battles.size(), 4u);

    const auto defence = std::ranges::find(Mgr().Field().battles, Me().UserId(), &TournamentBattle::defendId);
    const std::string other(Mgr().GetLastOppInfo()->name), replay = "TournamentReplay_" + std::to_string(defence->battleId);
    ASSERT_TRUE(Press("TournamentHistory"));
    ASSERT_TRUE(Press(replay));
    ASSERT_TRUE(Reach("CombatNew"));
    EXPECT_EQ(GetCombatReplayInfo().attacker.name, other);
    EXPECT_EQ(GetCombatReplayInfo().defender.name, Me().Name());
    EXPECT_TRUE(GetCombatReplayInfo().showShare);
}

TEST_F(TournamentTest, ChosenBansCountWithoutTheButton)
{
    ASSERT_TRUE(Join());
    Pass(61);
    ASSERT_EQ(Step(), TSP_BAN);
    const auto& theirs = Mgr().GetLastOppInfo()->heroes;
    const std::vector<std::string> chosen{theirs[0].hero->id, theirs[1].hero->id};
    for (const std::string& hero : chosen) ASSERT_TRUE(Press("TournamentHero_" + hero));
    ASSERT_TRUE(Press("TournamentExit")); // wherever the player is then
    Live(62);
    ASSERT_EQ(Step(), TSP_DEPLOY);
    for (const TournamentHero& hero : Mgr().GetLastOppInfo()->heroes) EXPECT_EQ(hero.ban, Contains(chosen, hero.hero->id));
}

TEST_F(TournamentTest, ChosenBansCountIfTheAppIsLeft)
{
    ASSERT_TRUE(Join());
    Pass(61);
    ASSERT_EQ(Step(), TSP_BAN);
    const std::string feared = Mgr().GetLastOppInfo()->heroes[0].hero->id, other = Mgr().GetLastOppInfo()->heroes[1].hero->id;
    Mgr().HeroBanSelected(feared);
    Engine::Pause();
    Run(1);
    EXPECT_EQ(Step(), TSP_BAN) << "one isn't enough";
    Mgr().HeroBanSelected(other);
    Engine::Pause();
    ASSERT_TRUE(Wait("the next step", [] { return Step() == TSP_DEPLOY; }));
    for (const TournamentHero& hero : Mgr().GetLastOppInfo()->heroes)
        EXPECT_EQ(hero.ban, hero.hero->id == feared || hero.hero->id == other);
}

TEST_F(TournamentTest, AnAttackThatWouldNotCountIsNotBegun)
{
    ASSERT_TRUE(JoinFights());
    ASSERT_TRUE(EnterAttack(1));
    MsgTournamentUpdateRsp over;
    server.With("player", [&](practice::Player& me) { over = me.Get<MSG_TOURNAMENT_UPDATE_RSP>(); });
    for (TournamentSquad& squad : over.field.Make().squads) squad.squadPhase = TSP_END; // the opponent has given up
    Mgr().HandleUpdate(over);
    ASSERT_TRUE(Reach("Tournament"));
    Pass(360);
    ASSERT_EQ(Step(), TSP_BATTLE);
    ASSERT_TRUE(EnterAttack(1));
    Live(60);
    EXPECT_TRUE(Reach("Tournament")) << "the round is over";
}

TEST_F(TournamentTest, APauseDoesNotOutlastTheRound)
{
    ASSERT_TRUE(JoinFights());
    Pass(360);
    ASSERT_TRUE(BeginAttack(1));
    ASSERT_TRUE(Press("CombatPause"));
    Live(2);
    ASSERT_TRUE(GameUI::IsDialogOpened("CombatPause"));
    const auto left = [] { return Object::Find("dialog_combatpause")->Get<GameDialogCombatPause>()->labelTime->GetText(); };
    const std::string before = left();
    EXPECT_NE(before, "");
    Live(2);
    EXPECT_NE(left(), before);
    Live(60);
    EXPECT_FALSE(GameUI::IsDialogOpened("CombatPause"));
    EXPECT_TRUE(Reach("TournamentCombatReport"));
}

TEST_F(TournamentTest, WhoStandsBetterWhenTheRoundEndsHasWon)
{
    ASSERT_TRUE(JoinFights());
    Pass(360);
    ASSERT_TRUE(BeginAttack(1));
    const auto standing = [](Team team) { return Battlefield::CountFighters(team, true); };
    for (Army* army : CombatObjMgr::GetAllArmies())
        if (army->ICO_Team == TEAM_ENEMY) {
            army->ICO_Stats.SetCurrentHp(1);
            break;
        }
    ASSERT_TRUE(Wait("a fallen enemy", [&] { return standing(TEAM_ENEMY) < 5; }, 30));
    ASSERT_GT(standing(TEAM_FRIEND), standing(TEAM_ENEMY));
    ASSERT_TRUE(Press("CombatPause"));
    Live(60);
    EXPECT_TRUE(Reach("TournamentCombatReport"));
    server.With("player", [](practice::Player& me) {
        EXPECT_EQ(me.Get<MSG_COMBAT_END_RSP>().result, CombatResult_Victory);
        EXPECT_LT(me.Get<MSG_COMBAT_END_RSP>().enemyDeadHeros.size(), 5u);
    });
}

TEST_F(TournamentTest, ADefenceIsSavedWhenTheAppIsLeftAndNotWhenItIsTooLate)
{
    ASSERT_TRUE(Join());
    for (const int step : {61, 61}) Pass(step);
    ASSERT_EQ(Step(), TSP_DEPLOY);
    ASSERT_TRUE(Press("TournamentDefence_1"));
    ASSERT_TRUE(Reach("BattleFortressEditTeam"));
    const auto team = std::make_shared<FortressEditTeamSnapshot>();
    for (const std::string& hero : FreeHeroes(TournamentMgr::DefencePlan("1")))
        if (team->GetSeletedCount() < 5) team->HeroSelected(hero);
    ASSERT_TRUE(team->TurnForward());
    ASSERT_TRUE(Reach("DefenderDeploy"));
    EXPECT_TRUE(Mgr().DefenceAt("1").heros.empty());
    Engine::Pause();
    Run(1);
    Engine::Resume();
    EXPECT_EQ(Mgr().DefenceAt("1").heros.size(), 5u);
    EXPECT_EQ(GameUI::CurrentScreen(), "DefenderDeploy") << "the player goes on";

    // From the second time on, the player can still go back to the defence from before.
    const auto leader = [] { return std::string(Mgr().DefenceAt("1").heros.front().id); };
    const std::string first = leader();
    ASSERT_TRUE(TakeSteps({{"ExitDeploy", "Tournament"}, {"TournamentDefence_1", "DefenderDeploy"}}));
    Run(5); // the camera arrives
    TeamBaseInfo turned;
    for (const ProxyDefHero& hero : Mgr().DefenceAt("1").heros)
        turned.heroes.insert(turned.heroes.begin(), {.HeroId = hero.id});
    CombatMgr::Instance().ReDeploy(turned, "");
    Engine::Pause();
    Run(1);
    Engine::Resume();
    EXPECT_NE(leader(), first);
    ASSERT_TRUE(TakeSteps({{"ExitDeploy"}, {"Leave", "Tournament"}}));
    EXPECT_TRUE(Wait("the defence from before", [&] { return leader() == first; }));
    const int saved = server.Count(MSG_TOURNAMENT_DEFENDER_TEAM_REQ);
    ASSERT_TRUE(Press("TournamentDefence_1"));
    ASSERT_TRUE(Reach("DefenderDeploy"));

    Pass(241);
    ASSERT_EQ(Step(), TSP_BATTLE);
    ASSERT_TRUE(Reach("Tournament"));
    EXPECT_TRUE(Mgr().PlaceUntil().HasPassed());
    EXPECT_EQ(server.Count(MSG_TOURNAMENT_DEFENDER_TEAM_REQ), saved);
}

// The changed one was sent when the player looked at another app.
TEST_F(TournamentTest, ADefenceThatIsPutBackByHandFightsAsItWas)
{
    ASSERT_TRUE(Join());
    for (const int step : {61, 61}) Pass(step);
    ASSERT_TRUE(Place(1));
    TeamBaseInfo before, turned;
    for (const ProxyDefHero& hero : Mgr().DefenceAt("1").heros) {
        before.heroes.push_back({.HeroId = hero.id});
        turned.heroes.insert(turned.heroes.begin(), {.HeroId = hero.id});
    }
    const auto isAsBefore = [&] { return Mgr().DefenceAt("1").heros.front().id == before.heroes.front().HeroId; };
    const std::pair<const char*, std::function<void()>> ends[] = {
        {"another look at the app", &LookAway},
        {"the way back", [this] { EXPECT_TRUE(TakeSteps({{"ExitDeploy", "Tournament"}})); }},
        {"the end of the time", [] { Live(240); }}};
    for (const auto& [what, end] : ends) {
        SCOPED_TRACE(what);
        if (Shows("Tournament")) ASSERT_TRUE(Press("TournamentDefence_1"));
        ASSERT_TRUE(Reach("DefenderDeploy"));
        Run(5); // the camera arrives
        CombatMgr::Instance().ReDeploy(turned, "");
        LookAway();
        ASSERT_FALSE(isAsBefore());
        CombatMgr::Instance().ReDeploy(before, "");
        end();
        EXPECT_TRUE(Wait("the defence from before", isAsBefore));
    }
}

// Heroes and an awakening, before and after the player has joined.
TEST_F(TournamentTest, ChangedHeroesAreSavedOrAskedAbout)
{
    const auto& heroes = TournamentHeroes::Instance();
    ASSERT_TRUE(Choose());
    const auto awakened = std::ranges::find_if(heroes.Selected(), [](const std::string& hero) {
        TournamentHeroes::Instance().SwitchToHero(hero);
        return TournamentHeroes::Instance().Current().info.awakening->awakenings.size() > 1;
    });
    ASSERT_NE(awakened, heroes.Selected().end());
    const std::string hero = *awakened; // NOLINT(performance-unnecessary-copy-initialization)
    const auto awakening = [&] {
        TournamentHeroes::Instance().SwitchToHero(hero);
        return TournamentHeroes::Instance().Look().model.awakeningType;
    };
    const auto& types = TournamentHeroes::Instance().Current().info.awakening->awakenings;
    const std::string before = awakening(), chosen(types[0] == before ? types[1] : types[0]);
    TournamentHeroes::Instance().Awaken(chosen);
    ASSERT_TRUE(TakeSteps({{"ExitTournamentHeroSelect", "Manor"}, {"Tournament", "TournamentHeroSelect"}}));
    EXPECT_EQ(awakening(), chosen);
    ASSERT_TRUE(TakeSteps({{"HeroesGo"}, {"btnOkay", "Tournament"}, {"TournamentModify", "TournamentHeroSelect"}}));
    EXPECT_EQ(awakening(), chosen);

    const std::string dropped = Exchange();
    ASSERT_TRUE(TakeSteps({{"ExitTournamentHeroSelect"}, {"Leave", "Tournament"}}));
    EXPECT_FALSE(HasSaved(dropped));
    ASSERT_TRUE(TakeSteps({{"TournamentModify", "TournamentHeroSelect"}}));
    const std::string saved = Exchange();
    ASSERT_TRUE(TakeSteps({{"Save", "Tournament"}}));
    EXPECT_TRUE(HasSaved(saved));
    ASSERT_TRUE(TakeSteps({{"TournamentModify", "TournamentHeroSelect"}}));
    const std::string seen = Exchange();
    LookAway();
    EXPECT_TRUE(HasSaved(seen)) << "the time may be up before the player comes back";
    EXPECT_EQ(GameUI::CurrentScreen(), "TournamentHeroSelect") << "the player goes on choosing";
    ASSERT_TRUE(TakeSteps({{"ExitTournamentHeroSelect"}, {"Leave", "Tournament"}}));
    EXPECT_TRUE(Wait("the heroes that he has saved himself", [&] { return !HasSaved(seen); }));
    ASSERT_TRUE(TakeSteps({{"TournamentModify", "TournamentHeroSelect"}}));
    const std::string late = Exchange();
    Live(65);
    ASSERT_TRUE(Reach("Tournament"));
    Pass(60);
    EXPECT_NE(Step(), TSP_NONE);
    EXPECT_TRUE(HasSaved(late)) << "the time was up";

    TournamentHeroes::Instance().SwitchToHero(hero);
    TournamentHeroes::Instance().Awaken(chosen);
    MsgTournamentUpdateRsp next;
    Mgr().HandleUpdate(next);
    TournamentHeroes::Enter();
    EXPECT_EQ(awakening(), before) << "it was never sent";
}

// The server has refused it, or the request got lost.
TEST_F(TournamentTest, AChoiceThatTheServerLacksIsSentAgain)
{
    ASSERT_TRUE(Join());
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"another look at the app", &LookAway},
        {"the way back, after it was saved by hand",
         [this] {
             server.Next({.on = "MSG_TOURNAMENT_APPLY_REQ", .refuse = SYSTEM});
             ASSERT_TRUE(TakeSteps({{"Save"}, {"ExitTournamentHeroSelect", "Tournament"}}));
         }},
        {"the end of the time", [] { Live(60); }}};
    for (const auto& [what, go] : ways) {
        SCOPED_TRACE(what);
        if (Shows("Tournament")) ASSERT_TRUE(TakeSteps({{"TournamentModify", "TournamentHeroSelect"}}));
        const std::string hero = Exchange();
        server.Next({.on = "MSG_TOURNAMENT_APPLY_REQ", .refuse = SYSTEM});
        LookAway();
        ASSERT_FALSE(HasSaved(hero));
        go();
        EXPECT_TRUE(Wait("the chosen heroes", [&] { return HasSaved(hero); }));
    }
}

TEST_F(TournamentTest, TheChoiceOfOtherHeroesLeadsBackToTheTournament)
{
    ASSERT_TRUE(Join());
    for (const char* way : {"TournamentModify", "ExitTournamentHeroSelect"}) ASSERT_TRUE(Press(way));
    ASSERT_TRUE(Reach("Tournament"));
    ASSERT_TRUE(Press("TournamentModify"));
    ASSERT_TRUE(Reach("TournamentHeroSelect"));
    Live(65);
    EXPECT_TRUE(Reach("Tournament")) << "it has begun";
}

TEST_F(TournamentTest, EachClockLeadsOnUntilTheNextTournamentIsOpen)
{
    ASSERT_TRUE(Join());
    std::vector<TournamentSquadPhase> steps;
    for (int second = 0; second < 62 + 62 + 242 + 422; ++second) {
        Live(1);
        if (steps.empty() || steps.back() != Step()) steps.push_back(Step());
    }
    EXPECT_EQ(steps, (std::vector{TSP_NONE, TSP_BAN, TSP_DEPLOY, TSP_BATTLE, TSP_END}));
    const TournamentParticipant* own = Mgr().GetOwnParticipantByFieldPhase(TFP_QUARTER);
    ASSERT_TRUE(own);
    EXPECT_EQ(own->rank, 2) << "the player has done nothing";
    EXPECT_EQ(Object::Find("phaseLabel")->Get<UILabel>()->GetText(), Localisation::Get("TOURNAMENT/ROUND_1"));

    ASSERT_TRUE(Press("TournamentExit"));
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_TRUE(Entrances::Of("Tournament").IsOn());
    Pass(310);
    EXPECT_FALSE(Mgr().HasApply());
    FetchPushes(); // the client learns the time
    EXPECT_TRUE(Entrances::Of("Tournament").IsOn()) << "there is another one";
}

// The others may still be playing. The next match must not begin unnoticed.
TEST_F(TournamentTest, AWinnerGoesOnAskingForTheNextMatch)
{
    ASSERT_TRUE(JoinFights());
    MsgTournamentFieldDetailRsp won{.field = Mgr().Field()};
    for (TournamentSquad& squad : won.field.Make().squads)
        for (TournamentParticipant& one : squad.participants)
            if (one.userId == Me().UserId()) {
                squad.squadPhase = TSP_END;
                one.rank = 1;
            }
    Mgr().HandleField(won);
    Run(1);
    const int asked = server.Count(MSG_TOURNAMENT_FIELD_DETAIL_REQ);
    Run(6);
    EXPECT_GT(server.Count(MSG_TOURNAMENT_FIELD_DETAIL_REQ), asked);
}

TEST_F(TournamentTest, ThePageTellsThatTheServerLooksForOpponents)
{
    settings["TournamentMatchingDelay"] = "30";
    ASSERT_TRUE(Join());
    const auto& screen = *Object::Find("screen_tournament")->Get<GameScreenTournament>();
    EXPECT_TRUE(Wait("the end of the time to apply", [&] { return !screen.labelTime->GetObject().IsActive(); }, 70));
    EXPECT_TRUE(screen.labWarning->GetObject().IsActive());
    EXPECT_EQ(screen.labWarning->GetText(), Localisation::Get("PLAYER/UPDATING"));
}

TEST_F(TournamentTest, AStepThatEndsElsewhereIsNoticedInTheCity)
{
    settings["TournamentUpdateTime"] = "0";
    ASSERT_TRUE(Join());
    Pass(61);
    ASSERT_TRUE(Press("TournamentExit"));
    ASSERT_TRUE(Reach("Manor"));
    SwitchIn(ContextNodeType::Campaign);
    ASSERT_TRUE(Reach("Campaign"));
    Live(70);
    ASSERT_EQ(Step(), TSP_BAN);
    SwitchOut(ContextNodeType::Manor);
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_TRUE(Wait("its button", [] { return Step() == TSP_DEPLOY && CanPress("Tournament"); }));
}

TEST_F(TournamentTest, TheLevelThatOpensItBringsItsButton)
{
    server.With("player", [](practice::Player& me) { me.Change<MSG_PLAYER_DATA_RSP>().level = 15; });
    ASSERT_TRUE(EnterCity());
    Run(1);
    ASSERT_FALSE(Entrances::Of("Tournament").IsOn());
    server.With("player", [](practice::Player& me) { me.Give({{.thing = GameExp, .count = 3'000'000}}); });
    FetchPushes();
    EXPECT_TRUE(Wait("the button", [] { return Entrances::Of("Tournament").IsOn(); }, 60));
}

TEST_F(TournamentTest, AfterARefusalOtherHeroesCanBeChosen)
{
    ASSERT_TRUE(Choose());
    server.With("player", [](practice::Player& me) { me.Change<MSG_PLAYER_DATA_RSP>().resources[ResTournamentToken] = 0; });
    ASSERT_TRUE(Press("HeroesGo"));
    ASSERT_TRUE(Press("btnOkay"));
    Run(4);
    ASSERT_TRUE(Reach("TournamentHeroSelect"));
    const std::size_t before = TournamentHeroes::Instance().Selected().size();
    ASSERT_TRUE(Press("HeroSummon"));
    EXPECT_NE(TournamentHeroes::Instance().Selected().size(), before);
}

TEST_F(TournamentTest, ACompleteTeamIsKeptWhenTheTimeIsUp)
{
    ASSERT_TRUE(ChooseDefenders());
    Live(250);
    EXPECT_EQ(Mgr().DefenceAt("1").heros.size(), 5u);
}

TEST_F(TournamentTest, ACompleteTeamIsKeptIfTheTimeIsUpWhileThePlayerIsAway)
{
    ASSERT_TRUE(ChooseDefenders());
    LookAway();
    EXPECT_EQ(GameUI::CurrentScreen(), "BattleFortressEditTeam") << "the player goes on choosing";
    Pass(250);
    ASSERT_EQ(Step(), TSP_BATTLE);
    EXPECT_EQ(Mgr().DefenceAt("1").heros.size(), 5u);
}

TEST_F(TournamentTest, OnlyWhatFightsThereIsOffered)
{
    server.With("ally", [](practice::Player& ally) {
        practice::StandingAlliance& own = practice::FoundAlliance(ally.World(), "Night Watch");
        practice::Seat(own, ally, AlliancePosLeader);
        const MsgPlayerDataRsp& data = ally.Change<MSG_PLAYER_DATA_RSP>();
        own.seats.front().guardians = {{.hero = HeroInfo{.id = data.heroInfo.front().heroInfo->id}, .totalEarned = 0}};
    });
    server.With("player", [](practice::Player& me) {
        for (const AllianceEntry& entry : me.World().Get<AllianceBook>().entries)
            if (practice::FindAlliance(me.World(), entry.id)->detail->name == "Night Watch")
                practice::Seat(practice::ChangeAlliance(me.World(), entry.id), me, AlliancePosMember);
        me.Give({{.thing = GameItem, .count = 1, .key = "Spell_Hail"}});
        me.Change<MSG_SPELL_RSP>() = {
            .spellInventory = {{.spellBookId = "Spell_Hail", .isComplete = true, .leftTime = 0, .level = 20}}};
    });
    ASSERT_TRUE(JoinFights());
    ASSERT_TRUE(Press("TournamentAttack_1"));
    ASSERT_TRUE(Reach("BattleTournamentEditTeam"));
    Run(2);
    const auto& screen = *Object::Find("screen_editteam")->Get<GameScreenBasicEditTeam>();
    EXPECT_FALSE(screen.tabGuardian->IsActive());
    EXPECT_FALSE(screen.tabTroops->IsActive());
    EXPECT_FALSE(screen.spell->IsActive());
    EXPECT_FALSE(screen.btnCommanderAbility->IsActive());
}

TEST_F(TournamentTest, ItsButtonStaysWhileThePlayerTakesPart)
{
    ASSERT_TRUE(EnterCity());
    Run(1);
    const TournamentParticipant me{.userId = Me().UserId(), .pos = 1}, other{.userId = "42", .pos = 8};
    const auto match = [&](TournamentSquadPhase step, int rank) {
        TournamentSquad squad{.pos = 1, .fieldPhase = TFP_QUARTER, .squadPhase = step, .participants = {me, other}};
        squad.participants[0].rank = rank;
        return TournamentField{.squads = {std::move(squad)}};
    };
    TournamentField over = match(TSP_END, 1);
    over.phase = TFP_END;
    const std::int64_t begun = (KUtility::NowSecond() - 100) * std::int64_t{1000};
    struct Case
    {
        const char* when;
        MsgTournamentUpdateRsp answer;
    };
    for (Case& one : std::vector<Case>{
             {"the server still looks for an opponent",
              {.startTime = begun, .phase = TGP_APPLY, .person = me, .applyTime = 60}},
             {"the matches have begun, but the player's hasn't", {.startTime = begun, .phase = TGP_MATCH, .person = me}},
             {"the player is out, others still play",
              {.startTime = begun, .phase = TGP_MATCH, .person = me, .field = match(TSP_END, 2)}},
             {"the step has no second left",
              {.startTime = begun, .phase = TGP_MATCH, .person = me, .field = match(TSP_BAN, 0)}},
             {"it is over, without an end time", {.startTime = begun, .phase = TGP_MATCH, .person = me, .field = over}}}) {
        SCOPED_TRACE(one.when);
        Mgr().HandleUpdate(one.answer);
        EXPECT_TRUE(Entrances::Of("Tournament").IsOn());
    }
    Run(0.5);
    ASSERT_TRUE(Object::Find("Tournament"));
    EXPECT_TRUE(Object::Find("Tournament")->IsActive());
}

TEST_F(TournamentTest, AFieldWithoutTheOpponentIsAskedForAgain)
{
    ASSERT_TRUE(Join());
    Run(1);
    MsgTournamentUpdateRsp early{.startTime = (KUtility::NowSecond() - 100) * std::int64_t{1000},
                                 .phase = TGP_MATCH,
                                 .person = TournamentParticipant{.userId = Me().UserId()}};
    Mgr().HandleUpdate(early);
    Run(0.5);
    for (const char* name : {"TournamentBan", "TournamentReady"}) EXPECT_FALSE(CanPress(name)) << name;
    const int asked = server.Count(MSG_TOURNAMENT_UPDATE_REQ);
    Run(6);
    EXPECT_GT(server.Count(MSG_TOURNAMENT_UPDATE_REQ), asked);
}

// Whoever the server pairs: here the first meets the last.
TEST_F(TournamentTest, OpponentsAreNeighboursInTheBracket)
{
    ASSERT_TRUE(Join());
    Run(1);
    MsgTournamentUpdateRsp paired{.startTime = (KUtility::NowSecond() - 100) * std::int64_t{1000}, .phase = TGP_MATCH};
    TournamentField& field = paired.field.Make();
    for (const auto& [upper, lower] : {std::pair(1, 8), {5, 4}, {3, 6}, {7, 2}}) {
        TournamentSquad& squad = field.squads.emplace_back(TournamentSquad{.fieldPhase = TFP_QUARTER, .squadPhase = TSP_BAN});
        for (const int pos : {upper, lower})
            squad.participants.push_back(
                {.userId = pos == 1 ? Me().UserId() : std::to_string(pos), .pos = pos, .name = std::to_string(pos)});
    }
    paired.person = field.squads.front().participants.front();
    Mgr().HandleUpdate(paired);
    Run(0.5);
    std::map<float, std::string, std::greater<>> column; // by height
    for (const UITournamentGlobalInfoItem* player : Object::FindAll<UITournamentGlobalInfoItem>())
        column[player->GetObject().Position().y] = player->playerName->GetText();
    std::string names;
    for (const auto& [height, name] : column) names += name;
    EXPECT_EQ(names, "18453627");
}

// At once, by closing the game or by retreating.
TEST_F(TournamentTest, AFightThatIsLeftIsLost)
{
    ASSERT_TRUE(JoinFights());
    Pass(340);
    ASSERT_TRUE(BeginAttack(1));
    const float left = CombatMgr::Instance().PvpTimer();
    EXPECT_LT(left, Mgr().StepEnd(TSP_BATTLE).Remaining()) << "the result has to arrive before the round ends";
    EXPECT_GT(left, 30);
    ASSERT_TRUE(EnterCity());
    Run(2);
    EXPECT_EQ(FreeHeroes(Mgr().AttackOn(2)).size(), 5u);
    Entrances::Of("Tournament").open("Tournament");
    ASSERT_TRUE(Reach("Tournament"));
    ASSERT_TRUE(Attack(2));
    const auto isCounted = [] { return !CanPress("TournamentAttack_2") && Mgr().GetLastOppInfo()->score == 10; };
    EXPECT_TRUE(Wait("all who fled to be counted", isCounted, 2));
    Pass(90);
    ASSERT_TRUE(Wait("the end of the round", &IsDecided, 60));
    EXPECT_EQ(Mgr().GetOwnParticipantByFieldPhase(TFP_QUARTER)->rank, 2);
}

TEST_F(TournamentTest, RoundsInTheOrderInWhichTheyWereFought)
{
    ASSERT_TRUE(EnterCity());
    const std::string me = Me().UserId();
    const auto rows = ReplaysOf({{.battleId = 1, .phase = TFP_SEMI, .attackId = me},
                                 {.battleId = 2, .phase = TFP_QUARTER, .defendId = me},
                                 {.battleId = 3, .phase = TFP_SEMI, .defendId = me},
                                 {.battleId = 4, .phase = TFP_FINAL, .attackId = "1", .defendId = "2"}});
    std::vector<std::int64_t> ids;
    for (const UITournamentReplayItemInfo& row : rows) ids.push_back(row.isRound ? 0 : row.battleId);
    EXPECT_EQ(ids, (std::vector<std::int64_t>{0, 1, 3, 0, 2}));
}

} // namespace
} // namespace kelmor
