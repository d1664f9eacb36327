#include "SourceFolder.h"
#include "alliance/war/AllianceWarMgr.h"
#include "alliance/war/GameScreenAllianceWar.h"
#include "alliance/war/WarMap.h"
#include "app/OnlyTap.h"
#include "assets/LooseBundles.h"
#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/deploy/DeployMgr.h"
#include "config/Configurations.h"
#include "core/Nodes.h"
#include "engine/Find.h"
#include "engine/Screen.h"
#include "modes/city/BuildingBehavior.h"
#include "player/PlayerMgr.h"
#include "proto/Record.h"
#include "server/Time.h"
#include "server/Wars.h"
#include "support/TestVoice.h"
#include "tests/alliance/Ally.h"
#include "tests/battle/FieldTest.h"
#include "tests/server/WrongDefences.h"
#include "ui/GameUI.h"

#include <gmock/gmock.h>

namespace kelmor
{
using namespace proto;

namespace
{
TEST(WarRulesTest, EverythingCountsFromTheEndOfThePreparation)
{
    constexpr std::int64_t kStart = 1'000'000'000;
    const WarHours hours{kStart, 10, 60};
    const auto after = [](int minutes, int seconds) { return kStart + minutes * kWarMinute + seconds * 1000; };
    EXPECT_FALSE(hours.IsFought(after(9, 59)));
    EXPECT_TRUE(hours.IsFought(after(10, 0)));
    EXPECT_TRUE(hours.IsFought(after(69, 59)));
    EXPECT_FALSE(hours.IsFought(after(70, 0)));

    const AllianceWarAlliance side{.allianceId = 1, .warPoint = 100, .generateTime = kStart, .genRate = 6};
    EXPECT_EQ(WarPointsAt(side, after(10, 0), 0), 160);
    EXPECT_EQ(WarPointsAt(side, after(0, 59), 0), 100);
    EXPECT_EQ(WarPointsAt(side, after(10, 0), 150), 150);
}

class WarTest : public FieldTest
{
protected:
    WarTest()
    {
        practice::s_saidTime = kEight;
        server.With("player", [](practice::Player& player) {
            GrowUp(player, 14, 8);
            for (BuildingInfo& building : player.Change<MSG_MANOR_ENTER_RSP>().buildings) building.isLock = false;
            SitDown(player, AlliancePosOfficer);
        });
    }

    // The map of a war that has begun.
    testing::AssertionResult EnterMap()
    {
        server.With("player", [](practice::Player& player) {
            practice::PassLead(*practice::LeaderOf(player.World(), *practice::AllianceOf(player)), player);
            practice::Declare(player, practice::WarOpponents(player).back()->detail->allianceId);
        });
        if (const auto city = EnterCity(); !city) return city;
        Pass(65);
        const auto enter = [] { // notices come in between
            TapOnlyButton();
            return SwitchIn(ContextNodeType::AllianceWarMap);
        };
        if (const auto way = Wait("the way", enter); !way) return way;
        return Reach("AllianceWarMap");
    }
    testing::AssertionResult Attack() // up to the field
    {
        Wars().HandleAllianceWarNodeClick("Post2");
        for (const char* tap : {"WarAttack", "EditTeamConfirm"}) {
            const auto canPress = [&] { return CanPress(tap) || (CanPress("Yes") && Press("Yes") && CanPress(tap)); };
            if (!Wait(tap, canPress) || !Press(tap)) return testing::AssertionFailure() << tap;
        }
        return Reach("CombatDeploy");
    }
    static void Pass(int seconds)
    {
        practice::s_saidTime = practice::s_saidTime + seconds;
        FetchPushes();
        Run(0.2);
    }
    static AllianceWarMgr& Wars() { return AllianceWarMgr::Instance(); }
    static Army* TowerOnTheField()
    {
        const auto armies = CombatObjMgr::GetAllArmies();
        const auto* tower = FindIn(armies, &Army::ICO_IsTower);
        return tower ? *tower : nullptr;
    }
    BattleHero TowerAt(const std::string& node) // the tower that attackers meet
    {
        BattleHero tower;
        server.With("player", [&](practice::Player& player) {
            const practice::StandingWar* war = practice::WarOf(player);
            tower = practice::TowersAt(*war, *practice::FindPlace(*war, node)).front();
        });
        return tower;
    }
    AllianceWarNode PlaceAt(const std::string& node)
    {
        AllianceWarNode place;
        server.With("player", [&](practice::Player& player) {
            if (const practice::StandingWar* war = practice::WarOf(player)) place = *practice::FindPlace(*war, node);
        });
        return place;
    }
};

TEST_F(WarTest, AnOfficerDeclaresWarTakesAPlaceAndHoldsIt)
{
    UseLooseBundles(SourceFolder("data/bundles"));
    ASSERT_TRUE(EnterCity());
    BuildingBehavior::Instance().OpenBuildingScreen(BUILDING_ALLIANCE, "", true);
    ASSERT_TRUE(Reach("Alliance"));
    ASSERT_TRUE(Press("War"));
    ASSERT_TRUE(Wait("opponents", [] { return !Wars().Info().warOpponents.empty(); }));
    ASSERT_TRUE(Press("WarOpponent_Mill Street"));
    ASSERT_TRUE(Press("Yes"));
    ASSERT_TRUE(Wait("the war", [] { return Wars().GetPhase() == AllianceWarMgr::Phase::Prepare && Wars().CanAllianceWar(); }));
    EXPECT_TRUE(Wait("the fire", [] { return Object::Find("fx_ui_alliaceWar_fire") != nullptr; }));
    ASSERT_TRUE(Press("EnterAllianceWar"));
    ASSERT_TRUE(Reach("AllianceWarMap"));
    ASSERT_TRUE(Wait("the places", [] { return Object::FindAll<UIAllianceWarNode>().size() == 15; }));
    Pass(61);

    ASSERT_TRUE(Press("All places"));
    ASSERT_TRUE(Reach("AllianceWarNodeOverView"));
    ASSERT_TRUE(Press("Nobody's"));
    ASSERT_TRUE(Press("tier1"));
    ASSERT_TRUE(Press("WarPlace_Post2"));
    ASSERT_TRUE(Reach("AllianceWarMap"));
    ASSERT_TRUE(Press("WarAttack"));
    ASSERT_TRUE(Press("Yes")); // another member is attacking the same place
    ASSERT_TRUE(Reach("BattleAllianceWarEditTeam"));
    ASSERT_TRUE(Press("EditTeamConfirm"));
    ASSERT_TRUE(Reach("CombatDeploy"));
    ASSERT_TRUE(Press("Begin"));
    ASSERT_TRUE(Wait("the report", [] { return GameUI::CurrentScreen() == "AllianceWarReport" && GameUI::IsIdle(); }, 130));
    EXPECT_EQ(Object::FindAll<UI3DIconAllianceWarNode>().size(), 1u); // the place in the owner's colours
    if (const char* folder = std::getenv("KELMOR_PICTURES")) {
        Run(2);
        Screen::Save(std::string(folder) + "/war.png");
    }
    ASSERT_TRUE(Press("Continue"));
    ASSERT_TRUE(Reach("DefenderDeploy"));
    EXPECT_EQ(PlaceAt("Post2").defenderId, Me().UserId());
    const auto team = CombatMgr::Instance().Defenders().heros; // those that have taken the place
    ASSERT_GE(team.size(), 2u);
    ASSERT_TRUE(Wait("the field", [] { return DeployMgr::Current() != nullptr; }));
    const std::string first = team.front().id, second = team.back().id;
    EXPECT_TRUE(Object::FindAll<UIAllianceWarNodeHUD>().empty()); // nor over the field
    // The place's own tower is on the field, too, and the player moves it to the front.
    Army* tower = TowerOnTheField();
    ASSERT_TRUE(tower);
    ASSERT_NE(tower->DeployCell(), (DeployGridPosition{0, 0}));
    DeployMgr::Current()->Seat(*tower, {0, 0});
    EXPECT_EQ(tower->GetHero().info.level, TowerAt("Post2").memHero->level);
    ASSERT_TRUE(Press("Save"));
    ASSERT_TRUE(Reach("AllianceWarMap"));
    EXPECT_GE(Object::FindAll<UIAllianceWarNodeHUD>().size(), 10u); // the owners are also shown the second time
    ASSERT_EQ(PlaceAt("Post2").defenderInfo->heros.size(), team.size());
    const DefenderInfo placed = PlaceAt("Post2").defenderInfo;
    for (const auto& [why, defence] : practice::WrongDefences(placed))
        Send<MSG_ALLIANCE_WAR_SAVE_DEFENSE_TEAM_REQ>({.node = "Post2", .defender = defence});
    Run(1);
    EXPECT_EQ(Write(*PlaceAt("Post2").defenderInfo), Write(placed)) << "nobody defends it from outside the field";
    const BattleHero guard = TowerAt("Post2");
    EXPECT_EQ((DeployGridPosition{guard.column, guard.row}), (DeployGridPosition{0, 0}));

    // If towers can't be moved by the player, the tower keeps its cell.
    Configuration().Load("AllianceWarTowerManualEnable=false", "test");
    Wars().HandleAllianceWarNodeClick("Post2");
    ASSERT_TRUE(Press("WarDefend"));
    ASSERT_TRUE(Reach("DefenderDeploy"));
    tower = TowerOnTheField();
    ASSERT_TRUE(tower);
    EXPECT_NE(tower->ICO_Team, TEAM_FRIEND);
    EXPECT_FALSE(DeployArea::IsFree(tower->DeployCell()));
    ASSERT_TRUE(Press("Save"));
    ASSERT_TRUE(Reach("AllianceWarMap"));
    EXPECT_EQ(PlaceAt("Post2").defenderInfo->heros.front().id, first);
    server.With("player",
                [](practice::Player& player) { EXPECT_TRUE(player.Get<MSG_PLAYER_DATA_RSP>().defenders->heros.empty()); });
    EXPECT_TRUE(Wars().IsPlaced(UnitKind::Hero, second));
    EXPECT_FALSE(Wars().IsPlaced(UnitKind::Hero, second, "Post2"));

    const int points = Wars().PointsOf(*Wars().GetOwnAllianceInfo());
    Pass(61);
    EXPECT_GT(Wars().PointsOf(*Wars().GetOwnAllianceInfo()), points);

    // The war is stored. Its end is reported once, and after a pause the next war can begin.
    practice::PracticeServer again({.data = folder.path + "/server"});
    again.With("player", [&](practice::Player& player) {
        const practice::StandingWar* war = practice::WarOf(player);
        ASSERT_TRUE(war);
        EXPECT_EQ(practice::FindPlace(*war, "Post2")->defenderInfo->heros.size(), team.size());
    });
    for (int minute = 0; minute < 20 && !Wars().IsOver(); ++minute) Pass(60);
    ASSERT_TRUE(Wars().IsOver());
    ASSERT_TRUE(Press("To the hall"));
    ASSERT_TRUE(Reach("Alliance"));
    ASSERT_TRUE(Wait("the rest", [] { return Wars().GetPhase() == AllianceWarMgr::Phase::Rest; }));
    Pass(4 * 60);
    ASSERT_TRUE(Wait("the next one", [] { return Wars().GetPhase() == AllianceWarMgr::Phase::Choose; }));
    EXPECT_TRUE(Wait("whom to choose", [] { return CanPress("WarOpponent_Salt Road"); }));
}

// The answers of other servers.
TEST_F(WarTest, ThePlacesStayWhereTheyAre)
{
    ASSERT_TRUE(EnterMap());
    const auto places = [] {
        std::map<std::string, std::pair<const Object*, std::string>> places; // each with its spot
        for (const auto* node : Object::FindAll<UIAllianceWarNode>())
            places[node->Slot()] = {&node->GetObject(), node->GetObject().Parent()->Name()};
        return places;
    };
    ASSERT_TRUE(Wait("the places", [&] { return places().size() == 15; }));
    const auto before = places();
    MsgAllianceWarDetailRsp unknown{.war = *Wars().War()};
    unknown.war.Make().nodes.push_back({.node = "Nowhere"});
    for (int i = 0; i < 2; ++i) {
        Wars().HandleDetail(&unknown, NONE);
        Run(0.2);
    }
    const auto after = places();
    ASSERT_EQ(after.size(), before.size());
    for (const auto& [slot, place] : after) EXPECT_EQ(place.second, before.at(slot).second) << slot;
    Wars().HandleDetail(&unknown, NONE);
    Wars().HandleDetail(nullptr, SYSTEM);
    Run(0.2);
    EXPECT_EQ(places(), after) << "they weren't made anew";

    MsgAllianceWarDetailRsp brief = unknown;
    brief.war.Make().startTime += 1; // all places are made anew
    for (AllianceWarNode& node : brief.war.Make().nodes)
        if (node.pointSlot == 0) node.pointSlot.Clear();
    Wars().HandleDetail(&brief, NONE);
    Run(0.2);
    for (const auto& [slot, place] : places()) EXPECT_EQ(place.second, before.at(slot).second) << slot;
}

TEST_F(WarTest, WhatHappensMeanwhileLeadsBackToTheMap)
{
    ASSERT_TRUE(EnterMap());
    const auto change = [&](auto&& how) { // and the alliance's chat tells of it
        server.With("player", [&](practice::Player& player) {
            practice::StandingWar& war = practice::ChangeWar(player.World(), practice::AllianceOf(player)->war);
            how(war, *practice::FindPlace(war, "Post2"));
        });
        Wars().Hear(true);
    };
    const std::int64_t own = Me().allianceId;
    std::int64_t other = 0;
    const auto giveTo = [](AllianceWarNode& place, std::int64_t alliance) {
        place.state = AllianceWarCaptured;
        place.ownerId = alliance;
        place.defenderId = "somebody";
        place.capturedTime = practice::NowMilliseconds();
    };

    const AllianceWarNode nobodys = PlaceAt("Post2");
    ASSERT_TRUE(Attack());
    {
        const TestVoice voice;
        change([&](practice::StandingWar& war, AllianceWarNode& place) {
            giveTo(place, own);
            for (const AllianceWarAlliance& side : war.detail->alliances)
                if (side.allianceId != own) other = side.allianceId;
        });
        ASSERT_TRUE(Reach("AllianceWarMap"));
        EXPECT_THAT(voice.toasts, testing::Contains("ERROR/ALLIANCE_WAR_NODE_CAPTURED"));
    }

    // The place that the player has won is lost again before the report is closed.
    change([&](practice::StandingWar&, AllianceWarNode& place) { place = nobodys; });
    Run(1);
    ASSERT_TRUE(Attack());
    ASSERT_TRUE(Press("Begin"));
    ASSERT_TRUE(Wait("the report", [] { return GameUI::CurrentScreen() == "AllianceWarReport" && GameUI::IsIdle(); }, 130));
    ASSERT_TRUE(CombatMgr::Instance().Result().firstTimeVictory);
    EXPECT_EQ(Wars().GetNodeData("Post2")->defenderId, Me().UserId());
    change([&](practice::StandingWar&, AllianceWarNode& place) { giveTo(place, other); });
    Run(1);
    ASSERT_TRUE(Press("Continue"));
    ASSERT_TRUE(Reach("AllianceWarMap"));
    Run(2);
    EXPECT_EQ(GameUI::CurrentScreen(), "AllianceWarMap");

    change([&](practice::StandingWar&, AllianceWarNode& place) { place = nobodys; });
    Run(1);
    ASSERT_TRUE(Attack());
    const TestVoice voice;
    change([&](practice::StandingWar& war, AllianceWarNode&) { // long before its time
        for (AllianceWarAlliance& side : war.detail.Make().alliances) side.warPoint = 1000;
    });
    ASSERT_TRUE(Reach("AllianceWarMap"));
    EXPECT_THAT(voice.toasts, testing::Contains("ERROR/ALLIANCE_WAR_NOT_INPROCESS"));
    EXPECT_EQ(server.Count(MSG_COMBAT_START_REQ), 1);
    EXPECT_TRUE(Wait("the result", [] { return Wars().IsOver(); })) << "before the next full minute";
}

TEST_F(WarTest, WhoIsSentAwayDuringAFightIsLedToTheCity)
{
    ASSERT_TRUE(EnterMap());
    ASSERT_TRUE(Attack());
    ASSERT_TRUE(Press("Begin"));
    ASSERT_TRUE(Wait("the fight", [] { return CombatMgr::Instance().IsInCombat(); }));
    server.With("player", [](practice::Player& player) {
        practice::Unseat(player);
        player.Send<MSG_PLAYER_PUSH_EVENT_NTY>(
            {.pushEvents = {{.type = PET_ALLIANCE_CHANGED, .allianceId = 0, .allianceEvent = AE_KICK}}});
    });
    FetchPushes();
    Run(1);
    CombatMgr::Instance().Retreat();
    ASSERT_TRUE(Wait("the report", [] { return Shows("AllianceWarReport"); }));
    ASSERT_TRUE(Press("Continue"));
    EXPECT_TRUE(Reach("Manor"));
}

TEST_F(WarTest, ALeaderWhoHandsOverFightsOnAndWhoLeavesDoesnt)
{
    std::int64_t wardens = 0;
    server.With("player", [&](practice::Player& player) {
        practice::PassLead(*practice::LeaderOf(player.World(), *practice::AllianceOf(player)), player);
        wardens = practice::WarOpponents(player).back()->detail->allianceId;
        practice::Declare(player, wardens);
    });
    ASSERT_TRUE(EnterCity());
    Pass(5);
    server.With("player", [](practice::Player& player) {
        practice::PassLead(player, *player.Other(practice::AllianceOf(player)->seats.front().userId));
    });
    server.Next({.on = "MSG_ALLIANCE_WAR_INFO_REQ", .delay = 3});
    Wars().Hear(false); // the alliance's chat tells of it, wherever the player is
    Run(2);
    EXPECT_FALSE(GameUI::IsDialogOpened("Connecting"));
    ASSERT_TRUE(Wait("the war", [] { return Wars().GetPhase() == AllianceWarMgr::Phase::Prepare; }));
    EXPECT_TRUE(Wars().CanAllianceWar());

    // The next war of the same opponent doesn't take away how this one ended.
    practice::s_saidTime = practice::s_saidTime + 1500;
    server.With("other", [&](practice::Player& other) {
        other.World().CatchUp();
        practice::StandingAlliance& watch = practice::FoundAlliance(other.World(), "Night Watch");
        practice::Seat(watch, other, AlliancePosLeader);
        practice::Declare(other, wardens);
        EXPECT_TRUE(other.Get<MSG_PLAYER_DATA_RSP>().allainceWarStart);
        practice::Unseat(other);
        EXPECT_FALSE(other.Get<MSG_PLAYER_DATA_RSP>().allainceWarStart);
    });
    server.With("player", [](practice::Player& player) {
        ASSERT_TRUE(practice::WarOf(player));
        EXPECT_EQ(practice::WarOf(player)->detail->state, AllianceWarFinished);
    });
}

// The player has been a member of The Long Table for a day. Its leader declares war on the second day of three, and again after
// the pause.
TEST_F(WarTest, WhoIsNoOfficerWaitsForTheLeader)
{
    const auto wars = [&] {
        int count = 0;
        server.With("player", [&](practice::Player& player) {
            player.World().CatchUp();
            count = practice::AllianceOf(player)->wars;
        });
        return count;
    };
    constexpr std::time_t kDay = 86'400;
    const std::time_t midnight = kEight / kDay * kDay;
    practice::s_saidTime = midnight + (4 - midnight / kDay % 3) * kDay - 600;
    EXPECT_EQ(wars(), 0);
    practice::s_saidTime = practice::s_saidTime + 1800;
    EXPECT_EQ(wars(), 1);
    practice::s_saidTime = practice::s_saidTime + 1500;
    EXPECT_EQ(wars(), 2);

    constexpr std::time_t kWeek = 7 * kDay, kMonday = 4 * kDay; // 1970 began on a Thursday
    practice::s_saidTime = ((practice::s_saidTime - kMonday) / kWeek + 1) * kWeek + kMonday;
    wars();
    server.With("player", [](practice::Player& player) {
        const auto ranking = practice::WarRanking(player);
        const auto place = std::ranges::find(ranking, practice::AllianceOf(player)) - ranking.begin() + 1;
        const auto& mails = player.Get<MSG_MAIL_LIST_RSP>().mails;
        const auto letter = std::ranges::find_if(mails, [](const Mail& mail) { return mail.title == "MAIL/WAR_WEEK"; });
        ASSERT_NE(letter, mails.end());
        EXPECT_EQ(letter->text, "MAIL/WAR_WEEK_TEXT#" + std::to_string(place)) << "what the ranking shows is paid";
    });
}

} // namespace
} // namespace kelmor
