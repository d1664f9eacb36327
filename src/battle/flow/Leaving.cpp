#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/Modes.h"
#include "battle/flow/BattleMgr.h"
#include "battle/flow/CombatMgr.h"
#include "battle/flow/CombatStates.h"
#include "config/Configurations.h"
#include "core/Nodes.h"
#include "player/CampaignRecords.h"

// Out of a battle, in time or before it.
namespace kelmor
{
using namespace proto;

namespace
{
const Setting<std::string> kRetreatUnlock{"PveRetreatUnlock", ""}, kAutoUnlock{"AutoBattleUnlock", ""};
bool IsOfCampaign() { return Battle::Current().mode->mode == BATTLE_MODE_CAMPAIGN; }
} // namespace

bool CombatMgr::CanRetreat() const { return !IsOfCampaign() || CampaignRecords::IsCampaignFinished(kRetreatUnlock.Get()); }
bool CombatMgr::CanAutoBattleMode() const { return !IsOfCampaign() || CampaignRecords::IsCampaignFinished(kAutoUnlock.Get()); }

void CombatMgr::Retreat()
{
    if (IsInCombat()) BattleMgr::SetRetreat();
}

float CombatMgr::PvpTimer() const { return m_timeOutAt - CombatTimebase::TotalTime(); }
bool CombatMgr::IsTimeOut() const { return Battle::Current().timeLimit > 0 && PvpTimer() <= 0; }

void CombatMgr::AbortCombat()
{
    m_sm->Transition(kIdle);
    CombatObjMgr::Clear();
}

void CombatMgr::Leave()
{
    AbortCombat();
    SwitchOut();
}

} // namespace kelmor
