#include "engine/ui/UIBackButton.h"

#include "engine/Input.h"
#include "engine/ui/UIButton.h"

#include <algorithm>

namespace kelmor
{
namespace
{
std::vector<UIBackButton*> s_shown; // in the order in which they were
} // namespace

bool (*UIBackButton::s_mayGoBack)(UIBackButton& button) = nullptr;

UIBackButton* UIBackButton::Last() { return s_shown.empty() ? nullptr : s_shown.back(); }

void UIBackButton::Enabled() { s_shown.push_back(this); }
void UIBackButton::Disabled() { std::erase(s_shown, this); }

void UIBackButton::Update()
{
    if (Last() != this || !Input::WentDown(Key::Back) || (s_mayGoBack && !s_mayGoBack(*this))) return;
    const auto* button = GetObject().Get<UIButton>();
    if (!button || button->IsClickable()) Later(0, &Self::Tap);
}

void UIBackButton::Tap() { Component::Tell(OnClick_); }

} // namespace kelmor
