#include "collection/heroscreen/HeroSnapshot.h"
#include "collection/runes/RuneDialogs.h"
#include "collection/spells/SpellsProvider.h"
#include "core/Nodes.h"
#include "modes/arena/PvpMgr.h"
#include "modes/city/BuildingBehavior.h"
#include "modes/crusade/CrusaderMgr.h"
#include "modes/siege/SiegeMgr.h"
#include "player/Player.h"
#include "shop/PremiumShopMgr.h"
#include "social/mail/MailMgr.h"
#include "support/GameTest.h"
#include "tests/alliance/Ally.h"
#include "ui/Dialog.h"
#include "ui/GameUI.h"

namespace kelmor
{
using namespace proto;
namespace
{

class TappedTwiceTest : public GameTest
{
protected:
    TappedTwiceTest()
    {
        settings["UserName"] = "practice";
        settings["TeamPresetMaxCount"] = "10";
        server.With("practice", [](practice::Player& player) {
            SitDown(player);
            const SpellItemNetwork ready{.spellBookId = "Spell_Calm", .isComplete = true, .leftTime = 0, .level = 20};
            player.Change<MSG_SPELL_RSP>() = {.spellInventory = {ready, ready, ready}};
            player.Change<MSG_MAIL_LIST_RSP>().mails = {
                {.mailId = 1, .title = "Gold", .attachments = {{.thing = GameGoldCurrency, .count = 5}}}};
            auto& data = player.Change<MSG_PLAYER_DATA_RSP>();
            data.hasSetName = false;
            data.heroInfo.push_back({.heroInfo = NewHero("HC004", 1)});
            for (Rune& rune : data.runes)
                if (rune.id == 19) rune.soulBind = "HC002";
            for (PropertyItem& item : data.items)
                if (item.name == "Elixir_Small" || item.name == "Egg_Defender") item.number = 1;
            player.Give({{.thing = GameItem, .count = 1, .key = "Egg_MeleeFighter"}});
        });
    }
    void Open(ContextNodeType place, const std::string& screen)
    {
        ASSERT_TRUE(SwitchIn(place));
        ASSERT_TRUE(Reach(screen));
    }
    void Enter(BuildingType building, const std::string& screen)
    {
        BuildingBehavior::Instance().OpenBuildingScreen(building, "", true);
        ASSERT_TRUE(Reach(screen));
    }
    void GoHome()
    {
        for (int keys = 0; GameUI::IsAnyDialogOpened(); ++keys, Run(0.5)) {
            ASSERT_LT(keys, 10) << GameUI::GetCurDialogName() << " doesn't take the back key";
            PressKey(Key::Back);
        }
        ASSERT_TRUE(SwitchTo(ContextNodeType::Manor));
        ASSERT_TRUE(Reach("Manor"));
    }
    static Vec2 PlaceOf(const std::string& name)
    {
        for (const UIView::Shown& shown : UIView::All())
            if (const auto place = shown.widget->GetObject().Name() == name ? UITouch::PlaceOf(shown) : std::nullopt)
                return *place;
        ADD_FAILURE() << "no " << name;
        return {};
    }
};

TEST_F(TappedTwiceTest, OnlyGiftsCountTwice)
{
    struct Case
    {
        const char* button;
        const char* yes;  // answers the question; null: there is none
        const char* slow; // its answer takes two seconds; null: all are fast
        std::function<void()> come;
        std::function<int()> lost;
        int expected = 1;
        int taps = 3;
    };
    const auto asked = [this](MessageId id) { return [this, id] { return server.Count(id); }; };
    const auto held = [](const char* item) { return -Me().ItemCount(item); };
    const Case cases[] = {
        {"btnRemove", "buttonConfirm", "MSG_SPELL_REMOVE_REQ",
         [this] {
             Open(ContextNodeType::Spells, "Spells");
             ASSERT_TRUE(Press("UIInventorySpellInfo"));
         },
         [] { return -static_cast<int>(SpellsProvider::Stock().All().size()); }},
        {"btnAttach", nullptr, nullptr,
         [this] {
             HeroSnapshot::Instance().SwitchToHero("HC001");
             Open(ContextNodeType::HeroEgg, "HeroEgg");
         },
         [=] { return held("Egg_Defender") + held("Egg_MeleeFighter"); }},
        {"UINamedExpItem", nullptr, nullptr,
         [this] {
             Open(ContextNodeType::HeroTempleSelect, "Hero");
             HeroSnapshot::Instance().SwitchToHero("HC004");
         },
         [=] { return held("Elixir_Small") + held("Elixir_Medium") + held("Elixir_Large"); }, 1, 5},
        {"btnContribute", nullptr, "MSG_ALLIANCE_DONATE_REQ",
         [this] {
             Enter(BUILDING_ALLIANCE, "Alliance");
             ASSERT_TRUE(Press("Blessings"));
             ASSERT_TRUE(Press("Blessing_HARVEST"));
         },
         [] { return -Me().GetResource(ResGoldCurrency); }, 300},
        {"btnTarget", "UIBattlePlayerHeroItem", "MSG_ALLIANCE_GUARDIAN_DISPATCH_REQ",
         [this] {
             Enter(BUILDING_ALLIANCE, "Alliance");
             ASSERT_TRUE(Press("Guardians"));
         },
         asked(MSG_ALLIANCE_GUARDIAN_DISPATCH_REQ)},
        {"btnClaim", nullptr, "MSG_MAIL_OP_REQ",
         [this] {
             MailMgr::Instance().OpenMailbox();
             ASSERT_TRUE(Reach("Mail"));
         },
         asked(MSG_MAIL_OP_REQ), 2}, // then the next letter is read
        {"buttonConfirm", nullptr, "MSG_PLAYER_SET_NAME_REQ",
         [] {
             BuildingBehavior::Instance().OpenBuildingScreen(BUILDING_FORTRESS, "", true);
             ASSERT_TRUE(Wait("the question", [] { return CanPress("inputName"); }));
             ASSERT_TRUE(Type("inputName", "Twiceborn"));
         },
         asked(MSG_PLAYER_SET_NAME_REQ)},
        {"btnRefresh", nullptr, nullptr, [this] { Enter(BUILDING_FORTRESS, "BattlePvpSetup"); },
         asked(MSG_COMBAT_OPPONENT_LIST_REQ)},
        {"btnLevelAbilityRoll", "btnRoll", "MSG_TROOP_ABILITY_ROLL_REQ",
         [this] { Open(ContextNodeType::TroopOverride, "TroopOverride"); }, asked(MSG_TROOP_ABILITY_ROLL_REQ)},
        {"btnUnBuind", "buttonConfirm", "MSG_RUNE_SOUL_UNBIND_REQ", [] { Show(UIRuneUpgradeInfo{.rune = 19}); },
         asked(MSG_RUNE_SOUL_UNBIND_REQ), 1, 5},
        {"btnUnlock", "buttonConfirm", "MSG_UNLCOK_TEAM_PRESET_REQ",
         [this] {
             ASSERT_TRUE(SwitchIn(ContextNodeType::DefendDeploy));
             ASSERT_TRUE(Wait("the field", [] { return CanPress("buttonEditTeam"); }, 30));
             ASSERT_TRUE(Press("buttonEditTeam"));
             ASSERT_TRUE(Reach("BattleFortressEditTeam"));
             ASSERT_TRUE(Press("tabPreset"));
         },
         asked(MSG_UNLCOK_TEAM_PRESET_REQ)},
    };
    ASSERT_TRUE(EnterCity());
    for (const Case& hasty : cases) {
        SCOPED_TRACE(hasty.button);
        hasty.come();
        Run(1);
        const int before = hasty.lost();
        if (hasty.slow) server.Next({.on = hasty.slow, .delay = 2});
        const Vec2 place = PlaceOf(hasty.button);
        for (int tap = 0; tap < hasty.taps; ++tap) {
            Input::Press(0, place);
            Input::Release(0);
            Run(0.25);
            if (hasty.yes && Wait("a question", [&] { return CanPress(hasty.yes); }, 0.5)) PlayTest::Press(hasty.yes);
        }
        Run(4);
        EXPECT_EQ(hasty.lost() - before, hasty.expected);
        ASSERT_NO_FATAL_FAILURE(GoHome());
    }
}

// The line answers after 0.9 s. The player goes on tapping until the page has shown the new state for nearly half a second.
TEST_F(TappedTwiceTest, NothingIsPaidThatThePageHasntShown)
{
    struct Case
    {
        const char* what;
        std::function<void()> come;
        std::vector<const char*> taps;     // the way to the purchase
        std::function<std::string()> page; // changes with the answer
        int price;
    };
    const auto ids = [](const auto& rivals) {
        std::string all;
        for (const auto& rival : rivals) all += rival.playerID + " ";
        return all;
    };
    server.With("practice", [](practice::Player& player) {
        auto& data = player.Change<MSG_PLAYER_DATA_RSP>();
        data.crusader = Crusader{.startTime = 1, .clearTier = 1, .raidTimesLimit = 1};
        data.hasSetName = true;
    });
    ASSERT_TRUE(EnterCity());
    const Case cases[] = {
        {"shards for a scroll",
         [this] {
             HeroSnapshot::Instance().SwitchToHero("HC002");
             Open(ContextNodeType::HeroTempleSelect, "Hero");
             ASSERT_TRUE(Press("tabAwakening"));
         },
         {"shardAdd", "btnMax", "btnConfirm"},
         [] { return std::to_string(Me().GemCurrency()); },
         600},
        {"the day's free crusade",
         [this] { Open(ContextNodeType::Crusader, "Crusader"); },
         {"btnStart", "buttonConfirm"},
         [] { return std::to_string(CrusaderMgr::Instance().State()->startTime); },
         0},
        {"the first food",
         [this] {
             PremiumShopMgr::Instance().OpenShop("resources", "");
             ASSERT_TRUE(Reach("Emporium"));
         },
         {"item_res_feast", "btnBuy"},
         [] { return std::to_string(PremiumShopMgr::Instance().HasFreePackage()); },
         0},
        {"rivals in the arena",
         [this] { Enter(BUILDING_FORTRESS, "BattlePvpSetup"); },
         {"btnRefresh"},
         [=] { return ids(PvpMgr::Instance().GetMatchList()); },
         PvpMgr::Instance().RefreshCost()},
        {"cities to raid",
         [this] { Open(ContextNodeType::SiegeSetup, "SiegeSetup"); },
         {"btnRefresh"},
         [=] { return ids(SiegeMgr::Instance().GetMatchList()); },
         SiegeMgr::RefreshCost()},
    };
    const auto purse = [this] {
        int all = 0;
        server.With("practice", [&](practice::Player& player) {
            const auto& data = player.Get<MSG_PLAYER_DATA_RSP>();
            all = data.gemCurrency + data.resources[ResGoldCurrency];
        });
        return all;
    };
    for (const Case& hasty : cases) {
        SCOPED_TRACE(hasty.what);
        hasty.come();
        Run(1);
        const int before = purse();
        const std::string page = hasty.page();
        server.Next({.times = -1, .delay = 0.9});
        std::vector<Vec2> places;
        for (const char* button : hasty.taps) {
            ASSERT_TRUE(Wait(button, [button] { return CanPress(button); }));
            places.push_back(PlaceOf(button));
            Tap(places.back());
        }
        const double begun = Clock::Real();
        for (double changed = begun + 5; Clock::Real() < changed + 0.4;)
            for (const Vec2 place : places) {
                Input::Press(0, place);
                Input::Release(0);
                Run(0.2);
                if (hasty.page() != page) changed = std::min(changed, Clock::Real());
            }
        EXPECT_LT(Clock::Real(), begun + 4) << "the page never changed";
        server.Calm();
        Run(2);
        EXPECT_EQ(before - purse(), hasty.price);
        ASSERT_NO_FATAL_FAILURE(GoHome());
    }
}

// The city is asked for first; meanwhile, the page is still shown.
TEST_F(TappedTwiceTest, GoingBackLeavesOnlyOnePlace)
{
    ASSERT_TRUE(EnterCity());
    Open(ContextNodeType::PvpSetup, "BattlePvpSetup");
    struct Case
    {
        ContextNodeType place;
        const char* back;
        bool byKey;
    };
    using enum ContextNodeType;
    for (const Case& hasty : std::initializer_list<Case>{{DefendDeploy, "buttonBack", false},
                                                         {DefendDeploy, "buttonBack", true},
                                                         {CampaignNode, "btnBack", false},
                                                         {CampaignNode, "btnBack", true}}) {
        SCOPED_TRACE(EnumName(hasty.place) + (hasty.byKey ? ", by the key" : ", by taps"));
        ASSERT_TRUE(SwitchIn(hasty.place));
        ASSERT_TRUE(Wait("the place", [&] { return GameUI::CurrentScreen() != "BattlePvpSetup" && CanPress(hasty.back); }, 30));
        Run(1);
        server.Next({.on = "MSG_MANOR_ENTER_REQ", .delay = 1.5});
        const Vec2 place = PlaceOf(hasty.back);
        for (int press = 0; press < 3; ++press) {
            if (hasty.byKey) {
                PressKey(Key::Back);
            } else {
                Input::Press(0, place);
                Input::Release(0);
            }
            Run(0.4);
        }
        EXPECT_TRUE(Reach("BattlePvpSetup"));
        Run(1);
    }
}

} // namespace
} // namespace kelmor
