#include "battle/ui/UILivePortrait.h"

#include "assets/AnimatorProxy.h"
#include "assets/ModelSlot.h"
#include "engine/Geometry.h"
#include "engine/ui/UITweens.h"

#include <cmath>

namespace kelmor
{
namespace
{
constexpr float kEyes = 0.74f, kSeen = 0.86f; // of his height: the middle of the picture, and how much it shows
constexpr double kFade = 0.25;
constexpr char kFading[] = "Fade";
const Name kAbility{"Ability01"};
} // namespace

void UILivePortrait::Enter(const std::string& model, const std::string& awakeningType)
{
    GetObject().SetActive(true);
    m_isWanted = true;
    if (!MakeScene()) return;
    if (!m_slot) {
        m_slot = Object::Make("hero", &Scene()).Add<ModelSlot>();
        m_slot->onShown.Add(*this, &Self::Arrived);
        Eye().background = Color::Hex(0x3B5788); // as behind the portraits
    }
    SetAlpha(0);
    const CharacterDef::Info& info = CharacterDef::GetInfo(model);
    m_slot->GetObject().SetLocalRotation(TurnAbout(kUp, 165 + info.viewerRotateAngle));
    const float far = info.boundsY * kSeen / 2 / std::tan(glm::radians(Eye().fieldOfView / 2));
    Eye().GetObject().SetLocalPosition({0, info.boundsY * kEyes, -far});
    m_slot->Show({.model = model, .awakeningType = awakeningType});
    if (m_slot->Model()) Arrived(m_slot->Model()); // he has been here before
}

void UILivePortrait::Arrived(Object* model)
{
    if (!model || !m_isWanted) return;
    AnimatorProxy(*model).SetTrigger(kAbility);
    Tweens::Fade(GetObject(), 1, {.seconds = kFade, .name = kFading});
}

void UILivePortrait::Leave()
{
    m_isWanted = false;
    if (GetObject().IsActiveSelf()) Tweens::Fade(GetObject(), 0, {.seconds = kFade, .name = kFading}).OnEnd(*this, &Self::Left);
}

} // namespace kelmor
