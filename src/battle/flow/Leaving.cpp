#include "battle/Battle.h"
#include "battle/CombatCommandSender.h"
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
bool IsLearned(const Setting<std::string>& node)
{
    return !Battle::Current().mode->isLearned || CampaignRecords::IsCampaignFinished(node.Get());
}
} // namespace

bool CombatMgr::CanRetreat() const { return Battle::Current().mode->mayRetreat && IsLearned(kRetreatUnlock); }
bool CombatMgr::CanAutoBattleMode() const { return IsLearned(kAutoUnlock); }

void CombatMgr::Retreat()
{
    if (IsInCombat()) BattleMgr::SetRetreat();
}

float CombatMgr::PvpTimer() const { return m_timeOutAt - CombatTimebase::TotalTime(); }
bool CombatMgr::IsTimeOut() const { return Battle::Current().timeLimit > 0 && PvpTimer() <= 0; }

void CombatMgr::AbortCombat()
{
    CombatCommandSender::Close();
    m_sm->Transition(kIdle);
    CombatObjMgr::Clear();
}

void CombatMgr::Leave()
{
    AbortCombat();
    SwitchOut();
}

} // namespace kelmor
