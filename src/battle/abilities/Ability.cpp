#include "battle/abilities/Ability.h"

#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/CommandRunner.h"
#include "battle/EnergyMgr.h"
#include "battle/Post.h"
#include "battle/abilities/AbilityEffects.h"
#include "battle/abilities/AbilityManager.h"
#include "battle/abilities/AbilityQueue.h"
#include "battle/abilities/BuffManager.h"
#include "config/Configurations.h"
#include "config/Session.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Numbers.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<float> kCooldownReduction{"CooldownReductionModifier", 1}, kSpeedup{"AbilitySpeedupFactor", 1};
Session<Event<bool>> s_onPresentation;

void Tell(const ICombatObject& owner, CombatNews::What what, const AbilityData& ability)
{
    CombatObjMgr::onNews()({.army = owner.ICO_Id, .what = what, .ability = ability.Name});
}
} // namespace

IAbilityCamera* IAbilityCamera::s_current = nullptr;

Event<bool>& Ability::OnPresentation() { return *s_onPresentation; }

bool Ability::IsReady() const
{
    return m_owner && m_cast == Cast::None && GetCooldownElapsed() >= GetCooldown() &&
           EnergyMgr::Of(m_owner->ICO_Team).CurrentEnergy() >= static_cast<float>(m_data->EnergyCost);
}

bool Ability::CanBegin() const
{
    return IsReady() && !m_owner->ICO_Stats.IsStunned() && !m_owner->ICO_Stats.IsSlienced() &&
           (AiHasTarget || !m_data->RequiresTarget);
}

float Ability::GetCooldown() const
{
    if (!m_owner) return 0;
    const float forEnemies = Battle::Current().enemyCooldown;
    if (forEnemies > 0 && m_owner->ICO_Team == TEAM_ENEMY && !m_data->IsBasicAttack()) return forEnemies;
    return m_data->IsBasicAttack() ? m_owner->ICO_Stats.BasicAttackCycleTime() : m_data->Cooldown * m_cooldownFactor;
}

float Ability::GetCooldownElapsed() const { return m_hasStarted ? CommandRunner::GetTime() - m_startTime : GetCooldown(); }

// Starts the cooldown, changed by bonuses of the hero's side. If the ability is used within a few frames after the last
// cooldown, the new one counts from the end of the last. Otherwise armies would strike less often at a low frame rate.
void Ability::BeginCooldown()
{
    constexpr float kAtOnce = 3; // frames
    const float now = CommandRunner::GetTime(), ready = m_startTime + GetCooldown();
    const bool isAtOnce = m_hasStarted && ready <= now && now - ready < kAtOnce * static_cast<float>(Clock::Frame());
    m_hasStarted = true;
    m_startTime = isAtOnce ? ready : now;
    float percent = 0;
    for (const ICombatObject* fighter : CombatObjMgr::GetFighters())
        if (fighter->ICO_IsAlive() && fighter->ICO_Team == m_owner->ICO_Team) percent += fighter->ICO_Stats.CooldownReduction();
    const float reduction = std::clamp(percent / 100 * kCooldownReduction, -1.0f, 1.0f);
    m_cooldownFactor = reduction >= 0 ? 1 / (1 + reduction) : 1 - reduction;
}

void Ability::ReserveEnergyCost()
{
    m_energyTag = EnergyMgr::Of(m_owner->ICO_Team).Reserve(static_cast<float>(m_data->EnergyCost));
    if (m_energyTag != -1) m_cast = Cast::Waiting;
}
void Ability::RestoreEnergyCost()
{
    if (std::exchange(m_energyTag, -1) != -1)
        EnergyMgr::RestoreEnergy(m_owner->ICO_Team, static_cast<float>(m_data->EnergyCost));
}
void Ability::SpendEnergy()
{
    Post::RemoveEnergy(m_owner->ICO_Id, m_owner->ICO_Team, m_data->EnergyCost, std::exchange(m_energyTag, -1));
}

void Ability::PayHealth() const
{
    if (!m_owner || !(m_data->HealthCostPercent > 0)) return;
    ArmyStats& stats = m_owner->ICO_Stats;
    const int cost = Truncate(m_data->HealthCostPercent / 100 * static_cast<float>(stats.CurrentHp()));
    stats.SetCurrentHp(std::max(stats.CurrentHp() - cost, 1));
}

int Ability::MakePayload(const AbilityDataPayload& row, int level, bool isProc)
{
    return AbilityManager::Make({.SequenceNumber = m_firings,
                                 .AbilityLevel = level,
                                 .ability = m_data,
                                 .row = &row,
                                 .Owner = m_owner,
                                 .PrimaryTarget = m_target,
                                 .IsProc = isProc});
}

// The hero's buffs may replace payloads or add new ones.
void Ability::CreatePayloads()
{
    const bool isBasic = m_data->IsBasicAttack();
    std::vector<Buff*> buffs;
    BuffManager::GetBuffsOnTarget(m_owner->ICO_Id, buffs);
    struct Entry
    {
        const AbilityDataPayload* row;
        int level;
    };
    std::vector<Entry> instead, added;
    for (Buff* buff : buffs) {
        if (const auto* row = buff->GetProcPayload(isBasic ? ABPA_ReplaceDefault : ABPA_ReplaceActive))
            instead.push_back({row, buff->AbilityLevel});
        if (const auto* row = buff->GetProcPayload(isBasic ? ABPA_AugmentDefault : ABPA_AugmentActive))
            added.push_back({row, buff->AbilityLevel});
    }
    if (instead.empty())
        for (const AbilityDataPayload* row : m_data->Payloads) m_pending.push_back(MakePayload(*row, m_level, false));
    for (const auto* entries : {&instead, &added})
        for (const Entry& entry : *entries) m_pending.push_back(MakePayload(*entry.row, entry.level, true));
}

bool Ability::Start(ICombatObject* target)
{
    isHeld = false;
    if (!m_owner || IsRunning()) return false;
    if (IsPassive()) {
        LogWarning("Attempt to fire passive ability {} with Start().  Use StartPassive() for passives.  Start() call ignored",
                   m_data->Name);
        return false;
    }
    if (m_data->RequiresTarget && !target) {
        LogWarning("Attempt to fire ability {} which requires a target with a null target.  Ability.Start() aborted.",
                   m_data->Name);
        Cancel();
        return false;
    }
    m_target = target;
    SpendEnergy();
    m_cast = Cast::Running;
    ++m_firings;
    BeginCooldown();
    m_flankBonus = m_data->IsBasicAttack() ? m_owner->ICO_FlankBonusClear() : FLANK_BONUS_NONE;
    CreatePayloads();
    if (m_data->HasPresentation && !Battle::Current().catchingUp && !CombatTimebase::CombatPaused()) {
        m_cast = Cast::Shown;
        CombatTimebase::PauseCombat();
        if (m_data->EnablePresentationSpeedup) CombatTimebase::RequestSpeedup(kSpeedup);
        Targets targets;
        for (const int id : m_pending) AbilityManager::GetPreCalculatedTargets(id, targets);
        if (IAbilityCamera::s_current) IAbilityCamera::s_current->Begin(*m_owner, *m_data->FXPack, targets);
        OnPresentation()(true);
    }
    Tell(*m_owner, CombatNews::Ability, *m_data);
    return true;
}

void Ability::StartPassive()
{
    if (!m_owner) return;
    if (!IsPassive())
        return LogWarning("Attempt to fire non-passive ability {} with StartPassive().  Use Start() for non-passives.  "
                          "StartPassive() call ignored.",
                          m_data->Name);
    SpendEnergy();
    ++m_firings;
    BeginCooldown();
    for (const AbilityDataPayload* row : m_data->Payloads) AbilityManager::Activate(MakePayload(*row, m_level, false));
}

void Ability::Execute()
{
    if (!IsRunning()) return;
    EndStart();
    if (!m_owner) return;
    Tell(*m_owner, CombatNews::AbilityExecuted, *m_data);
    for (const int id : std::exchange(m_pending, {})) AbilityManager::Activate(id, m_flankBonus);
}

void Ability::Cancel()
{
    if (IsRunning() && m_owner) AbilityEffects::BreakOff(m_owner->ICO_Id);
    isHeld = false;
    for (const int id : std::exchange(m_pending, {})) AbilityManager::Remove(id);
    if (m_owner) RestoreEnergyCost();
    EndStart();
}

void Ability::EndStart()
{
    const Cast before = std::exchange(m_cast, Cast::None);
    if (before == Cast::None || before == Cast::Waiting) return;
    std::function<void()> tellNext = [] {};
    if (!m_data->IsBasicAttack() && m_owner && m_owner->ICO_Team == TEAM_FRIEND)
        tellNext = [id = m_owner->ICO_Id] {
            if (AbilityQueue::IsQueued(id)) AbilityQueue::OnStartComplete(id);
        };
    if (before != Cast::Shown) return tellNext();
    CombatTimebase::UnpauseCombat();
    if (m_data->EnablePresentationSpeedup) CombatTimebase::SpeedupFinish(false);
    const auto isBack = [tellNext] {
        OnPresentation()(false);
        tellNext();
    };
    IAbilityCamera::s_current ? IAbilityCamera::s_current->End(isBack) : isBack();
}

ICombatObject* Ability::GetOverrideTarget() const
{
    for (const int id : m_pending) {
        const AbilityPayload* payload = AbilityManager::GetPayload(id);
        if (!payload || !payload->row->FaceTarget) continue;
        Targets targets;
        AbilityManager::GetPreCalculatedTargets(id, targets);
        if (!targets.empty()) return targets.front().Get();
    }
    return nullptr;
}

} // namespace kelmor
