#include "collection/troops/GameDialogReRoll.h"
#include "core/Nodes.h"
#include "modes/city/BuildingBehavior.h"
#include "player/Player.h"
#include "support/GameTest.h"
#include "tests/alliance/Ally.h"
#include "ui/GameUI.h"

namespace kelmor
{
using namespace proto;
namespace
{

class HastyTapsTest : public GameTest
{
protected:
    HastyTapsTest()
    {
        settings["UserName"] = "practice";
        server.With("practice", [](practice::Player& player) {
            SitDown(player);
            auto& data = player.Change<MSG_PLAYER_DATA_RSP>();
            data.campaignHistory.push_back({.name = "C1_E7_Hell", .score = 90}); // opens the first raid
            data.heroInfo.push_back({.heroInfo = NewHero("HC004", 1)});          // needs the equipment in the store
            Crusader& run = data.crusader.Make();
            run = {.startTime = 1, .level = 4, .tier = 1, .clearTier = 1, .raidTimesLimit = 1};
            for (int round = 1; round <= 6; ++round) run.allLevels.push_back({.level = round, .name = "Torvald"});
        });
    }
    void Open(ContextNodeType place, const std::string& screen, NodeParameters parameters = {})
    {
        ASSERT_TRUE(SwitchIn(place, std::move(parameters)));
        ASSERT_TRUE(Reach(screen));
    }
    static Vec2 PlaceOf(const std::string& name)
    {
        for (const UIView::Shown& shown : UIView::All()) {
            const auto* button = dynamic_cast<const UIButton*>(shown.widget);
            if (shown.widget->GetObject().Name() != name && (!button || button->Name() != name)) continue;
            if (const auto place = UITouch::PlaceOf(shown)) return *place;
        }
        ADD_FAILURE() << "no " << name;
        return {};
    }
    // Taps the place again and again, but nothing that has been there for longer than 0.4 s.
    static void TapHastily(Vec2 place)
    {
        const UIWidget* top = nullptr;
        for (double since = 0, end = Clock::Real() + 2; Clock::Real() < end; Run(0.1)) {
            const UIWidget* now = UITouch::Topmost(place);
            if (std::exchange(top, now) != now) since = Clock::Real();
            if (Clock::Real() - since > 0.4) continue;
            Input::Press(0, place);
            Input::Release(0);
        }
    }
};

// In each case, the first tap brings something that costs or ends something to the same place.
TEST_F(HastyTapsTest, ASecondTapLosesNothing)
{
    struct Case
    {
        const char* button;
        Vec2 beside; // of its centre, in pixels
        std::function<void()> come;
        std::function<int()> lost;
    };
    const Case cases[] = {
        {"ware 9",
         {0, -120},
         [this] { Open(ContextNodeType::Store, "Store", {key::Store = std::string("ItemStore")}); },
         [this] { return server.Count(MSG_STORE_BUY_REQ); }},
        {"TroopAbilityRoll",
         {-60, 15},
         [] { OpenAbilityRollDialog("1"); },
         [this] { return server.Count(MSG_TROOP_ABILITY_ROLL_CHOOSE_REQ); }},
        {"buttonSiege", {0, 0}, [] {}, [] { return -Me().GetResource(ResGoldCurrency); }},
        {"RaidChapter_1",
         {200, -45},
         [this] {
             BuildingBehavior::Instance().OpenBuildingScreen(BUILDING_ALLIANCE, "", true);
             ASSERT_TRUE(Reach("Alliance"));
             ASSERT_TRUE(Press("Hunts"));
         },
         [] { return -Me().GetResource(ResAbilityCurrency); }},
        {"btnOkay", // of the sweep
         {0, 0},
         [this] {
             Open(ContextNodeType::Crusader, "Crusader");
             for (const char* button : {"TocReset", "TocTier_1", "TocRaid"}) ASSERT_TRUE(Press(button));
             ASSERT_TRUE(Wait("the chests", [] { return CanPress("btnOkay"); }));
         },
         [this] { return server.Count(MSG_CRUSADER_SELECT_TIER_REQ); }},
    };
    ASSERT_TRUE(EnterCity());
    for (const Case& hasty : cases) {
        SCOPED_TRACE(hasty.button);
        for (int keys = 0; GameUI::IsAnyDialogOpened(); ++keys, Run(0.5)) {
            ASSERT_LT(keys, 10) << GameUI::GetCurDialogName() << " doesn't take the back key";
            PressKey(Key::Back);
        }
        ASSERT_TRUE(SwitchTo(ContextNodeType::Manor));
        ASSERT_TRUE(Reach("Manor"));
        hasty.come();
        Run(0.5);
        const int before = hasty.lost();
        const Vec2 place = PlaceOf(hasty.button) + hasty.beside;
        Tap(place);
        TapHastily(place);
        EXPECT_TRUE(dynamic_cast<const UIButton*>(UITouch::Topmost(place))) << "there is nothing to lose at this place";
        EXPECT_EQ(hasty.lost(), before);
    }
}

} // namespace
} // namespace kelmor
