#include "battle/army/ArmySounds.h"

#include "battle/Battle.h"
#include "battle/army/Army.h"
#include "collection/heroes/HeroTables.h"
#include "config/SheetTable.h"
#include "engine/Numbers.h"
#include "engine/Text.h"
#include "platform/Sound.h"

#include <fmt/format.h>
#include <limits>

namespace kelmor
{
namespace
{
struct UnitSize
{
    std::string name;
    int soldiers = 0; // at most; 0: any number
};
const SheetTable<UnitSize> s_sizes{"UnitSizes", [](Columns<UnitSize>& column) {
                                       column("Name", &UnitSize::name);
                                       column("Num Soldiers", &UnitSize::soldiers);
                                   }};

void PlayOf(const Army& army, std::string_view what, int soldiers)
{
    if (!SoundPlayer::s_current) return;
    const std::string kind = ToLower(EnumName(army.UnitType()));
    ArmySounds::Play(army, fmt::format("fx_{}_{}_{}", kind, what, ArmySounds::SizeName(soldiers)));
}
const HeroDef* DefOf(const Army& army) { return HeroTables::GetDef(army.GetHero().Id()); }
} // namespace

void ArmySounds::Play(const Army& army, std::string_view sound)
{
    if (!sound.empty() && !Battle::Current().catchingUp) PlayBattleSound(sound, army.GetObject());
}

std::string_view ArmySounds::SizeName(int soldiers)
{
    std::string_view name;
    for (const UnitSize& size : s_sizes) {
        name = size.name;
        if (size.soldiers == 0 || size.soldiers >= soldiers) break;
    }
    return name;
}

void ArmySounds::Fall(const Army& army, int soldiers) { PlayOf(army, "die", soldiers); }
void ArmySounds::Thrown(const Army& army, int soldiers) { PlayOf(army, "thrown", soldiers); }
void ArmySounds::Cheer(const Army& army) { PlayOf(army, "cheer", army.Soldiers.Count()); }

void ArmySounds::Footstep(const Army& army)
{
    if (const HeroDef* def = DefOf(army)) Play(army, def->FootstepSound);
}
void ArmySounds::LeaderFalls(const Army& army)
{
    if (const HeroDef* def = DefOf(army)) Play(army, def->DeathSound);
}
void ArmySounds::LeaderCheers(const Army& army)
{
    if (const HeroDef* def = DefOf(army)) Play(army, def->VictorySound);
}

} // namespace kelmor
