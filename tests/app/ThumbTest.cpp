#include "collection/units/UIExpItemListView.h"
#include "core/Nodes.h"
#include "engine/Device.h"
#include "engine/Find.h"
#include "engine/Guard.h"
#include "engine/Numbers.h"
#include "engine/ui/UIBackButton.h"
#include "support/GameTest.h"
#include "ui/Dialog.h"
#include "ui/GameUI.h"

#include <cmath>
#include <numbers>
#include <random>

namespace kelmor
{
namespace
{

// Touches small buttons, text fields and things as a thumb does: too low, scattered, and rolling by up to 2 mm.
class ThumbTest : public GameTest
{
protected:
    ThumbTest() { settings["UserName"] = "practice"; }
    struct Touches
    {
        int all = 0, right = 0, wrong = 0; // wrong: something else was tapped
    };
    static std::string KindOf(const UIWidget& widget)
    {
        const Object& object = widget.GetObject();
        if (object.Get<UIInput>()) return "text fields";
        if (object.Get<UIExpItem>()) return "elixirs";
        auto* list = object.GetAbove<UIScrollView>();
        if (object.Get<UIThingCell>()) return list && !list->Fits() ? "" : "things"; // a thumb that rolls scrolls the list
        const auto* button = object.Get<UIButton>();
        if (!button || !button->IsClickable()) return "";
        const auto* tab = object.Get<UIToggle>();
        const std::string& text = button->GetText();
        if (tab && tab->Group()) return "tabs";
        if (text == "›" || (text == "‹" && !object.Get<UIBackButton>())) return "arrows";
        return Contains(std::array{"×", "‹", "+", "Continue"}, text) ? text : "";
    }
    void TouchPage()
    {
        UITouch::OnTapped().Add(&Hear);
        const Guard ended = [] { UITouch::OnTapped().Remove(&Hear); };
        for (const UIView::Shown& shown : std::vector(UIView::All())) {
            const std::string kind = KindOf(*shown.widget);
            if (kind.empty() || !UITouch::PlaceOf(shown)) continue;
            const Vec2 middle = shown.root->ToScreen(UIView::VisibleBox(*shown.widget).Center());
            for (int i = 0; i < 40; ++i) Touch(shown.widget->GetObject(), middle, m_touches[kind]);
        }
    }
    static void ShowSample(const auto& all, std::string_view name)
    {
        const auto entry = std::ranges::find(all, name, [](const auto& each) { return each->name; });
        ASSERT_NE(entry, all.end());
        (*entry)->sample();
    }
    std::map<std::string, Touches> m_touches;

private:
    // An inactive object ignores the tap, so that the page remains open.
    static void Hear(const Object& tapped)
    {
        s_tapped = const_cast<Object&>(tapped);
        s_tapped->SetActive(false);
    }
    void Touch(const Object& aim, Vec2 middle, Touches& touches)
    {
        const float mm = static_cast<float>(Device::Facts().screenHeight) / 65;
        const Vec2 place = middle + Vec2(m_scatter(m_random), m_scatter(m_random) - 1.7f) * mm;
        const float angle = m_share(m_random) * 2 * std::numbers::pi_v<float>, way = m_share(m_random) * 2 * mm;
        s_tapped = nullptr;
        UITouch::Reset(); // no touch depends on the one before
        UITouch::Down(0, place);
        UITouch::Move(0, place + Vec2(std::cos(angle), std::sin(angle)) * way);
        UITouch::Up(0);
        ++touches.all;
        touches.right += s_tapped == &aim;
        touches.wrong += s_tapped && s_tapped != &aim;
        if (!s_tapped) return;
        s_tapped->SetActive(true);
        const auto* button = s_tapped->Get<UIButton>();
        if (button && button->Role() == ButtonRole::Main) // it may cost something
            EXPECT_EQ(s_tapped, &aim) << aim.Who() << ": " << s_tapped->Who();
    }
    inline static Ref<Object> s_tapped;
    std::mt19937 m_random{1};
    std::normal_distribution<float> m_scatter{0, 1.2f};
    std::uniform_real_distribution<float> m_share{0, 1};
};

TEST_F(ThumbTest, HitsWhatItIsMeantFor)
{
    ASSERT_TRUE(EnterCity());
    using enum ContextNodeType;
    for (const ContextNodeType place :
         {HeroTempleSelect, ItemManage, Emporium, Quest, PvpSetup, Crusader, PvpRanking, TroopOverride}) {
        SCOPED_TRACE(EnumName(place));
        ASSERT_TRUE(SwitchIn(place));
        ASSERT_TRUE(Wait("the page", [] { return GameUI::CurrentScreen() != "Manor" && GameUI::IsIdle(); }, 30));
        Run(1);
        TouchPage();
        if (place == HeroTempleSelect) {
            ASSERT_TRUE(Press("tabSkill"));
            Run(1);
            TouchPage();
        }
        ASSERT_TRUE(SwitchTo(Manor));
        ASSERT_TRUE(Reach("Manor"));
    }
    for (const char* name : {"TenHeroEditTeam", "CombatReport"}) {
        SCOPED_TRACE(name);
        ShowSample(Screens::All(), name);
        ASSERT_TRUE(Reach(name));
        Run(4);
        TouchPage();
        ASSERT_TRUE(SwitchTo(Manor));
        ASSERT_TRUE(Reach("Manor"));
    }
    for (const char* name : {"InventoryInfo", "HeroPreview", "Options", "RewardReceived", "MailEdit", "StoreConfirmation",
                             "StorePackage", "PlayerPeek"}) {
        SCOPED_TRACE(name);
        ShowSample(Dialogs::All(), name);
        ASSERT_TRUE(Wait("the window", [&] { return GameUI::IsDialogOpened(name) && GameUI::IsIdle(); }));
        Run(1);
        TouchPage();
        GameUI::CloseDialog(name);
        Run(0.5);
    }
    for (const auto& [kind, touches] : m_touches) {
        EXPECT_GE(touches.right * 10, touches.all * 9) << kind << ": " << touches.right << " of " << touches.all;
        const int most = kind == "elixirs" ? 10 : 5; // percent; rows of elixirs lie close together
        EXPECT_LE(touches.wrong * 100, touches.all * most) << kind << ": " << touches.wrong << " of " << touches.all;
    }
}

} // namespace
} // namespace kelmor
