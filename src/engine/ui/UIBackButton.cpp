#include "engine/ui/UIBackButton.h"

#include "engine/Input.h"
#include "engine/ui/UIButton.h"

#include <algorithm>

namespace kelmor
{
namespace
{
std::vector<UIBackButton*> s_shown; // in the order in which they became visible
} // namespace

Object* (*UIBackButton::s_front)() = nullptr;
bool (*UIBackButton::s_mayGoBack)(UIBackButton& button) = nullptr;

UIBackButton* UIBackButton::Last()
{
    const Object* front = s_front ? s_front() : nullptr;
    const auto last = std::ranges::find_if(s_shown.rbegin(), s_shown.rend(), [front](const UIBackButton* button) {
        return !front || button->GetObject().IsBelow(*front);
    });
    return last == s_shown.rend() ? nullptr : *last;
}

void UIBackButton::Enabled() { s_shown.push_back(this); }
void UIBackButton::Disabled() { std::erase(s_shown, this); }

void UIBackButton::Update()
{
    if (!Input::WentDown(Key::Back) || Last() != this || (s_mayGoBack && !s_mayGoBack(*this))) return;
    const auto* button = GetObject().Get<UIButton>();
    if (!button || button->IsClickable()) Later(0, &Self::Tap);
}

void UIBackButton::Tap()
{
    onBack();
    Component::Tell(OnClick_);
}

} // namespace kelmor
