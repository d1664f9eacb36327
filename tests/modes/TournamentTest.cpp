#include "battle/Battle.h"
#include "battle/deploy/GameScreenDeployNew.h"
#include "battle/team/FortressEditTeam.h"
#include "collection/heroes/HeroMgr.h"
#include "core/Nodes.h"
#include "modes/tournament/GameScreenTournament.h"
#include "modes/tournament/TournamentHeroSelect.h"
#include "player/PlayerMgr.h"
#include "server/Time.h"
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
    static std::vector<std::string> FreeHeroes(const BattlePlan& plan)
    {
        std::vector<std::string> ids;
        for (const MemHero& hero : plan.heroes())
            if (!plan.Bars(UnitKind::Hero, hero.id)) ids.emplace_back(hero.id);
        return ids;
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
    testing::AssertionResult Attack(int pos)
    {
        if (const auto asked = Press("TournamentAttack_" + std::to_string(pos)); !asked) return asked;
        if (const auto screen = Reach("BattleTournamentEditTeam"); !screen) return screen;
        BattleEditTeamBasicSnapshot team(Mgr().AttackOn(pos)); // as taps do it, without their time
        for (const std::string& hero : FreeHeroes(Mgr().AttackOn(pos)))
            if (team.GetSeletedCount() < 5) team.HeroSelected(hero);
        if (!team.TurnForward()) return testing::AssertionFailure() << "they can't go";
        if (const auto field = Reach("CombatDeploy"); !field) return field;
        if (const auto begun = Press("Begin"); !begun) return begun;
        if (const auto fight = Wait("the fight", [] { return CombatMgr::Instance().IsInCombat(); }); !fight) return fight;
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
    EXPECT_EQ(Mgr().Bans(), (std::vector{b, c})) << "the latest two";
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
    EXPECT_TRUE(FreeHeroes(Mgr().AttackOn(1)).empty());
    Pass(20);
    const TournamentParticipant* own = Mgr().GetOwnParticipantByFieldPhase(TFP_QUARTER);
    ASSERT_TRUE(own);
    EXPECT_NE(own->rank, 0);
    EXPECT_EQ(Mgr().Field().battles.size(), 4u);
}

TEST_F(TournamentTest, WhoWaitsUntilTheTimeToPlaceIsUpGoesOnToTheFights)
{
    ASSERT_TRUE(EnterCity());
    Run(1);
    Entrances::Of("Tournament").open("Tournament");
    for (const auto& step :
         {Reach("TournamentHeroSelect"), Press("HeroFill"), Press("HeroesGo"), Press("btnOkay"), Reach("Tournament")})
        ASSERT_TRUE(step);
    Pass(61);
    Pass(61);
    ASSERT_EQ(Step(), TSP_DEPLOY);
    Pass(233);
    ASSERT_EQ(Step(), TSP_DEPLOY);
    for (int second = 0; second < 15; ++second) {
        practice::s_saidTime += 1;
        Run(1);
    }
    EXPECT_EQ(Step(), TSP_BATTLE);
}

TEST_F(TournamentTest, RoundsInTheOrderInWhichTheyWereFought)
{
    ASSERT_TRUE(EnterCity());
    const std::string me = PlayerMgr::GetLocalPlayer()->UserId();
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
