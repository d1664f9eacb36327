#include "battle/show/BattleSounds.h"

#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/army/Army.h"
#include "battle/army/ArmySounds.h"
#include "battle/flow/SceneInfo.h"
#include "battle/show/BattleAmbienceMgr.h"
#include "battle/show/TroopMovementSoundMgr.h"
#include "collection/abilities/AbilityData.h"
#include "config/Configurations.h"
#include "core/GameModes.h"
#include "platform/Sound.h"
#include "platform/sound/SoundMgr.h"

namespace kelmor
{
namespace
{
const Setting<float> kDelay{"BattleSoundsStartDelay", 1};
const Setting<std::string> kReturnMusic{"BattleReturnMusic", ""};
} // namespace

void BattleSounds::Enable(bool atOnce)
{
    BattleSounds& self = Instance();
    self.m_beginning.Stop();
    if (atOnce)
        self.Begin();
    else
        self.m_beginning = self.BeginLater();
}

Process BattleSounds::BeginLater()
{
    co_await RealSeconds(kDelay);
    Begin();
}

void BattleSounds::Begin()
{
    const std::string music = SceneInfo::GetBattleMusic(Battle::Current());
    if (!music.empty()) PlayMusic(music);
    if (!SoundMgr::Exists()) return;
    On(CombatObjMgr::onNews(), &Self::Hear);
    BattleAmbienceMgr::SetEnabled(true);
    TroopMovementSoundMgr::Enable();
}

void BattleSounds::Disable()
{
    if (!Exists()) return;
    BattleSounds& self = Instance();
    self.m_beginning.Stop();
    self.Off(CombatObjMgr::onNews(), &Self::Hear);
    if (!kReturnMusic->empty() && GameModes::Current() != proto::GAMEMODE_TV) PlayMusic(*kReturnMusic);
    BattleAmbienceMgr::SetEnabled(false);
    TroopMovementSoundMgr::Disable();
}

// Only for instant payloads: projectiles have a sound of their own when they arrive.
void BattleSounds::Hear(const CombatNews& news)
{
    if (news.what != CombatNews::Damage || news.payload.empty()) return;
    if (AbilityDataPayload::GetAbilityDataPayload(news.payload).Delivery != proto::APD_Instant) return;
    if (const Army* army = CombatObjMgr::GetArmy(news.army)) ArmySounds::GetHit(*army);
}

void BattleSounds::Preload(const std::set<std::string, std::less<>>& sounds)
{
    if (!SoundMgr::Exists()) return;
    for (const std::string& sound : sounds) SoundMgr::Preload(sound);
    for (const char* kind : {"infantry", "archer", "cavalry"})
        for (const char* what : {"get_hit", "die_small", "die_medium", "cheer_small"})
            SoundMgr::Preload(std::string("fx_") + kind + "_" + what);
}

} // namespace kelmor
