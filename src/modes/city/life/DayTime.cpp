#include "modes/city/life/DayTime.h"

#include "config/Session.h"
#include "engine/Engine.h"
#include "engine/Geometry.h"
#include "engine/Sky.h"

#include <algorithm>
#include <cmath>

namespace kelmor
{
namespace
{
struct State
{
    float timeOfDay = 0; // outlives the scene's clock
    Color holidaySky = kClear;
};
Session<State> s;
} // namespace

// ---- the clock

void DayTimeSimulator::Describe(Type<Self>& type) { type.Fields<&Self::timeScale, &Self::updateInterval, &Self::debugTime>(); }

float DayTimeSimulator::TimeOfDay() { return s->timeOfDay; }

void DayTimeSimulator::SetTimeOfDay(float time)
{
    if (std::exchange(s->timeOfDay, time) != time) onTimeChanged(time);
}

float DayTimeSimulator::LightAngle()
{
    const float share = DayScale();
    return (share + (IsDay() ? -0.25f : share > 0.5f ? -0.75f : 0.25f)) * 360;
}

void DayTimeSimulator::Created()
{
    s->timeOfDay = debugTime >= 0 ? debugTime : DEFAULT_TIME;
    m_updateTime = Clock::Game();
}

void DayTimeSimulator::Update()
{
    if (timeScale == 0) return;
    if (debugTime >= 0) return SetTimeOfDay(debugTime);
    const double elapsed = Clock::Game() - m_updateTime;
    if (elapsed < updateInterval) return;
    m_updateTime += elapsed;
    SetTimeOfDay(static_cast<float>(std::fmod(TimeOfDay() + elapsed * timeScale, DAY_TOTAL_TIME)));
}

// ---- the light

void DayLightController::Describe(Type<Self>& type)
{
    type.Fields<&Self::light, &Self::rotationRoot, &Self::DayColor, &Self::NightColor, &Self::OriginalIntensityScale>();
}

void DayLightController::Created()
{
    DayTimeFollower::Created();
    if (!light) light = GetObject().Get<Light>();
    if (!rotationRoot) rotationRoot = GetObject();
    if (!light) Destroy();
}

void DayLightController::Started()
{
    if (light) light->SetEnabled(true);
    DayTimeFollower::Started();
}

void DayLightController::Follow(float)
{
    if (!light) return;
    const float angle = DayTimeSimulator::LightAngle();
    rotationRoot->SetLocalRotation(TurnOf({0, 0, angle}));
    const bool isDay = DayTimeSimulator::IsDay();
    const Color &now = isDay ? DayColor : NightColor, &other = isDay ? NightColor : DayColor;
    const float risen = std::clamp(std::min(angle, 180 - angle) / CROSSFADE_ANGLE, 0.0f, 1.0f);
    light->color = other.Mixed(now, risen);
    light->strength = OriginalIntensityScale * risen;
}

// ---- objects that depend on the time

void DayTimeActivator::Describe(Type<Self>& type) { type.Fields<&Self::targetTransforms, &Self::activeDayTime>(); }

void DayTimeActivator::Created()
{
    DayTimeFollower::Created();
    if (targetTransforms.empty())
        for (Object* child : GetObject().Children()) targetTransforms.emplace_back(*child);
}

void DayTimeActivator::Follow(float time)
{
    const bool isDay = DayTimeSimulator::IsDayTime(time);
    if (std::exchange(m_isDay, isDay) == isDay) return;
    for (const Ref<Object>& target : targetTransforms)
        if (target) target->SetActive(activeDayTime == isDay);
}

void DayTimeMaterialController::Describe(Type<Self>& type)
{
    type.Fields<&Self::targetRenderer, &Self::materialsDay, &Self::materialsNight>();
}

void DayTimeMaterialController::Created()
{
    DayTimeFollower::Created();
    if (!targetRenderer) targetRenderer = GetObject().Get<Renderer>();
}

void DayTimeMaterialController::Follow(float time)
{
    const bool isDay = DayTimeSimulator::IsDayTime(time);
    if (std::exchange(m_isDay, isDay) == isDay || !targetRenderer) return;
    targetRenderer->Override(kMainColor, isDay ? materialsDay : materialsNight);
}

void SunController::Describe(Type<Self>& type) { type.Fields<&Self::sun, &Self::distance, &Self::isSun>(); }

void SunController::Created()
{
    DayTimeFollower::Created();
    if (!sun) GetObject().Destroy();
}

void SunController::Follow(float time)
{
    if (!sun) return;
    const float angle = (time / DayTimeSimulator::DAY_TOTAL_TIME * 2 + (isSun ? 1.0f : 0.0f)) * -3.14159265f;
    sun->SetLocalPosition({std::sin(angle) * distance, std::cos(angle) * distance, 0});
}

// ---- the sky

void SkyboxController::Describe(Type<Self>& type) { type.Fields<&Self::configs, &Self::air>(); }

void SkyboxController::Created()
{
    DayTimeFollower::Created();
    if (!air) air = GetObject().Get<Atmosphere>();
}

void SkyboxController::Disabled() { Sky::top = Sky::kUsual; }

void SkyboxController::Follow(float time)
{
    if (configs.empty() || !IsActive()) return;
    const auto next = std::ranges::upper_bound(configs, time, {}, &SkyAndAmbientCfg::startTimeOfDay);
    // The last entry of the night is valid until the first one of the morning.
    const SkyAndAmbientCfg& now = next == configs.begin() ? configs.back() : next[-1];
    const SkyAndAmbientCfg& after = next == configs.end() ? configs.front() : *next;
    const SkyAndAmbientCfg& before = &now == &configs.front() ? configs.back() : (&now)[-1];
    constexpr float kDay = DayTimeSimulator::DAY_TOTAL_TIME;
    const float since = std::fmod(time - now.startTimeOfDay + kDay, kDay);
    const float until = std::fmod(after.startTimeOfDay - time + kDay, kDay);

    Color ambient = now.ambientLight, haze = now.haze;
    const auto fade = [&](const SkyAndAmbientCfg& other, float distance) {
        const float share = 0.5f - distance / (2 * CROSSFADE_TIME);
        ambient = now.ambientLight.Mixed(other.ambientLight, share);
        haze = now.haze.Mixed(other.haze, share);
    };
    if (since < CROSSFADE_TIME)
        fade(before, since);
    else if (until < CROSSFADE_TIME && configs.size() > 1)
        fade(after, until);

    Sky::top = CitySkySetting::Over(now.skybox);
    if (air) {
        air->ambient = ambient;
        air->fogColor = haze;
    }
    SceneLook::Current().ambient = ambient;
    SceneLook::Current().fogColor = haze;
}

void CitySkySetting::Describe(Type<Self>& type) { type.Fields<&Self::defaultSkyMaterials>(); }

void CitySkySetting::SetSky(const std::vector<Color>& materials)
{
    const std::vector<Color>& chosen = materials.empty() ? defaultSkyMaterials : materials;
    s->holidaySky = chosen.empty() ? kClear : chosen.front();
    DayTimeSimulator::onTimeChanged(DayTimeSimulator::TimeOfDay()); // the sky is painted anew
}

Color CitySkySetting::Over(const Color& sky) { return sky.Mixed(s->holidaySky.WithAlpha(1), s->holidaySky.a); }

} // namespace kelmor
