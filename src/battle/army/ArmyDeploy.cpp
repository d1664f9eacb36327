#include "assets/characters/ColorModifier.h"
#include "assets/effects/FXMgr.h"
#include "battle/army/Army.h"
#include "battle/army/ArmySounds.h"
#include "config/Configurations.h"

// An army's appearance while the player places it.
namespace kelmor
{

static const Setting<std::string> kDropFx{"DeployChangeFx", ""}, kDropSound{"DeployChangeSound", ""},
    kTowerDropSound{"DeployTowerChangeSound", ""};

void Army::SetPositionValid(bool isValid, const Color& ifNot)
{
    if (std::exchange(m_deployPositionIsValid, isValid) == isValid) return;
    for (const Ref<Object>& body : ICO_Bodies())
        isValid ? ColorModifier::Revert(*body, this) : ColorModifier::Modify(*body, ifNot, this);
}

void Army::PlayDropFXs() const
{
    if (EffectPlayer::s_current && !kDropFx.Get().empty()) FXMgr::PlayFX(kDropFx.Get(), nullptr, Position());
    ArmySounds::Play(*this, ICO_IsTower() ? kTowerDropSound.Get() : kDropSound.Get());
}

} // namespace kelmor
