#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/abilities/AbilityBots.h"
#include "battle/army/Army.h"
#include "battle/flow/Arena.h"
#include "battle/team/GameScreenEditTeam.h"
#include "collection/heroes/HeroRows.h"
#include "core/Nodes.h"
#include "engine/Camera.h"
#include "engine/Find.h"
#include "engine/Screen.h"
#include "modes/siege/GameScreenSiege.h"
#include "modes/siege/GameScreenSiegeSetup.h"
#include "modes/siege/SiegeHistory.h"
#include "player/PlayerMgr.h"
#include "server/Residents.h"
#include "server/Time.h"
#include "support/MoreSheets.h"
#include "tests/battle/FieldTest.h"

#include <filesystem>

namespace kelmor
{
using namespace proto;

namespace
{

class SiegeTest : public FieldTest
{
protected:
    SiegeTest()
    {
        server.With("player", [](practice::Player& me) {
            MsgPlayerDataRsp& data = me.Change<MSG_PLAYER_DATA_RSP>();
            data.level = 15;
            data.campaignHistory.push_back({.name = "C1_E4_Elite", .score = 90}); // it opens the siege
            data.hasSetName = true;
            data.heroInfo.clear();
            for (int i = 1; i <= 12; ++i) {
                MemHero hero = NewHero(fmt::format("HC{:03}", i), 1);
                hero.level = 15;
                data.heroInfo.push_back({.heroInfo = std::move(hero)});
            }
            me.Give({{.thing = GameFoodCurrency, .count = 60}});
        });
    }
    static void Picture(const char* name)
    {
        if (const char* folder = std::getenv("KELMOR_PICTURES")) Screen::Save(std::filesystem::path(folder) / name);
    }
    void Guard(SiegeBuildingType type, const char* first, const char* second)
    {
        server.With("player", [&](practice::Player& me) {
            SiegeInfo& city = me.Change<MSG_PLAYER_DATA_RSP>().siegeInfo.Make();
            for (SiegeBuilding& building : city.buildings) {
                if (building.type != type) continue;
                building.defender =
                    DefenderInfo{.heros = {{.id = first, .row = 2, .column = 0}, {.id = second, .row = 1, .column = 0}}};
                building.produceTime = practice::NowMilliseconds() - 3'600'000; // it is full after ten minutes
            }
        });
        Send<MSG_SIEGE_INFO_REQ>();
        Run(0.5);
    }
    testing::AssertionResult EnterSetup()
    {
        if (const auto city = EnterCity(); !city) return city;
        SwitchIn(ContextNodeType::SiegeSetup);
        if (const auto setup = Reach("SiegeSetup"); !setup) return setup;
        return Wait("opponents", [] { return SiegeMgr::Instance().GetMatchList().size() == 5; });
    }
    testing::AssertionResult BeginRaid()
    {
        if (const auto done = EnterSetup(); !done) return done;
        return TakeSteps({{"SiegeOpponent_0"}, {"SiegeFightOpponent"}, {"buttonConfirm", "Siege"}});
    }
    testing::AssertionResult Storm(int slot, const std::vector<const char*>& heroes)
    {
        if (const auto field = Deploy(slot, heroes); !field) return field;
        return Begin();
    }
    testing::AssertionResult Deploy(int slot, const std::vector<const char*>& heroes)
    {
        SiegeMgr::Instance().Select(slot);
        Run(0.3);
        if (const auto done = TakeSteps({{"SiegeFight", "BattleSiegeEditTeam"}}); !done) return done;
        auto& team = *Object::Find("screen_editteam")->Get<GameScreenBasicEditTeam>()->GetProvider();
        EXPECT_GT(team.enemiesPower, 0);
        for (const std::string& id : team.HeroIdList()) team.HeroSelected(id);
        for (const char* hero : heroes)
            if (!team.HeroSelected(hero)) return testing::AssertionFailure() << hero << " can't come";
        if (const auto sent = Press("EditTeamConfirm"); !sent) return sent;
        return Reach("CombatDeploy");
    }
    static testing::AssertionResult Begin()
    {
        if (const auto begun = Press("Begin"); !begun) return begun;
        const auto fight = Wait("the fight", [] { return CombatMgr::Instance().IsInCombat(); });
        Run(1);
        return fight;
    }
    static void Weaken()
    {
        for (Army* army : CombatObjMgr::GetAllArmies())
            if (army->ICO_Team == TEAM_ENEMY) army->ICO_Stats.SetCurrentHp(1);
    }
    void EndRaidIn(int seconds)
    {
        server.With("player", [&](practice::Player& me) {
            me.Change<MSG_PLAYER_DATA_RSP>().siegeInfo.Make().attack.Make().endTime =
                practice::NowMilliseconds() + seconds * 1000;
        });
        Send<MSG_SIEGE_INFO_REQ>();
    }
    static testing::AssertionResult LeaveReport(const char* report)
    {
        if (const auto told = Wait("the report", [&] { return Shows(report); }, 120); !told) return told;
        Run(3);
        return Press("Continue");
    }
    // Takes revenge on a rival that has raided the player and isn't in the list of opponents.
    testing::AssertionResult BeginRevenge()
    {
        if (const auto setup = EnterSetup(); !setup) return setup;
        server.With("player", [&](practice::Player& me) {
            std::string raider;
            const auto& offered = me.Get<MSG_PLAYER_DATA_RSP>().siegeInfo->opponents;
            for (const practice::Player* rival : practice::Rivals(me))
                if (!Contains(offered, rival->Id())) raider = rival->Id();
            me.Change<MSG_PLAYER_DATA_RSP>().siegeInfo.Make().defendHistory = {
                {.battles = {{.common = CommonBattleHistory{.battleId = 77,
                                                            .mode = BATTLE_MODE_CITY_SIEGE,
                                                            .result = CombatResult_Victory},
                              .building = SIEGE_BUILDING_FORTRESS1}},
                 .opponentId = raider,
                 .attacker = BattleInfoPlayer{.name = "Wat"},
                 .defender = BattleInfoPlayer{.name = "Ansa"},
                 .hasBeenRevenged = false,
                 .endTime = practice::NowMilliseconds(),
                 .result = CombatResult_Victory,
                 .revengeId = raider}};
        });
        return TakeSteps({{"SiegeHistory", "SiegeHistory"},
                          {"tabDefend"},
                          {"btnRevenge", "SiegeSetup"},
                          {"SiegeFightOpponent"},
                          {"buttonConfirm", "Siege"}});
    }
};

TEST_F(SiegeTest, GuardsDigAndOneTapBringsItToTheCitadel)
{
    ASSERT_TRUE(EnterSetup());
    Picture("SiegeSetup.png");
    ASSERT_TRUE(Press("SiegeOwnMap"));
    ASSERT_TRUE(Reach("Siege"));
    Run(1);
    Picture("SiegeOwn.png");
    SiegeMgr& siege = SiegeMgr::Instance();
    siege.Select(1);
    Run(0.3);
    const auto help = [] { return Object::Find("screen_siege")->Get<GameScreenSiege>()->menuBuff->GetText(); };
    EXPECT_EQ(help(), "") << "an empty fortress doesn't help the citadel";
    ASSERT_TRUE(Press("SiegeDefTeam"));
    ASSERT_TRUE(Wait("the team", [] { return Shows("BattleFortressEditTeam"); }, 30)) << "nobody stands there yet";
    auto& team = *Object::Find("screen_editteam")->Get<GameScreenBasicEditTeam>()->GetProvider();
    EXPECT_TRUE(team.HeroSelected("HC001") && team.HeroSelected("HC003"));
    EXPECT_FALSE(team.HeroSelected("HC004")) << "there is no room";
    ASSERT_TRUE(Press("EditTeamConfirm"));
    ASSERT_TRUE(Reach("DefenderDeploy"));
    ASSERT_TRUE(Press("CombatStart"));
    ASSERT_TRUE(Reach("Siege"));
    EXPECT_EQ(siege.GetOwnDefense().fortresseDefenses[1].heroes.size(), 2u);
    Guard(SIEGE_BUILDING_FORTRESS1, "HC001", "HC003");
    Run(1);
    SiegeMap* map = SiegeMap::Shown();
    ASSERT_TRUE(map);
    const auto nodes = map->GetObject().GetAllBelow<SiegeTowerNode>();
    ASSERT_EQ(nodes.size(), 5u);
    EXPECT_FLOAT_EQ(nodes[1]->Progress(), 1);
    Picture("SiegeFull.png");
    Tap(Vec2(Camera::Main()->WorldToScreen(nodes[1]->meter->Position() + Vec3(0, 2.5f, 0))));
    Run(0.5);
    Picture("SiegeFlight.png");
    EXPECT_EQ(server.Count(MSG_SIEGE_GATHER_REQ), 1);
    EXPECT_FLOAT_EQ(nodes[0]->Progress(), 0) << "it is on its way";
    Run(1);
    EXPECT_FLOAT_EQ(nodes[0]->Progress(), 0.1f);
    EXPECT_EQ(Me().GetResource(ResSiegeCurrency), 100);
    Tap(Vec2(Camera::Main()->WorldToScreen(nodes[1]->GetObject().Position() + Vec3(0, 5, 0))));
    Run(0.5);
    Picture("SiegeMenu.png");
    EXPECT_EQ(siege.SelectedSlot(), 1) << "the building beside its column";
    EXPECT_NE(help(), "");
    ASSERT_TRUE(TakeSteps({{"SiegeDefTeam", "BattleFortressEditTeam"}}));
    ASSERT_TRUE(Object::Find("screen_editteam")->Get<GameScreenBasicEditTeam>()->GetProvider()->HeroSelected("HC001"));
    ASSERT_TRUE(TakeSteps({{"EditTeamConfirm", "DefenderDeploy"}}));
    Run(5); // the camera arrives
    EXPECT_EQ(GameUI::CurrentScreen(), "DefenderDeploy");
    EXPECT_TRUE(CombatMgr::Instance().AreDefendersChanged());
}

TEST_F(SiegeTest, TheFortressesComeFirstAndThoseLeftHelpTheCitadel)
{
    ASSERT_TRUE(BeginRaid());
    SiegeMgr& siege = SiegeMgr::Instance();
    Run(1);
    Picture("SiegeRaid.png");
    EXPECT_FALSE(siege.Fight(0)) << "a fortress has to fall first";
    ASSERT_TRUE(Storm(1, {"HC007", "HC008", "HC009"}));
    MsgCombatInitReq asked;
    server.With("player", [&](practice::Player& me) { asked = me.Get<MSG_COMBAT_INIT_REQ>(); });
    EXPECT_EQ(asked.mode, BATTLE_MODE_CITY_SIEGE);
    EXPECT_EQ(asked.siegeOpponentBuilding, SIEGE_BUILDING_FORTRESS1);
    const std::string opponent = asked.siegeOpponentId;
    const int before = siege.GetOppDetail(opponent)->resGet;
    Weaken();
    ASSERT_TRUE(LeaveReport("CombatReportSiegeFortress"));
    ASSERT_TRUE(Reach("Siege"));
    EXPECT_LT(siege.GetOppDetail(opponent)->resGet, before) << "what is taken can't be plundered again";
    ASSERT_TRUE(siege.Attack());
    EXPECT_EQ(siege.Attack()->usedHeroes.size(), 3u);
    EXPECT_TRUE(siege.CanAttackCitadel());
    Run(1);
    Picture("SiegeRaidAfter.png");
    ASSERT_TRUE(EnterSetup()) << "closed and opened again";
    ASSERT_TRUE(Press("SiegeFightOpponent"));
    ASSERT_TRUE(Reach("Siege"));
    EXPECT_FALSE(Storm(0, {"HC007"})) << "he has fought";
    SwitchOut();
    ASSERT_TRUE(Reach("Siege"));
    ASSERT_TRUE(Deploy(0, {"HC001", "HC002", "HC003", "HC004", "HC005"}));
    EndRaidIn(1); // the last fight is fought out
    Run(3);
    ASSERT_TRUE(Begin());
    EXPECT_EQ(SiegeTowerAbilityBot::Standing().size(), 2u) << "the citadel, and the fortress that still stands";
    Weaken();
    ASSERT_TRUE(LeaveReport("CombatReportSiege"));
    ASSERT_TRUE(Reach("SiegeSetup"));
    EXPECT_FALSE(SiegeMgr::Instance().Attack());
    Run(1); // the opponents come anew
    Picture("SiegeWon.png");
    const auto cards = Object::FindAll<UISelectPvpOpponentItem>();
    const auto beaten = std::ranges::find(cards, opponent, &UISelectPvpOpponentItem::PlayerId);
    ASSERT_NE(beaten, cards.end());
    EXPECT_TRUE((*beaten)->result->IsActive());
    EXPECT_EQ(std::ranges::count_if(cards, [](const auto* card) { return card->result->IsActive(); }), 1);
}

TEST_F(SiegeTest, AVictoryCountsBeforeTheServerSendsTheRaidAgain)
{
    ASSERT_TRUE(BeginRaid());
    SiegeMgr& siege = SiegeMgr::Instance();
    siege.HandleResult({.result = CombatResult_Victory,
                        .siegeBuilding = SIEGE_BUILDING_FORTRESS1,
                        .siegeOpponent = CombatEndSiegePlayerData{.name = Me().Name()}});
    EXPECT_FALSE(siege.CanAttackCitadel()) << "a test of the player's own fortress";
    const MsgCombatEndRsp won{.result = CombatResult_Victory,
                              .rewards = {{.thing = GameSiegeCurrency, .count = 30}},
                              .siegeBuilding = SIEGE_BUILDING_FORTRESS1};
    for (int i = 0; i < 2; ++i) siege.HandleResult(won); // the second time as if the server had sent the raid first
    EXPECT_TRUE(siege.CanAttackCitadel());
    EXPECT_EQ(siege.Attack()->lootRes, 30);
    siege.HandleResult({.result = CombatResult_Victory, .siegeBuilding = SIEGE_BUILDING_CITADEL});
    EXPECT_FALSE(siege.Attack());
}

TEST_F(SiegeTest, ARevengeOutlastsARestartAndEndsWithItsRaid)
{
    ASSERT_TRUE(BeginRevenge());
    ASSERT_TRUE(EnterCity());
    SwitchIn(ContextNodeType::SiegeSetup);
    ASSERT_TRUE(Reach("SiegeSetup"));
    ASSERT_TRUE(Press("SiegeFightOpponent"));
    ASSERT_TRUE(Reach("Siege"));
    ASSERT_TRUE(Press("SiegeMapBack"));
    ASSERT_TRUE(Reach("SiegeSetup"));

    ASSERT_TRUE(Press("btnSmallClose"));
    ASSERT_TRUE(Press("SiegeOwnMap")) << "the player's own city is open during a raid";
    ASSERT_TRUE(Reach("Siege"));
    EXPECT_TRUE(SiegeMgr::Instance().isOwnerView());
    ASSERT_TRUE(Press("SiegeMapBack"));
    ASSERT_TRUE(Reach("SiegeSetup"));

    ASSERT_TRUE(Press("SiegeRetreat"));
    ASSERT_TRUE(Press("buttonConfirm"));
    ASSERT_TRUE(LeaveReport("CombatReportSiege"));
    ASSERT_TRUE(Reach("SiegeSetup")) << "where the retreat was asked for";
    Run(1);
    ASSERT_TRUE(Press("SiegeFightOpponent"));
    Run(1);
    EXPECT_FALSE(GameUI::IsPrompting()) << "nobody is chosen yet";
}

// The list comes when the touches are no longer taken by the cover of the request.
TEST_F(SiegeTest, LateOpponentsAreSeenBeforeOthersArePaidFor)
{
    server.With("player", [](practice::Player& me) { me.Give({{.thing = GameGoldCurrency, .count = 1000}}); });
    ASSERT_TRUE(EnterSetup());
    Run(1);
    const auto first = [] { return SiegeMgr::Instance().GetMatchList().front().playerID; };
    const std::string before = first();
    const int asked = server.Count(MSG_SIEGE_OPPONENT_LIST_REQ);
    const UIButton& refresh = *Object::Find("screen_siegesetup")->Get<GameScreenSiegeSetup>()->btnRefresh;
    const Vec2 place = UIRoot::Above(refresh.GetObject())->ToScreen(UIView::VisibleBox(refresh).Center());
    server.Next({.on = "MSG_SIEGE_OPPONENT_LIST_REQ", .delay = 4});
    Tap(place);
    Run(2);
    EXPECT_TRUE(GameUI::IsDialogOpened("Connecting"));
    ASSERT_TRUE(Wait("others", [&] { return first() != before; }));
    Input::Press(0, place);
    Input::Release(0);
    Run(1);
    EXPECT_EQ(server.Count(MSG_SIEGE_OPPONENT_LIST_REQ), asked + 1);
}

// Another server may send the list of opponents without the raided player, and a raid without an end.
TEST_F(SiegeTest, ARaidNeedsNeitherAListNorAnEnd)
{
    ASSERT_TRUE(BeginRevenge());
    SiegeMgr& siege = SiegeMgr::Instance();
    ASSERT_TRUE(siege.Attack());
    SiegeAttack raid = *siege.Attack();
    MsgSiegeOpponentListRsp none;
    siege.UpdateOpponents(none);
    raid.endTime = {};
    siege.UpdateAttack(raid);
    Run(3);
    EXPECT_TRUE(siege.Attack());
    EXPECT_EQ(server.Count(MSG_SIEGE_RETREAT_REQ), 0);
    ASSERT_TRUE(siege.curPlayerDefenseInfo());
    EXPECT_EQ(siege.curPlayerDefenseInfo()->playerID, raid.opponentId);
    siege.Select(1);
    Run(0.5);
    EXPECT_TRUE(CanPress("SiegeFight"));
}

TEST_F(SiegeTest, ARaidThatEndsOnTheRoadWaitsForTheReportThere)
{
    ASSERT_TRUE(BeginRaid());
    SwitchOut(ContextNodeType::Manor);
    ASSERT_TRUE(Reach("Manor"));
    ASSERT_TRUE(TakeSteps({{"buttonBattle", "Campaign"}, {"Fight", "CombatDeploy"}, {"Begin"}}));
    ASSERT_TRUE(Wait("the fight", [] { return CombatMgr::Instance().IsInCombat(); }));
    CombatMgr::Instance().Retreat();
    ASSERT_TRUE(Wait("the report", [] { return Shows("CombatReport"); }, 30));
    EndRaidIn(1);
    Run(5);
    EXPECT_EQ(GameUI::CurrentScreen(), "CombatReport");
    ASSERT_TRUE(LeaveReport("CombatReport"));
    const Outcome<bool> read = Notice("OKAY", "OKAY");
    Run(5);
    EXPECT_EQ(GameUI::CurrentScreen(), "Campaign") << "the report would open behind the dialog";
    ASSERT_TRUE(Press("buttonConfirm"));
    ASSERT_TRUE(LeaveReport("CombatReportSiege"));
    ASSERT_TRUE(Reach("Campaign")) << "where the player was";
}

TEST_F(SiegeTest, ARaidThatEndsWhileATeamIsChosenIsReportedInTheCity)
{
    ASSERT_TRUE(BeginRaid());
    SwitchOut(ContextNodeType::Manor);
    ASSERT_TRUE(Reach("Manor"));
    ASSERT_TRUE(TakeSteps({{"buttonBattle", "Campaign"}, {"CampaignFight", "BattlePveEditTeam"}}));
    EndRaidIn(1);
    Run(5);
    EXPECT_EQ(GameUI::CurrentScreen(), "BattlePveEditTeam");
    SwitchOut(ContextNodeType::Manor);
    ASSERT_TRUE(LeaveReport("CombatReportSiege"));
    ASSERT_TRUE(Reach("Manor"));
}

TEST_F(SiegeTest, ARaidedPlayerHearsOfIt)
{
    practice::s_saidTime = 1'766'577'600;
    ASSERT_TRUE(EnterSetup());
    Guard(SIEGE_BUILDING_FORTRESS1, "HC001", "HC003");
    const int before = SiegeMgr::Instance().GetOwnDefense().rating;
    for (int quarter = 0; quarter < 24 && !SiegeMgr::Instance().UnderAttack(); ++quarter) {
        practice::s_saidTime = practice::s_saidTime + 900;
        FetchPushes();
        Run(1);
    }
    EXPECT_TRUE(SiegeMgr::Instance().UnderAttack());
    EXPECT_NE(SiegeMgr::Instance().GetOwnDefense().rating, before);
}

TEST_F(SiegeTest, WhoseTimeIsUpGoesHomeOnce)
{
    ASSERT_TRUE(BeginRaid());
    EndRaidIn(4);
    ASSERT_TRUE(Wait("the report", [] { return Shows("CombatReportSiege"); }, 30));
    Run(5);
    EXPECT_EQ(server.Count(MSG_SIEGE_RETREAT_REQ), 1);
    Picture("SiegeTimeOut.png");
    ASSERT_TRUE(Press("Continue"));
    ASSERT_TRUE(Reach("SiegeSetup"));
    EXPECT_FALSE(SiegeMgr::Instance().Attack());
}

// A watched fight knows nothing of the raid.
TEST_F(SiegeTest, AReplayHasTheSameHelpers)
{
    MoreSheets::Use({});
    const Arena arena{
        .friends = {"HC001", "HC003", "HC004"},
        .enemies = {"HC002", "HC005", "HC006"},
        .seed = 3,
        .helpers = {{.type = SIEGE_BUILDING_FORTRESS2, .level = 3}, {.type = SIEGE_BUILDING_FORTRESS1, .level = 2}}};
    const Fight fight = arena.Run();
    ASSERT_EQ(std::ranges::count_if(fight.log.commands,
                                    [](const auto& one) { return one.header->commandId == COMBAT_COMMAND_SIEGE_TOWER_BUFF; }),
              2);
    EXPECT_EQ(Replay(fight.log, 1.0 / 10).left, fight.left);
    Arena alone = arena;
    alone.helpers.clear();
    EXPECT_NE(alone.Run().left, fight.left) << "it makes a difference";
}

// The first player in a weak group gets a tier, too.
TEST(SiegeTierTest, RankAndRatingBothCount)
{
    const std::vector<SiegeTiersInfo> tiers{{.rankMax = 1, .rankMin = 1, .ratingMin = 1000},
                                            {.rankMax = 2, .rankMin = 3, .ratingMin = 900},
                                            {.rankMax = 4, .rankMin = 0, .ratingMin = 0}};
    struct Case
    {
        int rank, rating;
        std::size_t tier;
    };
    for (const auto& [rank, rating, tier] : {Case{1, 1000, 0}, {1, 950, 1}, {1, 10, 2}, {3, 2000, 1}, {50, 2000, 2}})
        EXPECT_EQ(FindSiegeTier(tiers, rank, rating), &tiers[tier]) << rank << ", " << rating;
}

} // namespace

} // namespace kelmor
