#include "battle/army/HideFx.h"

#include "assets/effects/FXMgr.h"
#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/abilities/BuffManager.h"
#include "battle/army/ArmySounds.h"
#include "engine/Animator.h"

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

// Shows the parts while a buff with ABU_AbilityTriggerActions lasts.
void Watch(const CombatNews& news)
{
    if (news.what != CombatNews::Buff && news.what != CombatNews::BuffEnded) return;
    const Buff* buff = BuffManager::GetBuff(news.amount);
    if (!buff || buff->row.BuffStat != proto::ABU_AbilityTriggerActions || !buff->target) return;
    for (const Ref<Object>& body : buff->target->ICO_Bodies())
        for (HideObjects* parts : body->GetAllBelow<HideObjects>(true))
            news.what == CombatNews::Buff ? parts->SetAllActive() : parts->SetObjectsFadeOut();
}
const BattleWork s_work{BattleStep::News, nullptr, [] { CombatObjMgr::onNews().Add(&Watch); }};
} // namespace

void HideFXs::Describe(Type<Self>& type)
{
    type.Fields<&Self::vanishFX, &Self::vanishSound, &Self::appearFX, &Self::appearSound>();
}

void HideFXs::Play(const std::string& effect, const std::string& sound) const
{
    if (!effect.empty()) FXMgr::PlayFX(effect, nullptr, GetObject().Position());
    ArmySounds::PlayUnplaced(sound);
}

void HideObjects::Describe(Type<Self>& type) { type.Fields<&Self::delayHideObjects, &Self::fadeOutObjects, &Self::time>(); }

void HideObjects::Created()
{
    SetActive(delayHideObjects, false);
    SetActive(fadeOutObjects, false);
}

void HideObjects::SetAllActive()
{
    Cancel(&HideObjects::HideLate); // scheduled by the previous buff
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
