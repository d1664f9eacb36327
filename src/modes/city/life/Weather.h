#pragma once

#include "engine/Space.h"
#include "engine/Template.h"

#include <string>
#include <vector>

// The weather in the city. Changes at intervals to another one defined in the scene.
namespace kelmor
{

enum class WeatherLevel
{
    None,
    Low,
    Medium,
    High
};

// A box in the frame of its owner.
struct WeatherArea
{
    Vec3 center{0}, size{0};
    Vec3 Low() const { return center - size / 2.0f; }
    Vec3 High() const { return center + size / 2.0f; }
    bool Contains(const Vec3& point) const;
    using Members = MemberList<&WeatherArea::center, &WeatherArea::size>;
};

// Moves a cloud and destroys it when it leaves its area.
class CloudController : public Component
{
    COMPONENT(CloudController)
    Vec3 velocity{0.5f, 0, 0};
    WeatherArea area;

protected:
    void Update() override;
};

// Keeps as many clouds in the sky as there should be.
class CloudMgr : public Component
{
    COMPONENT(CloudMgr)
    std::vector<TemplatePtr> clouds;
    WeatherArea birthArea, validArea;
    int countInitial = 5, countMax = 20;
    float scaleMin = 0.5f, scaleMax = 1.5f;
    Vec3 velocityMin{1, 0, 0}, velocityMax{1, 0, 0};
    float generateSpeed = 1; // clouds a second

protected:
    void Started() override;
    void Update() override;

private:
    void CreateRandomCloud(const WeatherArea& where);
    float m_generateCounter = 0;
};

class RainMgr : public Component
{
    COMPONENT(RainMgr)
    std::vector<TemplatePtr> rains; // by level, from Low on
    void SetLevel(WeatherLevel level);
    WeatherLevel Level() const { return m_currentLevel; }

private:
    WeatherLevel m_currentLevel = WeatherLevel::None;
    Ref<Object> m_currentRain;
};

class WeatherMgr : public Component
{
    COMPONENT(WeatherMgr)

    struct WeatherCfg
    {
        std::string desc;
        WeatherLevel cloud = WeatherLevel::None, rain = WeatherLevel::None, snow = WeatherLevel::None;
        using Members = MemberList<&WeatherCfg::desc, &WeatherCfg::cloud, &WeatherCfg::rain, &WeatherCfg::snow>;
    };
    struct CloudCfg
    {
        int countInitial = 0, countMax = 0;
        float generateSpeed = 0;
        using Members = MemberList<&CloudCfg::countInitial, &CloudCfg::countMax, &CloudCfg::generateSpeed>;
    };
    std::vector<WeatherCfg> weathers;
    std::vector<CloudCfg> cloudCfgs; // by level, from Low on
    TemplatePtr cloudMgr, rainMgr;
    float randomSwitchInterval = 10; // seconds; 0: the weather doesn't change
    std::string currentWeather;

    const WeatherCfg* Current() const; // null before the first
    const CloudCfg* GetCloudCfg(WeatherLevel level) const;
    void RandomSwitch();
    void SwitchTo(int index);

protected:
    void Started() override;

private:
    static constexpr double kFirst = 2; // seconds
    void SetupCloud(WeatherLevel level);
    void SetupRain(WeatherLevel level);
    Ref<CloudMgr> m_cloudMgr;
    Ref<RainMgr> m_rainMgr;
    int m_currentIndex = -1;
};

} // namespace kelmor
