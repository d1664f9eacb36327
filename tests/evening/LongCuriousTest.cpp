#include "Evening.h"

#include "engine/Guard.h"
#include "engine/Numbers.h"
#include "engine/ui/UIBackButton.h"
#include "engine/ui/UITrigger.h"
#include "modes/city/BuildingCtrl.h"
#include "modes/city/UIBuildingHUD.h"
#include "player/Player.h"
#include "ui/GameUI.h"

#include <fmt/ranges.h>

#include <iostream>

namespace kelmor
{
using namespace proto;

namespace
{

// A player who owns something of everything and wants to know what each thing does: presses whatever takes a tap in the city,
// then in each screen and dialog that opens, and returns with the back key. Complains if
// - the log has errors or warnings, such as of a dialog that waits behind the one that has opened it,
// - a text holds a key or a placeholder, or can't be read,
// - the back key closes more than the last thing,
// - two quick taps cost something and one tap doesn't.
//     ./test LongCurious                     a minute, always with the same presses
//     KELMOR_SEED=7 ./test LongCurious       ten minutes with others
class LongCuriousTest : public EveningTest
{
protected:
    LongCuriousTest() : EveningTest(kSeed)
    {
        settings["UserName"] = "practice";
        settings["TutorialEnabled"] = "false";
        const char* seed = std::getenv("KELMOR_SEED");
        if (seed) m_left *= 10;
        std::cout << fmt::format("KELMOR_SEED={}\n", seed ? seed : std::to_string(kSeed));
    }

    // ---- where the player is

    struct Place
    {
        std::string screen, dialog;
        friend bool operator==(const Place&, const Place&) = default;
        std::string Name() const { return screen + (dialog.empty() ? "" : " " + dialog); }
    };
    static Place Here() { return {GameUI::CurrentScreen(), GameUI::GetCurDialogName()}; }

    // In real time, because a press may pause a replay.
    static void Run(double seconds)
    {
        static_cast<void>(Wait("some time to pass", [] { return false; }, seconds));
    }
    void Settle()
    {
        Run(0.4);
        EndPause();
        static_cast<void>(Wait("a quiet moment", [] { return GameUI::IsIdle() && Here().dialog != "CityNotice"; }, 15));
        Run(0.3);
    }

    // Everything that can be paid with.
    using Purse = std::map<std::string, int>;
    static Purse Held()
    {
        Purse purse{{"gems", Me().GemCurrency()}};
        for (const EnumEntry& resource : EnumEntries<ResourceType>())
            if (resource.value != ResNone && resource.value != ResEnd)
                purse[std::string(resource.name)] = Me().GetResource(ResourceType(resource.value));
        for (const auto& [name, item] : Me().Items()) purse[std::string(name)] = item.number;
        return purse;
    }
    static std::vector<std::string> SpentSince(const Purse& before)
    {
        std::vector<std::string> spent;
        const Purse now = Held();
        for (const auto& [thing, count] : before)
            if (const auto left = now.find(thing); left == now.end() || left->second < count) spent.push_back(thing);
        return spent;
    }

    // ---- what can be pressed

    struct Target
    {
        std::string name; // the cells of a list share one
        Vec2 place{0};
    };
    static bool TakesClick(const UIWidget& widget)
    {
        if (const auto* button = dynamic_cast<const UIButton*>(&widget)) return button->IsClickable();
        return widget.IsTouchable() && std::ranges::any_of(widget.GetObject().Components(), [](const Component* component) {
                   if (const auto* trigger = dynamic_cast<const UITrigger*>(component)) return trigger->onClick.HasHandlers();
                   return std::ranges::any_of(component->GetType().handlers,
                                              [](const HandlerInfo& handler) { return handler.message == OnClick_.Number(); });
               });
    }
    static std::vector<Target> Targets()
    {
        std::vector<Target> targets;
        for (const UIView::Shown& shown : UIView::All()) {
            const Object& object = shown.widget->GetObject();
            const bool closes = object.Get<UIBackButton>() || object.Name() == "dim"; // a tap beside a dialog
            if (closes || !TakesClick(*shown.widget)) continue;
            const std::string name = (object.Parent() ? object.Parent()->Name() + "/" : "") + object.Name();
            const auto place = UITouch::PlaceOf(shown);
            if (place && !LeadsAway(name)) targets.push_back({name, *place});
        }
        return targets;
    }
    // Out of the game or into a fight.
    static bool LeadsAway(const std::string& name)
    {
        static constexpr std::array kEnds{"btnLogout", "btnFight", "buttonStart", "btnBattle", "btnTransAccount"};
        return std::ranges::any_of(kEnds, [&](const char* end) { return name.ends_with(end); });
    }
    // Visible buttons that close something. "‹" isn't counted, because it also turns pages.
    static std::size_t WaysBack()
    {
        return static_cast<std::size_t>(std::ranges::count_if(UIView::All(), [](const UIView::Shown& shown) {
            const auto* button = dynamic_cast<const UIButton*>(shown.widget);
            return button && button->GetText() == "×" && UITouch::PlaceOf(shown);
        }));
    }

    // ---- pressing

    static void TapAt(Vec2 place)
    {
        Input::Press(0, place);
        Run(0.05);
        Input::Release(0);
        Frame();
    }

    void Explore()
    {
        const Place here = Here();
        std::map<std::string, int>& pressed = m_pressed[here.Name()];
        for (int presses = 0; presses < kAtOnce && m_left > 0; ++presses) {
            std::vector<Target> targets = Targets();
            std::erase_if(targets, [&](const Target& target) { return pressed[target.name] >= kOfAKind; });
            if (targets.empty()) return;
            const Target target = targets[static_cast<std::size_t>(Whole(0, static_cast<int>(targets.size()) - 1))];
            ++pressed[target.name];
            if (!Try(here, target)) return;
        }
    }

    // False: there was no way back.
    bool Try(const Place& here, const Target& target)
    {
        --m_left;
        m_way.push_back(here.Name() + ": " + target.name);
        const Guard over = [this] { m_way.pop_back(); };
        const Purse before = Held();
        const std::size_t ways = WaysBack();
        LookAt(target.place);
        TapAt(target.place);
        Settle();
        Look();
        const bool isFree = SpentSince(before).empty();
        const bool isPanel = Here() == here && WaysBack() > ways;
        if (Here() != here && m_way.size() < kDeepest) Explore();
        if (isPanel) GoBack(here);
        if (!Return(here)) return false;
        if (!isFree) return true;
        const Purse again = Held();
        LookAt(target.place);
        TapAt(target.place);
        Run(0.1 * Whole(1, 3));
        TapAt(target.place);
        Settle();
        for (const std::string& thing : SpentSince(again)) Report("two quick taps cost " + thing);
        return Return(here);
    }

    // One step. `before`: the place from which the present one was opened.
    void GoBack(const Place& before)
    {
        const Place here = Here();
        PressKey(Key::Back);
        Settle();
        const Place now = Here();
        const bool isPanel = here == before;
        const bool wentBack = now.screen == "Manor" || std::ranges::any_of(m_way, [&](const std::string& step) {
                                  return step.starts_with(now.screen); // otherwise the game has led on meanwhile
                              });
        if (now.screen != here.screen && wentBack && (isPanel || !here.dialog.empty()))
            Report(fmt::format("the back key closes more than {}", isPanel ? "a panel" : here.dialog));
    }

    bool Return(const Place& here)
    {
        for (int steps = 0; Here() != here; ++steps) {
            if (steps == 4 || Here() == Place{"Manor", ""}) return false;
            GoBack(here);
        }
        return true;
    }

    void Report(const std::string& what) { Complain(fmt::format("{} ({})", what, fmt::join(m_way, " > "))); }

    // Begins with a building or with the buttons around the city.
    void LookSomewhere()
    {
        GoHome();
        std::vector<std::string> doors;
        for (BuildingCtrl* building : Object::FindAll<BuildingCtrl>())
            if (UIBuildingHUD* plate = building->ShownHUD()) doors.push_back(plate->labelName->GetText());
        const int door = Whole(0, 2 * static_cast<int>(doors.size()));
        if (door < static_cast<int>(doors.size())) {
            TouchBuilding(doors[static_cast<std::size_t>(door)]);
            Settle();
        }
        Explore();
    }

    static constexpr unsigned kSeed = 1;
    static constexpr int kOfAKind = 2, kAtOnce = 8, kMostInVain = 50;
    static constexpr std::size_t kDeepest = 5;
    int m_left = 250;                                            // presses
    std::map<std::string, std::map<std::string, int>> m_pressed; // by place
    std::vector<std::string> m_way;
};

TEST_F(LongCuriousTest, WhateverIsPressedLeadsBackAndCostsNothingUnasked)
{
    try {
        Start(kBegun);
        Come("Manor");
        for (int inVain = 0; m_left > 0 && inVain < kMostInVain;) { // there may be nothing new left to press
            const int before = m_left;
            LookSomewhere();
            inVain = m_left < before ? 0 : inVain + 1;
        }
    } catch (const Stuck&) { // already reported
    }
    for (const auto& [place, pressed] : m_pressed) std::cout << fmt::format("{}: {} kinds\n", place, pressed.size());
    const auto isExpected = [](const std::string& complaint) {
        // The menu opens over names. On a busy machine, the server may answer too late.
        static constexpr std::array kExpected{"Tutorial is Disabled", "/menu/", "timeout", "Timeout"};
        return std::ranges::any_of(kExpected, [&](const char* part) { return complaint.find(part) != complaint.npos; });
    };
    for (const std::string& complaint : Complaints())
        if (!isExpected(complaint)) ADD_FAILURE() << complaint;
}

} // namespace
} // namespace kelmor
