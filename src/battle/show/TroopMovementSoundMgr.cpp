#include "battle/show/TroopMovementSoundMgr.h"

#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/army/Army.h"
#include "battle/army/ArmySounds.h"
#include "engine/Engine.h"
#include "engine/Find.h"
#include "engine/Numbers.h"
#include "engine/Text.h"

#include <algorithm>
#include <fmt/format.h>

namespace kelmor
{
namespace
{
constexpr double kUpdateTime = 0.25; // seconds
constexpr std::array kSizes{"small", "medium", "large"};
} // namespace

void TroopMovementSoundMgr::Created()
{
    m_sounds[0].type = proto::INFANTRY;
    m_sounds[1].type = proto::ARCHER;
    for (TroopMovementSound& march : m_sounds)
        for (std::size_t i = 0; i < kSizes.size(); ++i) {
            TroopMovementSound::Layer& layer = march.layers[i];
            layer.name = fmt::format("fx_{}_troopmove_{}", ToLower(EnumName(march.type)), kSizes[i]);
            layer.sound = Object::Make(layer.name, &GetObject()).Add<LoopingSound>();
            layer.sound->preset = "Movement";
        }
}

// Silent if no soldiers are moving, regardless of the name of the smallest size.
void TroopMovementSoundMgr::TroopMovementSound::SetTroopCount(int count)
{
    const auto size = std::ranges::find(kSizes, ArmySounds::SizeName(count));
    const auto heard = count > 0 && size != kSizes.end() ? size - kSizes.begin() + 1 : 0;
    for (std::size_t i = 0; i < layers.size(); ++i) {
        Layer& layer = layers[i];
        const bool isOn = static_cast<std::ptrdiff_t>(i) < heard;
        if (std::exchange(layer.isOn, isOn) == isOn) continue;
        if (isOn)
            layer.sound->Crossfade(layer.name);
        else
            layer.sound->Fadeout();
    }
}

void TroopMovementSoundMgr::Update()
{
    if (!m_enabled || Clock::Real() < m_nextCount || Battle::Current().catchingUp) return;
    m_nextCount = Clock::Real() + kUpdateTime;
    for (TroopMovementSound& march : m_sounds) {
        int soldiers = 0;
        for (const Army* army : CombatObjMgr::GetAllArmies())
            if (army->UnitType() == march.type && army->IsAlive() && army->IsMoving()) soldiers += army->Soldiers.Count();
        march.SetTroopCount(Clock::TimeScale() > 0 ? soldiers : 0); // silent during a pause
    }
}

void TroopMovementSoundMgr::Disable()
{
    if (!Exists() || !std::exchange(Instance().m_enabled, false)) return;
    for (TroopMovementSound& march : Instance().m_sounds) march.SetTroopCount(0);
}

int TroopMovementSoundMgr::Layers(proto::UnitType type) const
{
    const auto* march = FindIn(m_sounds, type, &TroopMovementSound::type);
    return march ? static_cast<int>(std::ranges::count(march->layers, true, &TroopMovementSound::Layer::isOn)) : 0;
}

} // namespace kelmor
