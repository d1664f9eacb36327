#include "support/PlayerTest.h"

namespace kelmor
{
namespace
{

TEST_F(PlayerTest, OptionsAreReadForgivinglyAndSentInTheOrderOfTheirFirstChange)
{
    UserMgr::LoadUserSettings({.settings = {{.key = "BuildingName", .value = " false "},
                                            {.key = "SoundsEffect", .value = "yes"},
                                            {.key = "MusicVolume", .value = "0,5"},
                                            {.key = "TimeZone", .value = "60"},
                                            {.key = "TimeZone", .value = "3600"}}});
    EXPECT_FALSE(UserMgr::BuildingName);
    EXPECT_TRUE(UserMgr::SoundsEffect);
    EXPECT_EQ(UserMgr::MusicVolume, 1.0f);
    EXPECT_EQ(UserMgr::TimeZone(), 3600);
    UserMgr::SoundEffectVolume = 0.1f;
    EXPECT_EQ(UserMgr::Get("SoundEffectVolume"), "0.1");
    EXPECT_EQ(UserMgr::ListenerVolume(), 0.1f);
    UserMgr::SoundsEffect = false;
    EXPECT_EQ(UserMgr::ListenerVolume(), 0);
    EXPECT_EQ(UserMgr::Get("SoundsEffect"), "False");
}

TEST_F(PlayerTest, WhoShowsAnOptionHearsOfIt)
{
    int told = 0;
    UserMgr::BuildingName.OnChanged.Add([&told] { ++told; });
    UserMgr::BuildingName = false;
    UserMgr::LoadUserSettings({});
    UserMgr::BuildingName.OnChanged.Clear();
    EXPECT_EQ(told, 2);
    EXPECT_TRUE(UserMgr::BuildingName);
}

// Shows and hides, as the HUD does.
class BoostBar : public Component
{
    PLAIN_COMPONENT(BoostBar)
public:
    void Enabled() override { On(PlayerBuffsSnapshot::Instance().OnBuffInfoUpdate, &Self::Changed); }
    void Changed() { ++changes; }
    int changes = 0;
};

TEST_F(PlayerTest, BoostsThatRunAreListedAndToldOnce)
{
    Object& object = Object::Make("HUD");
    const Ref<BoostBar> bar = object.Add<BoostBar>();
    for (const bool active : {false, true, false, true}) object.SetActive(active);
    const std::int64_t now = KUtility::NowMilliSec();
    Hear<MSG_PLAYER_BUFFS_NTY>({.buffs = PlayerBuffs{.bonus = {{.id = "GoldBoost", .endTime = now + 90'500},
                                                               {.id = "ManaBoost", .endTime = now - 1},
                                                               {.id = "Unknown", .endTime = now + 90'000},
                                                               {.id = "FoodBoost", .endTime = now + 1'500}}}});
    EXPECT_EQ(bar->changes, 1);
    const auto buffs = PlayerBuffsSnapshot::Instance().GetBuffs();
    ASSERT_EQ(buffs.size(), 2u);
    EXPECT_EQ(buffs[0].Id, "BUFF_GoldBoost");
    EXPECT_EQ(buffs[0].leftTime, 90);
    EXPECT_EQ(buffs[1].leftTime, 1);
    EXPECT_EQ(buffs[1].locDesc, "BUFF/FOOD");
    Load({.buffs = PlayerBuffs{.bonus = {{.id = "GoldBoost", .endTime = now + 90'500}}}});
    EXPECT_EQ(bar->changes, 2) << "all of the player's data came anew";
}

TEST_F(PlayerTest, LocksOpenWhenEveryConditionHolds)
{
    Configure({{"Shop", "true"},
               {"Closed", "false"},
               {"ShopNode", "C1_E1_Normal"},
               {"Nowhere", ""},
               {"Level", "5"},
               {"Old", "1.0"},
               {"New", "9.0"}});
    Device::Facts().appVersion = "1.2.0";
    Me().SetLevel(5);
    Load({.level = 5, .campaignHistory = {{.name = "C1_E1_Normal", .score = 60}}});
    Lessons::SetDone("FirstFight");
    const struct
    {
        Lock lock;
        const char* reason; // empty: open
    } cases[] = {{{}, ""},
                 {{.on = "Shop",
                   .version = "Old",
                   .node = "C1_E1_Normal",
                   .nodeSetting = "ShopNode",
                   .lesson = "FirstFight",
                   .level = 5},
                  ""},
                 {{.on = "Missing"}, "LOCK/CLOSED"},
                 {{.unlessOff = "Missing"}, ""},
                 {{.unlessOff = "Closed"}, "LOCK/CLOSED"},
                 {{.nodeSetting = "Nowhere"}, "LOCK/CAMPAIGN"}, // an empty node locks
                 {{.version = "Nowhere"}, ""},                  // an empty version doesn't
                 {{.version = "New"}, "UPDATE_REQUIRED_CONTENT"},
                 {{.lesson = "Runes"}, "LOCK/LESSON"},
                 {{.levelSetting = "Level"}, ""},
                 {{.level = 6}, "LOCK/LEVEL"},
                 {{.level = 6, .text = "TOWER/LOCKED"}, "TOWER/LOCKED"},
                 {{.alliance = true}, "ERROR/ALLIANCE_NOT_MEMBER"},
                 {{.nodeIfSet = "Nowhere"}, ""},
                 {{.nodeIfSet = "Old"}, "LOCK/CAMPAIGN"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        EXPECT_EQ(c.lock.Reason().Key(), c.reason);
        EXPECT_EQ(c.lock.IsOpen(), *c.reason == '\0');
    }
    cases[10].lock.Explain();
    EXPECT_THAT(voice.toasts, ElementsAre("LOCK/LEVEL"));
    EXPECT_EQ(CheckRequirement(InAlliance), ALLIANCE_NOT_MEMBER);
    EXPECT_EQ(CheckRequirement(InMiniEvent), MINI_EVENT_NO_START);
    EXPECT_EQ(CheckRequirement(RuneUnlock), RUNE_SYSTEM_LOCKED);
    EXPECT_EQ(CheckRequirement(Activeness), NONE);
}

TEST_F(PlayerTest, WhatIsTooDearOffersToGetMore)
{
    Load({.gemCurrency = 30, .resources = {0, 500}, .items = {{.name = "Scroll", .number = 2}}});
    Me().SetLevel(4);
    EXPECT_EQ(Price{.thing = GameFoodCurrency}.Limit(), 100);
    EXPECT_EQ(Price{.thing = GameGoldCurrency}.Limit(), 0);
    const Costs costs = Costs::Parse("10;20;50");
    EXPECT_EQ(costs.At(0).amount, 10);
    EXPECT_EQ(costs.At(7).amount, 50);
    EXPECT_TRUE(Afford(costs.At(1)));
    EXPECT_TRUE(Afford({.thing = GameGoldCurrency, .amount = 500}));
    EXPECT_TRUE(Afford({.thing = GameItem, .amount = 2, .item = "Scroll"}));

    const Outcome<bool> asked = AskToPay(costs.At(1), "STORE/TITLE", "STORE/TEXT");
    EXPECT_FALSE(asked.IsDone());
    EXPECT_THAT(voice.Find("STORE/TEXT")->Arguments(), ElementsAre("20"));
    voice.Press("STORE/TEXT");
    EXPECT_TRUE(asked.IsDone() && asked.Get());

    static int wanted;
    wanted = 0;
    OnMoreWanted().Add([](const Price& price, const std::string&) { wanted = price.amount; });
    const Outcome<bool> tooDear = AskToPay(costs.At(2), "STORE/TITLE", "STORE/TEXT");
    EXPECT_TRUE(tooDear.IsDone() && !tooDear.Get());
    EXPECT_TRUE(voice.Press("RECHANGE_DESC"));
    Frame();
    EXPECT_EQ(wanted, 50);
    OnMoreWanted().Clear();
}

} // namespace
} // namespace kelmor
