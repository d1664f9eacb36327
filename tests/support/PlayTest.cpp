#include "support/PlayTest.h"

#include "engine/ui/UIPictures.h"
#include "engine/ui/UIView.h"

#include <algorithm>
#include <cmath>

namespace kelmor
{
namespace
{

bool IsCalled(const UIWidget& widget, const std::string& name)
{
    if (widget.GetObject().Name() == name) return true;
    const auto* button = dynamic_cast<const UIButton*>(&widget);
    return button && (button->Name() == name || button->GetText() == name);
}

// Finds the pixel where a widget can be touched. Of several widgets, takes the first in reading order. The failure says what is
// in the way.
testing::AssertionResult Find(const std::string& name, Vec2& pixel)
{
    std::string obstacle;
    std::vector<Vec2> found;
    const auto& all = UIView::All();
    for (auto shown = all.rbegin(); shown != all.rend(); ++shown) {
        if (!shown->widget->IsTouchable() || !IsCalled(*shown->widget, name)) continue;
        if (const auto place = UITouch::PlaceOf(*shown)) {
            found.push_back(*place);
            continue;
        }
        const Box seen = UIView::VisibleBox(*shown->widget);
        const UIWidget* top = seen.IsEmpty() ? nullptr : UITouch::Topmost(shown->root->ToScreen(seen.Center()));
        obstacle = top ? "covered by '" + top->GetObject().Name() + "'" : "it lies outside of what is seen";
    }
    if (!found.empty()) {
        pixel = *std::ranges::min_element(found, {}, [](Vec2 place) { return std::pair(-std::round(place.y), place.x); });
        return testing::AssertionSuccess();
    }
    if (!obstacle.empty()) return testing::AssertionFailure() << name << ": " << obstacle;
    auto failure = testing::AssertionFailure() << "no '" << name << "' to touch, but";
    for (const UIView::Shown& shown : all)
        if (shown.widget->IsTouchable()) failure << " " << shown.widget->GetObject().Name();
    return failure;
}
} // namespace

PlayTest::PlayTest() { Input::Clear(); } // another test may have held a key

testing::AssertionResult PlayTest::Press(const std::string& name)
{
    Vec2 pixel;
    auto found = Find(name, pixel);
    for (const double end = Clock::Real() + 3; (!found || !UITouch::TakesTap(pixel)) && Clock::Real() < end;
         found = Find(name, pixel))
        Frame();
    if (found) Tap(pixel);
    return found;
}

bool PlayTest::CanPress(const std::string& name)
{
    Vec2 pixel;
    return bool(Find(name, pixel));
}

testing::AssertionResult PlayTest::Type(const std::string& field, const std::string& text)
{
    auto found = Press(field);
    if (!found) return found;
    auto* input = UITouch::Selected() ? UITouch::Selected()->Get<UIInput>() : nullptr;
    if (!input) return testing::AssertionFailure() << field << " takes no text";
    Input::Press(Key::End);
    for (std::size_t i = 0; i < input->Value().size(); ++i) Input::Press(Key::Backspace);
    Input::Type(text);
    Frame();
    return found;
}

testing::AssertionResult PlayTest::Drag(const std::string& name, Vec2 by)
{
    Vec2 pixel;
    auto found = Find(name, pixel);
    if (found) Swipe(pixel, pixel + by / UIView::All().front().root->UnitsPerPixel());
    return found;
}

void PlayTest::LookAt(Vec2 pixel)
{
    static_cast<void>(Wait("something to tap", [pixel] { return UITouch::TakesTap(pixel); }, 1));
}

void PlayTest::Tap(Vec2 pixel)
{
    LookAt(pixel);
    Input::Press(0, pixel);
    Frame();
    Input::Release(0);
    Frame();
}

void PlayTest::Swipe(Vec2 from, Vec2 to, int frames)
{
    Input::Press(0, from);
    for (int i = 1; i <= frames; ++i) {
        Input::Move(0, from + (to - from) * (static_cast<float>(i) / static_cast<float>(frames)));
        Frame();
    }
    Input::Release(0);
    Frame();
}

void PlayTest::PressKey(Key key)
{
    Input::Press(key);
    Frame();
    Input::Release(key);
}

} // namespace kelmor
