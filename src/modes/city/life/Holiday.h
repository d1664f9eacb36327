#pragma once

#include "config/Deadline.h"
#include "engine/Template.h"
#include "modes/city/life/DayTime.h"

#include <cstdint>
#include <string>
#include <vector>

// A holiday is two things: what some peoples can do while it lasts, and how the city is dressed.
namespace kelmor
{

struct HeroRaceInfo;
namespace proto
{
struct MsgPlayerDataRsp;
}

class HolidayMgr
{
public:
    static void Init(std::string holidayAbility, int holidayAbilityLevel, std::int64_t remainingTime,
                     std::vector<std::string> holidayRaces);
    static bool InHoliday();
    static const Deadline& End();              // not set: there is no holiday
    static bool Valid(std::string_view race);  // it is their feast
    static void Celebrate(HeroRaceInfo& race); // their ability is another one today, and so is what is said of them
};

// What belongs to a holiday, on the root of its decoration.
class HolidayTheme : public Component
{
    COMPONENT(HolidayTheme)
    std::vector<Color> skyMaterials;
    std::vector<std::string> activeObjs, hiddenObjs; // of the city: paths below its root
};

// Decorates the city after it has been loaded.
class HolidayController : public Component
{
    COMPONENT(HolidayController)
    struct Holiday
    {
        std::string name;
        TemplatePtr holidayObj;
        using Members = MemberList<&Holiday::name, &Holiday::holidayObj>;
    };
    std::vector<Holiday> holidays;
    Ref<CitySkySetting> skySetting;

    static void Init(const std::string& holiday); // which one
    static const std::string& Current();
    void SetTheme(const HolidayTheme& theme) const;

protected:
    void Started() override;
};

// The sounds of an animated decoration. They are started by the states of its controller:
//     states
//         Idle
//             [HolidayAnimBehavior]
//                 m_type: Victory
class HolidayFxPak : public Component
{
    COMPONENT(HolidayFxPak)
    enum class HolidayAnimType
    {
        None,
        Locomotion,
        DefaultAttack,
        ActiveAbility,
        Die,
        Victory
    };
    struct HolidaySoundInfo
    {
        HolidayAnimType m_type = HolidayAnimType::None;
        std::string m_soundName;
        using Members = MemberList<&HolidaySoundInfo::m_type, &HolidaySoundInfo::m_soundName>;
    };
    std::vector<HolidaySoundInfo> m_soundList;
    const HolidaySoundInfo* GetSoundInfo(HolidayAnimType type) const; // null: it is silent

    void Begin(HolidayAnimType type);
    void GoOn(HolidayAnimType type, float length); // once in each round of the movement

private:
    double m_since = 0;
};

} // namespace kelmor
