#include "battle/show/BattleAmbienceMgr.h"

#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/army/Army.h"
#include "config/SheetTable.h"
#include "engine/Engine.h"

namespace kelmor
{
namespace
{
constexpr double UPDATE_INTERVAL = 2; // seconds

struct BattleAmbienceCfg
{
    std::string sound;
    int troopCount = 0; // minimum number of soldiers; in ascending order
};
const SheetTable<BattleAmbienceCfg> s_bands{"BattleAmbience",
                                            [](Columns<BattleAmbienceCfg>& column) {
                                                column("Ambience", &BattleAmbienceCfg::sound).Needed();
                                                column("Troop Num", &BattleAmbienceCfg::troopCount);
                                            },
                                            {.repeated = Repeated::Collect}};
} // namespace

// With fewer soldiers than any row requires, the last row applies.
std::string BattleAmbienceMgr::SoundFor(int soldiers)
{
    const BattleAmbienceCfg *found = nullptr, *last = nullptr;
    for (const BattleAmbienceCfg& band : s_bands) {
        if (band.troopCount <= soldiers) found = &band;
        last = &band;
    }
    return found ? found->sound : last ? last->sound : std::string();
}

void BattleAmbienceMgr::SetEnabled(bool enabled)
{
    if (enabled || Exists()) Instance().GetObject().SetActive(enabled);
}

void BattleAmbienceMgr::Created() { m_sound = GetObject().Add<LoopingSound>(); }

void BattleAmbienceMgr::Update()
{
    if (Clock::Game() <= m_nextUpdateTime || Battle::Current().catchingUp) return; // a sound that starts then isn't heard
    m_nextUpdateTime = Clock::Game() + UPDATE_INTERVAL;
    int soldiers = 0;
    for (const Army* army : CombatObjMgr::GetAllArmies())
        if (army->IsAlive()) soldiers += army->Soldiers.Count();
    if (std::exchange(m_totalTroop, soldiers) == soldiers) return;
    const std::string sound = SoundFor(soldiers);
    if (std::exchange(m_current, sound) != sound) m_sound->Crossfade(sound);
}

void BattleAmbienceMgr::Disabled()
{
    m_sound->Stop();
    m_current.clear();
    m_totalTroop = 0;
    m_nextUpdateTime = 0;
}

} // namespace kelmor
