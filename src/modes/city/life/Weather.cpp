#include "modes/city/life/Weather.h"

#include "engine/Engine.h"
#include "engine/Geometry.h"
#include "engine/Log.h"
#include "engine/Random.h"

namespace kelmor
{
namespace
{
// The first entry is for Low. Null for None, or if the scene has no entry for this level.
template <class T>
const T* OfLevel(const std::vector<T>& all, WeatherLevel level)
{
    const auto place = static_cast<std::size_t>(level) - 1;
    return level != WeatherLevel::None && place < all.size() ? &all[place] : nullptr;
}

// Creates the component from its template at the first call. Null without a template.
template <class T>
T* Made(Ref<T>& known, const TemplatePtr& what, Object& parent)
{
    if (!known && what) known = what->Copy(&parent).Get<T>();
    return known.Get();
}
} // namespace

bool WeatherArea::Contains(const Vec3& point) const
{
    return glm::all(glm::greaterThanEqual(point, Low())) && glm::all(glm::lessThanEqual(point, High()));
}

// ---- clouds

void CloudController::Describe(Type<Self>& type) { type.Fields<&Self::velocity, &Self::area>(); }

void CloudController::Update()
{
    const Vec3 place = GetObject().LocalPosition() + velocity * static_cast<float>(Clock::Frame());
    GetObject().SetLocalPosition(place);
    if (!area.Contains(place)) GetObject().Destroy();
}

void CloudMgr::Describe(Type<Self>& type)
{
    type.Fields<&Self::clouds, &Self::birthArea, &Self::validArea, &Self::countInitial, &Self::countMax, &Self::scaleMin,
                &Self::scaleMax, &Self::velocityMin, &Self::velocityMax, &Self::generateSpeed>();
}

void CloudMgr::Started()
{
    for (int i = 0; i < countInitial; ++i) CreateRandomCloud(validArea);
}

void CloudMgr::Update()
{
    if (m_generateCounter < 1) m_generateCounter += static_cast<float>(Clock::Frame()) * generateSpeed;
    if (m_generateCounter < 1 || static_cast<int>(GetObject().Children().size()) >= countMax) return;
    --m_generateCounter;
    CreateRandomCloud(birthArea);
}

void CloudMgr::CreateRandomCloud(const WeatherArea& where)
{
    if (clouds.empty()) return;
    const TemplatePtr& what = clouds[static_cast<std::size_t>(Random::Whole(0, static_cast<int>(clouds.size())))];
    if (!what) return;
    Object& cloud = what->Copy(&GetObject());
    cloud.SetLocalPosition(Blend(where.Low(), where.High(), Random::Real(0, 1)));
    cloud.SetLocalScale(cloud.LocalScale() * Random::Real(scaleMin, scaleMax));
    if (auto* movement = cloud.Get<CloudController>()) {
        movement->velocity = Blend(velocityMin, velocityMax, Random::Real(0, 1));
        movement->area = validArea;
    }
}

// ---- rain

void RainMgr::Describe(Type<Self>& type) { type.Fields<&Self::rains>(); }

void RainMgr::SetLevel(WeatherLevel level)
{
    if (std::exchange(m_currentLevel, level) == level) return;
    if (m_currentRain) m_currentRain->Destroy();
    const TemplatePtr* rain = OfLevel(rains, level);
    m_currentRain = rain && *rain ? Ref<Object>((*rain)->Copy(&GetObject())) : Ref<Object>();
}

// ---- choice of the weather

void WeatherMgr::Describe(Type<Self>& type)
{
    type.Fields<&Self::weathers, &Self::cloudCfgs, &Self::cloudMgr, &Self::rainMgr, &Self::randomSwitchInterval>();
}

void WeatherMgr::Started()
{
    if (randomSwitchInterval > 0) Repeat(kFirst, randomSwitchInterval, &Self::RandomSwitch);
}

const WeatherMgr::WeatherCfg* WeatherMgr::Current() const
{
    return m_currentIndex >= 0 ? &weathers[static_cast<std::size_t>(m_currentIndex)] : nullptr;
}

const WeatherMgr::CloudCfg* WeatherMgr::GetCloudCfg(WeatherLevel level) const { return OfLevel(cloudCfgs, level); }

void WeatherMgr::RandomSwitch()
{
    if (!weathers.empty()) SwitchTo(Random::Whole(0, static_cast<int>(weathers.size())));
}

void WeatherMgr::SwitchTo(int index)
{
    if (index < 0 || index >= static_cast<int>(weathers.size())) return LogError("Invalid weather index: {}", index);
    if (index == m_currentIndex) return;
    const WeatherCfg& next = weathers[static_cast<std::size_t>(index)];
    SetupCloud(next.cloud);
    SetupRain(next.rain);
    m_currentIndex = index;
    currentWeather = fmt::format("[{}] {}", index, next.desc);
    Log("Weather switch to {}", currentWeather);
}

void WeatherMgr::SetupCloud(WeatherLevel level)
{
    if (level == (Current() ? Current()->cloud : WeatherLevel::None)) return;
    CloudMgr* clouds = Made(m_cloudMgr, cloudMgr, GetObject());
    if (!clouds) return;
    // For WeatherLevel::None no new clouds appear, and the existing ones drift away.
    const CloudCfg* config = GetCloudCfg(level);
    clouds->countMax = config ? config->countMax : 0;
    if (!config) return;
    clouds->countInitial = config->countInitial;
    clouds->generateSpeed = config->generateSpeed;
}

void WeatherMgr::SetupRain(WeatherLevel level)
{
    if (level == (Current() ? Current()->rain : WeatherLevel::None)) return;
    if (RainMgr* rain = Made(m_rainMgr, rainMgr, GetObject())) rain->SetLevel(level);
}

} // namespace kelmor
