#include "battle/Battle.h"
#include "battle/CombatCommandSender.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/CommandRunner.h"
#include "battle/Modes.h"
#include "battle/Ways.h"
#include "battle/flow/BattleMgr.h"
#include "battle/flow/CombatMgr.h"
#include "battle/flow/CombatStates.h"
#include "battle/flow/OwnRules.h"
#include "battle/flow/Replays.h"
#include "config/Configurations.h"
#include "config/Deadline.h"
#include "core/Ask.h"
#include "core/Lessons.h"
#include "player/CampaignRecords.h"

// Out of a battle, in time or before it.
namespace kelmor
{
using namespace proto;

namespace
{
const Setting<std::string> kRetreatUnlock{"PveRetreatUnlock", ""}, kAutoUnlock{"AutoBattleUnlock", ""},
    k2XUnlock{"2XBattleUnlock", ""};
bool IsLearned(const Setting<std::string>& node)
{
    return !Battle::Current().mode->isLearned || CampaignRecords::IsCampaignFinished(node.Get());
}
} // namespace

bool CombatMgr::CanRetreat() const
{
    const Battle& battle = Battle::Current();
    return battle.isReplay || (battle.mode->mayRetreat && battle.mode->end != EndRule::Never && IsLearned(kRetreatUnlock));
}
bool CombatMgr::NotRetreatConfirm() const
{
    const Battle& battle = Battle::Current();
    const auto isFree = BattleModeFeature::Of(battle.mode->mode).isFree;
    return battle.isTest || battle.isTestOfAll || (isFree && isFree(battle));
}
bool CombatMgr::CanAutoBattleMode() const { return !Battle::Current().isReplay && IsLearned(kAutoUnlock); }
bool CombatMgr::Can2XBattle() const { return CampaignRecords::IsCampaignFinished(k2XUnlock.Get()); }

void CombatMgr::Retreat()
{
    if (Battle::Current().isReplay) return Leave();
    if (IsInCombat()) BattleMgr::SetRetreat();
}

float CombatMgr::PvpTimer() const
{
    const Battle& battle = Battle::Current();
    const float own = m_timeOutAt - CombatTimebase::TotalTime();
    const auto until = battle.mode && !battle.isReplay ? BattleModeFeature::Of(battle.mode->mode).fightUntil : nullptr;
    const Deadline end = until ? until(battle) : Deadline();
    return end ? std::min(own, static_cast<float>(end.Remaining())) : own;
}
bool CombatMgr::IsTimeOut() const { return Battle::Current().timeLimit > 0 && PvpTimer() <= 0; }

void CombatMgr::AbortCombat()
{
    if (IsInDeploy()) OnDeploying(false);
    CombatCommandSender::Close(); // without a result: the commands sent so far remain valid
    if (const int caster = CombatTimebase::Owner(); caster != -1) CombatTimebase::ReleaseOwn(caster);
    m_sm->Transition(kIdle);
    Battle::Current().rules = nullptr;
    Battle::Current().isDefence = false;
    CombatObjMgr::Clear();
    CommandRunner::Clear();
}

void CombatMgr::Leave()
{
    const auto replay = Battle::Current().replay;
    if (replay && replay->leadsBack) return Leave(BattleWay());
    if (replay && replay->info && replay->info->way) return Leave(*replay->info->way);
    Leave(WayOf(Battle::Current(), m_result));
}

void CombatMgr::Leave(BattleWay way)
{
    const bool hasBegun = !IsInDeploy() && !m_sm->IsState(kStartBattle), isDefence = Battle::Current().isDefence;
    AbortCombat();
    if (HandleWaittingTask()) return; // the waiting battle starts instead
    Follow(std::move(way));
    if (hasBegun) return Lessons::Trigger(TutorialEventTrigger::CombatResultConfirm);
    if (!isDefence) return Lessons::Trigger(TutorialEventTrigger::DeployExit);
    m_draft.reset();
    if (ClientContext::Instance().GetStackTopType() == ContextNodeType::PvpSetup)
        Lessons::Add(TutorialEventCondition::In_PvpBuilding);
}

// Returns to the screen from which the battle was requested, usually the team.
void CombatMgr::AbortDeploy() { Leave(BattleWay{}); }

void CombatMgr::GiveUp(const Text& why)
{
    Notice("ERROR/EXCEPTION_TITLE", why, {.yes = "OKAY"});
    Leave();
}

} // namespace kelmor
