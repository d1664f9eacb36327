#include "app/OnlyTap.h"

#include "engine/Engine.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIView.h"

namespace kelmor
{
namespace
{
bool CanBePressed(const UIView::Shown& shown)
{
    const auto* button = dynamic_cast<const UIButton*>(shown.widget);
    return button && button->IsClickable() && !dynamic_cast<const UIToggle*>(button) && UITouch::PlaceOf(shown);
}
} // namespace

void TapOnlyButton(OfSeveral ofSeveral)
{
    if (Clock::Frames() % 30 != 0) return;
    std::vector<UIButton*> main, loud, quiet;
    for (const UIView::Shown& shown : UIView::All()) {
        if (!CanBePressed(shown)) continue;
        auto* button = static_cast<UIButton*>(shown.widget);
        (button->Role() == ButtonRole::Quiet ? quiet : loud).push_back(button);
        if (button->Role() == ButtonRole::Main) main.push_back(button);
    }
    // Prefers buttons that lead forward.
    const auto& onward = main.empty() ? loud : main;
    const auto& choice = ofSeveral == OfSeveral::Main ? onward : loud.empty() ? quiet : loud;
    if (choice.size() == 1) choice.front()->GetObject().Tell(OnClick_);
}

} // namespace kelmor
