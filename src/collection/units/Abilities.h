#pragma once

#include "collection/Hero.h"
#include "collection/units/UnitRecords.h"

// Abilities as screens show them. The battle knows what they do: it fills in pictures and texts.
//     if (const auto ability = CreatAbilityInfo(*hero, 2)) panel->Add(*ability);
namespace kelmor
{

class IAbilities
{
public:
    virtual ~IAbilities() = default;
    // Its names, icon, description and energy; false: there is none.
    virtual bool Show(std::string_view ability, UIHeroAbilityInfo& info) const = 0;
    // One of its three lines of numbers at a level, for whoever uses it.
    virtual std::string Stats(std::string_view ability, int line, int level, const Hero* user, float tacit) const = 0;
};
void SetAbilities(const IAbilities* abilities);

// A hero's own, by slot; none if the slot has none. `incLevel`: the second line tells the next level.
std::optional<UIHeroAbilityInfo> CreatAbilityInfo(const Hero& hero, int slot, bool incLevel = true);
std::optional<UIHeroAbilityInfo> CreatAbilityInfo(std::string_view ability, int level, float tacit = 1, const Hero* user = nullptr);

} // namespace kelmor
