#include "modes/city/life/Holiday.h"

#include "collection/heroes/HeroRows.h"
#include "config/Configurations.h"
#include "config/Deadline.h"
#include "config/Session.h"
#include "engine/Animator.h"
#include "engine/Engine.h"
#include "engine/Numbers.h"
#include "engine/StateBehaviours.h"
#include "platform/Sound.h"

#include <algorithm>

namespace kelmor
{
namespace
{
const Setting<bool> kEnabled{"EnableHolidayAbility", true};
const Setting<std::string> kName{"HolidayAbilityName", "HOLIDAY/HOLIDAY_ABILITY_NAME"},
    kDescription{"HolidayAbilityDesc", "HOLIDAY/HOLIDAY_RACE_DESC"};

struct State
{
    std::string ability;
    int level = 0;
    Deadline end;
    std::vector<std::string> races;
    std::string decoration;
};
Session<State> s;
} // namespace

// ---- what some can do

void HolidayMgr::Init(std::string holidayAbility, int holidayAbilityLevel, std::int64_t remainingTime,
                      std::vector<std::string> holidayRaces)
{
    s->ability = std::move(holidayAbility);
    s->level = holidayAbilityLevel;
    s->end = Deadline::After(static_cast<double>(remainingTime));
    s->races = std::move(holidayRaces);
}

const Deadline& HolidayMgr::End() { return s->end; }
bool HolidayMgr::InHoliday() { return kEnabled && s->end.Remaining() > 0; }

bool HolidayMgr::Valid(std::string_view race) { return std::ranges::find(s->races, race) != s->races.end() && InHoliday(); }

void HolidayMgr::Celebrate(HeroRaceInfo& race)
{
    if (!Valid(race.Id)) return;
    race.LocalName = kName;
    race.LocalDesc = kDescription;
    race.Ability = s->ability;
    race.AbilityLevel = s->level;
}

// ---- how the city looks

void HolidayTheme::Describe(Type<Self>& type) { type.Fields<&Self::skyMaterials, &Self::activeObjs, &Self::hiddenObjs>(); }

void HolidayController::Describe(Type<Self>& type) { type.Fields<&Self::holidays, &Self::skySetting>(); }

void HolidayController::Init(const std::string& holiday) { s->decoration = holiday; }
const std::string& HolidayController::Current() { return s->decoration; }

void HolidayController::Started()
{
    const auto today = std::ranges::find_if(
        holidays, [](const Holiday& holiday) { return !holiday.name.empty() && holiday.name == Current(); });
    if (today == holidays.end() || !today->holidayObj) return;
    if (const auto* theme = today->holidayObj->Copy(&GetObject()).Get<HolidayTheme>()) SetTheme(*theme);
}

void HolidayController::SetTheme(const HolidayTheme& theme) const
{
    if (skySetting) skySetting->SetSky(theme.skyMaterials);
    const Object* city = GetObject().Parent();
    if (!city) return;
    const auto show = [city](const std::vector<std::string>& paths, bool shown) {
        for (const std::string& path : paths)
            if (Object* found = city->Child(path)) found->SetActive(shown);
    };
    show(theme.activeObjs, true);
    show(theme.hiddenObjs, false);
}

// ---- how it sounds

void HolidayFxPak::Describe(Type<Self>& type) { type.Fields<&Self::m_soundList>(); }

const HolidayFxPak::HolidaySoundInfo* HolidayFxPak::GetSoundInfo(HolidayAnimType type) const
{
    const auto found = std::ranges::find(m_soundList, type, &HolidaySoundInfo::m_type);
    return found != m_soundList.end() && !found->m_soundName.empty() ? &*found : nullptr;
}

void HolidayFxPak::Begin(HolidayAnimType type)
{
    m_since = Clock::Game();
    if (const HolidaySoundInfo* sound = GetSoundInfo(type)) PlayBattleSound(sound->m_soundName, GetObject(), "Movement");
}

void HolidayFxPak::GoOn(HolidayAnimType type, float length)
{
    if (length > 0 && Clock::Game() - m_since >= length) Begin(type);
}

namespace
{
class HolidayAnimBehavior final : public StateBehaviour
{
    bool Set(std::string_view field, std::string_view value) override
    {
        const auto type = Parse<HolidayFxPak::HolidayAnimType>(value);
        if (field != "m_type" || !type) return false;
        m_type = *type;
        return true;
    }
    void Entered(Animator& animator) const override
    {
        if (auto* pack = animator.GetObject().GetAbove<HolidayFxPak>()) pack->Begin(m_type);
    }
    void Updated(Animator& animator, float, float length) const override
    {
        if (auto* pack = animator.GetObject().GetAbove<HolidayFxPak>()) pack->GoOn(m_type, length);
    }
    HolidayFxPak::HolidayAnimType m_type = HolidayFxPak::HolidayAnimType::None;
};
const KnownBehaviour<HolidayAnimBehavior> holidayAnimation{"HolidayAnimBehavior"};
} // namespace

} // namespace kelmor
