#pragma once

#include "engine/Event.h"
#include "engine/Renderer.h"

#include <optional>
#include <vector>

// The time of day in the city. The scene contains one clock, which all objects follow that look different by day and by night.
// It moves in steps, so nothing changes in between.
namespace kelmor
{

class DayTimeSimulator : public Component
{
    COMPONENT(DayTimeSimulator)

    // Seconds of the day.
    static constexpr float DAY_TOTAL_TIME = 86400, DAY_TIME_BEGIN = 21600, DAY_TIME_END = 64800, DEFAULT_TIME = 54000;
    static float TimeOfDay();
    static void SetTimeOfDay(float time); // notifies the followers if the time changes
    inline static Event<float> onTimeChanged;

    static bool IsDayTime(float time) { return time >= DAY_TIME_BEGIN && time < DAY_TIME_END; }
    static bool IsDay() { return IsDayTime(TimeOfDay()); }
    static float DayScale() { return TimeOfDay() / DAY_TOTAL_TIME; }
    static float LightAngle(); // of the sun by day, of the moon by night: from 0 where it rises to 180

    float timeScale = 360;     // of its seconds in one of the game's
    float updateInterval = 10; // the game's seconds from step to step
    float debugTime = -1;      // from 0 on: the clock is fixed at this time

protected:
    void Created() override;
    void Update() override;

private:
    double m_updateTime = 0; // of the last step
};

// Notified of each step, and of the present time when it is enabled.
class DayTimeFollower : public Component
{
protected:
    void Created() override { On(DayTimeSimulator::onTimeChanged, &DayTimeFollower::Follow); }
    void Started() override { Follow(DayTimeSimulator::TimeOfDay()); }
    virtual void Follow(float time) = 0;
};

// The light of the sun, and at night of the moon. It rises on the z axis and moves round it.
class DayLightController : public DayTimeFollower
{
    COMPONENT(DayLightController)
    static constexpr float CROSSFADE_ANGLE = 30;

    Ref<Light> light;         // none: the one on the same object
    Ref<Object> rotationRoot; // none: its own
    Color DayColor = kWhite, NightColor = kWhite;
    float OriginalIntensityScale = 0.5f;

protected:
    void Created() override;
    void Started() override;
    void Follow(float time) override;
};

// Shows objects only by day or only by night.
class DayTimeActivator : public DayTimeFollower
{
    COMPONENT(DayTimeActivator)
    std::vector<Ref<Object>> targetTransforms; // empty: all children
    bool activeDayTime = true;

protected:
    void Created() override;
    void Follow(float time) override;

private:
    std::optional<bool> m_isDay;
};

// Changes colours at night, for example of a lantern's glass.
class DayTimeMaterialController : public DayTimeFollower
{
    COMPONENT(DayTimeMaterialController)
    Ref<Renderer> targetRenderer; // none: the one on the same object
    Color materialsDay = kWhite, materialsNight = kWhite;

protected:
    void Created() override;
    void Follow(float time) override;

private:
    std::optional<bool> m_isDay;
};

// The sun itself, or the moon opposite: round their object, highest at noon and at midnight.
class SunController : public DayTimeFollower
{
    COMPONENT(SunController)
    Ref<Object> sun;
    float distance = 100;
    bool isSun = true;

protected:
    void Created() override;
    void Follow(float time) override;
};

// The sky and the air, hour by hour. The air fades from one to the next within an hour, also over midnight.
class SkyboxController : public DayTimeFollower
{
    COMPONENT(SkyboxController)
    static constexpr float CROSSFADE_TIME = 1800; // before and after each of them begins

    struct SkyAndAmbientCfg
    {
        float startTimeOfDay = 0;
        Color skybox = kWhite, haze = kWhite, ambientLight = Color::Hex(0x808080);
        using Members = MemberList<&SkyAndAmbientCfg::startTimeOfDay, &SkyAndAmbientCfg::skybox, &SkyAndAmbientCfg::haze,
                                   &SkyAndAmbientCfg::ambientLight>;
    };
    std::vector<SkyAndAmbientCfg> configs; // by their beginning
    Ref<Atmosphere> air;                   // none: the one on the same object

protected:
    void Created() override;
    void Enabled() override { Follow(DayTimeSimulator::TimeOfDay()); }
    void Disabled() override;
    void Follow(float time) override;
};

// Tints the sky for a holiday. The colour's opacity determines the strength.
class CitySkySetting : public Component
{
    COMPONENT(CitySkySetting)
    std::vector<Color> defaultSkyMaterials;
    void SetSky(const std::vector<Color>& materials); // none: the usual ones
    static Color Over(const Color& sky);              // with today's holiday colour
};

} // namespace kelmor
