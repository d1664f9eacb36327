#pragma once

#include "engine/Singleton.h"
#include "platform/sound/Fades.h"

#include <string>

namespace kelmor
{

// The background noise of a battle. The sheet "BattleAmbience" chooses it by the number of living soldiers.
class BattleAmbienceMgr : public Singleton<BattleAmbienceMgr>
{
    PLAIN_COMPONENT(BattleAmbienceMgr)
public:
    static void SetEnabled(bool enabled);
    static std::string SoundFor(int soldiers); // empty if the sheet has no rows
    const LoopingSound& Sound() const { return *m_sound; }

protected:
    void Created() override;
    void Update() override;
    void Disabled() override;

private:
    Ref<LoopingSound> m_sound;
    std::string m_current;
    int m_totalTroop = 0; // as last counted
    double m_nextUpdateTime = 0;
};

} // namespace kelmor
