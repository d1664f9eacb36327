#include "ui/Buttons.h"

#include "assets/Effects.h"
#include "engine/ui/UISilentTap.h"

#include <cmath>

namespace kelmor
{

void ButtonSliderChange::Describe(Type<Self>& type)
{
    type.Fields<&Self::slider, &Self::increment>();
    type.On(OnClick_, &Self::Click);
}

void ButtonSliderChange::Click()
{
    UISlider* moved = slider ? slider.Get() : GetObject().GetAbove<UISlider>(true);
    if (!moved) return;
    const int steps = moved->Steps() < 2 ? DEFAULT_NUMBER_OF_STEPS : moved->Steps();
    const float step = 1.0f / static_cast<float>(steps - 1);
    const int place = static_cast<int>(moved->Value() / step + 0.001f) + (increment ? 1 : -1);
    moved->Set(step * static_cast<float>(std::clamp(place, 0, steps - 1)));
}

void GameButtonFx::Describe(Type<Self>& type)
{
    type.Fields<&Self::effectName>();
    type.On(OnClick_, &Self::Click);
}
void GameButtonFx::Click()
{
    if (!effectName.empty()) PlayEffect(effectName, GetObject());
}

void ButtonRedirector::Describe(Type<Self>& type)
{
    type.Fields<&Self::target, &Self::message>();
    type.On(OnClick_, &Self::Click);
}

void ButtonRedirector::Created() { GetObject().GetOrAdd<UISilentTap>(); }

void ButtonRedirector::Click()
{
    const MessageNumber number = FindMessage(message);
    if (!number) return;
    if (target)
        target->Tell(number, nullptr);
    else if (Object* parent = GetObject().Parent())
        parent->SendUp(number, nullptr);
}

} // namespace kelmor
