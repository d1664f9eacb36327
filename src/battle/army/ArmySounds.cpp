#include "battle/army/ArmySounds.h"

#include "battle/Battle.h"
#include "battle/army/Army.h"
#include "collection/heroes/HeroTables.h"
#include "config/SheetTable.h"
#include "engine/Numbers.h"
#include "engine/Text.h"
#include "platform/Sound.h"
#include "platform/sound/SoundMgr.h"

#include <fmt/format.h>
#include <limits>

namespace kelmor
{
namespace
{
constexpr std::string_view kArmy = "Army", kEmote = "ArmyEmote", kLeader = "Magic"; // presets

struct UnitSize
{
    std::string name;
    int soldiers = 0; // at most; 0: any number
};
const SheetTable<UnitSize> s_sizes{"UnitSizes", [](Columns<UnitSize>& column) {
                                       column("Name", &UnitSize::name);
                                       column("Num Soldiers", &UnitSize::soldiers);
                                   }};

std::string NameOf(const Army& army, std::string_view what, int soldiers)
{
    return fmt::format("fx_{}_{}_{}", ToLower(EnumName(army.UnitType())), what, ArmySounds::SizeName(soldiers));
}
void PlayOf(const Army& army, std::string_view what, int soldiers, std::string_view preset)
{
    if (SoundPlayer::s_current) ArmySounds::Play(army, NameOf(army, what, soldiers), preset);
}
const HeroDef* DefOf(const Army& army) { return HeroTables::GetDef(army.GetHero().Id()); }
} // namespace

void ArmySounds::Play(const Army& army, std::string_view sound, std::string_view preset)
{
    if (!sound.empty() && !Battle::Current().catchingUp) PlayBattleSound(sound, army.GetObject(), preset);
}

void ArmySounds::PlayUnplaced(std::string_view sound)
{
    if (!sound.empty() && SoundMgr::Exists()) SoundMgr::PlayRandom(sound, SoundMgr::GetAudioSource("CommonMagic"));
}

void ArmySounds::GetHit(const Army& army)
{
    if (SoundPlayer::s_current) Play(army, fmt::format("fx_{}_get_hit", ToLower(EnumName(army.UnitType()))), kArmy);
}

void ArmySounds::BeginStun(const Army& army)
{
    if (SoundMgr::Exists() && !Battle::Current().catchingUp)
        SoundObject::Of(army.GetObject(), kArmy).Play(NameOf(army, "stun", army.Soldiers.Count()), true);
}
void ArmySounds::EndStun(const Army& army)
{
    if (SoundMgr::Exists()) SoundObject::Of(army.GetObject(), kArmy).Stop();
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

void ArmySounds::Fall(const Army& army, int soldiers) { PlayOf(army, "die", soldiers, kEmote); }
void ArmySounds::Thrown(const Army& army, int soldiers) { PlayOf(army, "thrown", soldiers, kEmote); }
void ArmySounds::Cheer(const Army& army) { PlayOf(army, "cheer", army.Soldiers.Count(), kArmy); }

void ArmySounds::Footstep(const Army& army)
{
    if (const HeroDef* def = DefOf(army)) Play(army, def->FootstepSound);
}
void ArmySounds::LeaderFalls(const Army& army)
{
    const HeroDef* def = DefOf(army);
    if (!def) return;
    const bool isRival = army.ICO_Team == proto::TEAM_ENEMY && def->DeathSound == "hero_death"; // that sound is for own losses
    Play(army, isRival ? "enemy_death" : def->DeathSound, kLeader);
}
void ArmySounds::LeaderCheers(const Army& army)
{
    if (const HeroDef* def = DefOf(army)) Play(army, def->VictorySound, kLeader);
}

} // namespace kelmor
