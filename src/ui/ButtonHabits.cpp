#include "ui/ButtonHabits.h"

#include "config/Configurations.h"
#include "engine/Engine.h"
#include "platform/Sound.h"

namespace kelmor
{
namespace
{
const Setting<bool> kNoCooldown{"ButtonCooldownDisabled", false};
}

// ---- cooldown

void UIButtonCooldown::Describe(Type<Self>& type) { type.Fields<&Self::cooldown>(); }

void UIButtonCooldown::Created()
{
    if (auto* button = GetObject().Get<UIButton>()) button->OnPressed(*this, &Self::OnTargetButtonClicked);
}

void UIButtonCooldown::OnTargetButtonClicked()
{
    auto* button = GetObject().Get<UIButton>();
    if (kNoCooldown || !button || !IsActive() || !button->IsClickable()) return;
    button->SetClickable(false);
    Later(cooldown > 0 ? cooldown : COOLDOWN_DEFAULT, &Self::OnCooldownTimeout);
}

void UIButtonCooldown::OnCooldownTimeout()
{
    if (auto* button = GetObject().Get<UIButton>()) button->SetClickable(true);
}

void UIButtonCooldown::Disabled()
{
    if (!IsPending(&Self::OnCooldownTimeout)) return;
    Cancel(&Self::OnCooldownTimeout);
    OnCooldownTimeout();
}

// ---- presser

void UIButtonPresser::Describe(Type<Self>& type)
{
    type.Fields<&Self::timeToTrigger, &Self::triggerInterval, &Self::triggerNumber>();
    type.On(OnPress_, &Self::Press);
    type.On(OnDragOut_, &Self::SlipOff);
}

void UIButtonPresser::Press(const bool& down)
{
    Cancel(&Self::TriggerBtnClick);
    if (down) Repeat(timeToTrigger, triggerInterval, &Self::TriggerBtnClick);
    if (UIFinger* finger = UITouch::Current(); finger && !down && m_hasRepeated) finger->clicks = false;
    m_hasRepeated = false;
}

void UIButtonPresser::Stop()
{
    if (!IsPending(&Self::TriggerBtnClick)) return;
    m_hasRepeated = true; // the release is no press, either
    Cancel(&Self::TriggerBtnClick);
}

void UIButtonPresser::TriggerBtnClick()
{
    m_hasRepeated = true;
    const auto* button = GetObject().Get<UIButton>();
    if (!button || !button->IsClickable()) return;
    const auto mayPress = UIButton::s_gate.mayPress;
    if (mayPress && !button->Name().empty() && !mayPress(button->Name())) return Stop();
    for (int i = 0; i < triggerNumber; ++i)
        for (const Callback<>& click : UIButton::Clicks(button->ClickList())) click();
}

// ---- controllers

void UIButtonTirggerDetection::Describe(Type<Self>& type) { type.On(ControllerButtonDetection_, &Self::Press); }

void UIButtonTirggerDetection::Press()
{
    const auto* widget = GetObject().Get<UIWidget>();
    if (widget && widget->IsActive() && widget->IsTouchable()) GetObject().Tell(OnClick_);
}

// ---- sounds

void GameUIPlaySound::Describe(Type<Self>& type)
{
    type.Fields<&Self::element>();
    type.On(OnPress_, &Self::Press);
    type.On(OnClick_, &Self::Click);
}

void GameUIPlaySound::Press(const bool& down)
{
    const auto* button = GetObject().Get<UIButton>();
    if (IsActive() && (!button || button->IsClickable())) Play(down ? "press" : "release");
}

void GameUIPlaySound::Play(const char* event) const
{
    if (!Engine::IsQuitting()) PlayUISound((element.empty() ? "default" : element) + "_" + event);
}

} // namespace kelmor
