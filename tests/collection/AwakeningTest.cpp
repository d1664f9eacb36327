#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/Modes.h"
#include "battle/deploy/DeployMgr.h"
#include "battle/deploy/GameScreenDeployNew.h"
#include "battle/flow/CombatMgr.h"
#include "collection/awakening/AwakeningMgr.h"
#include "collection/heroscreen/GameScreenHero.h"
#include "core/Nodes.h"
#include "player/PlayerMgr.h"
#include "server/Time.h"
#include "support/GameTest.h"
#include "ui/GameUI.h"

namespace kelmor
{
namespace
{
using namespace proto;

struct AwakeningRoadTest : GameTest
{
    static MemHero& Grown(practice::Player& player, std::size_t place)
    {
        MemHero& hero = player.Change<MSG_PLAYER_DATA_RSP>().heroInfo.at(place).heroInfo.Make();
        hero.level = 40;
        hero.colorRank = 6;
        hero.star = 4;
        hero.abilityLevels = {1, 40, 40, 40, -1};
        return hero;
    }
    static const MemHero& Harl() { return HeroSnapshot::Heroes().Find("HC001")->info; }
    static int Food() { return PlayerMgr::GetLocalPlayer()->GetResource(ResFoodCurrency); }
};

TEST_F(AwakeningRoadTest, ShardsMakeAScrollAndItsTrialAwakensHim)
{
    server.With("player", [](practice::Player& player) {
        for (std::size_t i = 0; i < 3; ++i) Grown(player, i);
        player.Change<MSG_PLAYER_DATA_RSP>().level = 40;
        player.Give({{.thing = GameItem, .count = 10, .key = "Shard_HC001_FLAME"}, {.thing = GameFoodCurrency, .count = 100}});
    });
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(SwitchIn(ContextNodeType::HeroTempleSelect));
    ASSERT_TRUE(Reach("Hero"));
    ASSERT_TRUE(HeroSnapshot::Instance().SwitchToHero("HC001"));
    ASSERT_TRUE(Press("tabAwakening"));
    Run(1);
    ASSERT_TRUE(Press("btnUnlock")); // frost is better and comes first, but this one can be started
    ASSERT_TRUE(Press("btnTrigger"));
    ASSERT_TRUE(Reach("Trial"));
    EXPECT_EQ(server.Count(MSG_SHARD_UNLOCK_SCROLL_REQ), 1);
    EXPECT_EQ(server.Count(MSG_HERO_AWAKENING_START_REQ), 1);
    EXPECT_EQ(PlayerMgr::GetLocalPlayer()->ItemCount("Scroll_HC001_FLAME"), 0);

    // A try that is given up costs its food, and the next one more.
    const int power = Harl().power, food = Food();
    ASSERT_TRUE(Press("btnEnterBattle"));
    ASSERT_TRUE(Press("btnFight"));
    ASSERT_TRUE(Reach("CombatDeploy"));
    EXPECT_EQ(Battle::Current().mode->mode, BATTLE_MODE_AWAKENING);
    EXPECT_EQ(Battle::Current().awakening, "HC001_FLAME");
    ASSERT_TRUE(Press("buttonStart"));
    ASSERT_TRUE(Wait("the fight", [] { return CombatMgr::Instance().IsInCombat(); }));
    Run(10);
    CombatMgr::Instance().Retreat();
    ASSERT_TRUE(Reach("AwakeningCampaignReport"));
    EXPECT_EQ(Food(), food - 10);
    const AwakeningTrial* trial = AwakeningMgr::GetAwakeningTrial("HC001");
    ASSERT_TRUE(trial);
    EXPECT_EQ(trial->tryCount, 1);
    const float broken = AwakeningMgr::GetAwakeningProgress(*trial);
    EXPECT_GT(broken, 0);
    ASSERT_TRUE(Press("buttonConfirm"));
    ASSERT_TRUE(Reach("Hero"));

    ASSERT_TRUE(Press("tabAwakening"));
    ASSERT_TRUE(Press("resumeBtn"));
    ASSERT_TRUE(Reach("Trial"));
    ASSERT_TRUE(Press("btnEnterBattle"));
    ASSERT_TRUE(Press("btnFight"));
    ASSERT_TRUE(Reach("CombatDeploy"));
    ASSERT_TRUE(Press("buttonStart"));
    ASSERT_TRUE(Wait("the dialog of who has awakened", [] { return GameUI::IsDialogOpened("HeroAwakenedEx"); }, 150));
    EXPECT_NEAR(Food(), food - 30, 5) << "some comes by itself";
    EXPECT_EQ(Harl().awakening->selected, "FLAME");
    EXPECT_GT(Harl().power, power);
    EXPECT_FALSE(AwakeningMgr::GetAwakeningTrial("HC001"));
    ASSERT_TRUE(Reach("Hero"));
    EXPECT_EQ(HeroSnapshot::Instance().CurrentHero().awakeningType, "FLAME");
}

// The boss fell together with the last hero.
TEST_F(AwakeningRoadTest, ATrialWhoseBossHasFallenIsWon)
{
    server.With("player", [](practice::Player& player) {
        Grown(player, 0);
        player.Give({{.thing = GameFoodCurrency, .count = 100}});
        player.Change<MSG_HERO_AWAKENING_UPDATE_RSP>().trials = {
            {.awakeningId = "HC001_FLAME",
             .startTime = practice::Now(),
             .tryCount = 1,
             .casualities = {{.heroId = "Smith", .defeated = true, .casualty = 50'000}}}};
    });
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(SwitchIn(ContextNodeType::HeroTempleSelect));
    ASSERT_TRUE(Reach("Hero"));
    ASSERT_TRUE(TakeSteps({{"tabAwakening"},
                           {"resumeBtn", "Trial"},
                           {"btnEnterBattle", "AwakeningTrialEditTeam"},
                           {"btnFight", "CombatDeploy"},
                           {"buttonStart"}}));
    EXPECT_TRUE(Wait("the dialog of who has awakened", [] { return GameUI::IsDialogOpened("HeroAwakenedEx"); }, 150));
}

TEST_F(AwakeningRoadTest, WhoHasLeftIsntTakenToTheTrialLater)
{
    server.With("player", [](practice::Player& player) {
        Grown(player, 0);
        player.Change<MSG_HERO_AWAKENING_UPDATE_RSP>().trials = {{.awakeningId = "HC001_FLAME", .startTime = practice::Now()}};
    });
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(SwitchIn(ContextNodeType::HeroTempleSelect));
    ASSERT_TRUE(Reach("Hero"));
    ASSERT_TRUE(Press("tabAwakening"));
    server.Next({.on = "MSG_HERO_AWAKENING_UPDATE_REQ", .delay = 3});
    ASSERT_TRUE(Press("resumeBtn"));
    ASSERT_TRUE(Press("buttonReturn"));
    ASSERT_TRUE(Wait("the answer", [&] { return server.Count(MSG_HERO_AWAKENING_UPDATE_REQ) > 0; }));
    Run(5);
    EXPECT_EQ(GameUI::CurrentScreen(), "Manor");
}

TEST_F(AwakeningRoadTest, BeforeTheFightHeMayBringTheOther)
{
    server.With("player", [](practice::Player& player) {
        Grown(player, 0).awakening = AwakeningData{.awakenings = {"FLAME", "ICE"}, .selected = "ICE"};
    });
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(TakeSteps({{"buttonBattle", "Campaign"}, {"Fight", "CombatDeploy"}}));
    ASSERT_TRUE(Wait("the player's turn", [] { return DeployMgr::Current(); }));
    const auto harl = [] {
        const auto armies = CombatObjMgr::GetAllArmies();
        return *std::ranges::find(armies, "HC001", &Army::ICO_HeroId);
    };
    const auto ability = [&] { return harl()->abilities[AS_Awaken].Data().Name; };
    ASSERT_EQ(ability(), "HeartOfFrost");
    const std::size_t armies = CombatObjMgr::GetAllArmies().size();
    const DeployGridPosition cell = harl()->DeployCell();
    DeployMgr::Current()->SelectArmy(harl());
    ASSERT_TRUE(Press("btnOption"));
    Object::Find("screen_deploy")->GetAllBelow<UIHeroAwakeningIconSelectHelper>().at(1)->Tell(OnClick_);
    Run(0.5);
    EXPECT_EQ(ability(), "HeartOfEmber");
    EXPECT_EQ(harl()->DeployCell(), cell);
    EXPECT_EQ(DeployMgr::Current()->Selected(), harl());
    const auto& cards = Object::Find("screen_deploy")->Get<GameScreenDeployNew>()->playerArmy;
    const auto card = std::ranges::find(cards->Records(), "HC001", [](const auto& army) { return army.hero.id; });
    cards->Cell(static_cast<int>(card - cards->Records().begin()))->Tell(OnClick_);
    EXPECT_EQ(DeployMgr::Current()->Selected(), harl()) << "the card at the edge stands for the new army";
    EXPECT_EQ(CombatObjMgr::GetAllArmies().size(), armies);
    EXPECT_EQ(Harl().awakening->selected, "ICE") << "only for this fight";
    ASSERT_TRUE(TakeSteps({{"ExitDeploy", "BattlePveEditTeam"}, {"btnFight", "CombatDeploy"}})); // to exchange somebody
    ASSERT_TRUE(Wait("the player's turn", [] { return DeployMgr::Current(); }));
    EXPECT_EQ(ability(), "HeartOfEmber");
    ASSERT_TRUE(Press("buttonStart"));
    ASSERT_TRUE(Reach("CombatReport"));
}

} // namespace
} // namespace kelmor
