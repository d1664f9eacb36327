#include "battle/army/HideFx.h"

#include "assets/effects/FXMgr.h"
#include "engine/Animator.h"
#include "platform/Sound.h"

namespace kelmor
{
namespace
{
void SetActive(const std::vector<Ref<Object>>& objects, bool active)
{
    for (const Ref<Object>& object : objects)
        if (object) object->SetActive(active);
}

void Show(const std::vector<Ref<Object>>& objects, bool isShown)
{
    static const Name kShow{"Show"};
    for (const Ref<Object>& object : objects)
        if (auto* animator = object ? object->Get<Animator>() : nullptr) animator->SetBool(kShow, isShown);
}
} // namespace

void HideFXs::Describe(Type<Self>& type)
{
    type.Fields<&Self::vanishFX, &Self::vanishSound, &Self::appearFX, &Self::appearSound>();
}

void HideFXs::Play(const std::string& effect, const std::string& sound) const
{
    if (!effect.empty()) FXMgr::PlayFX(effect, nullptr, GetObject().Position());
    if (!sound.empty()) PlayBattleSound(sound, GetObject());
}

void HideObjects::Describe(Type<Self>& type) { type.Fields<&Self::delayHideObjects, &Self::fadeOutObjects, &Self::time>(); }

void HideObjects::Created()
{
    SetActive(delayHideObjects, false);
    SetActive(fadeOutObjects, false);
}

void HideObjects::SetAllActive()
{
    Cancel(&HideObjects::HideLate); // of the buff before
    for (const auto* objects : {&delayHideObjects, &fadeOutObjects}) {
        SetActive(*objects, true);
        Show(*objects, true);
    }
}

void HideObjects::SetObjectsFadeOut()
{
    Show(fadeOutObjects, false);
    Later(time, &HideObjects::HideLate);
}

void HideObjects::HideLate() { SetActive(delayHideObjects, false); }

} // namespace kelmor
