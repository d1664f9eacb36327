#include "battle/abilities/BuffManager.h"

#include "battle/Battle.h"
#include "battle/CombatCalculator.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/CommandBase.h"
#include "battle/Post.h"
#include "battle/abilities/AbilityIds.h"
#include "battle/abilities/AbilityManager.h"
#include "config/Session.h"
#include "engine/Find.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "ui/UIUtility.h"

#include <algorithm>
#include <memory>

namespace kelmor
{
using namespace proto;

namespace
{
struct State
{
    std::vector<std::unique_ptr<Buff>> buffs; // in the order in which they came
    std::vector<std::unique_ptr<Buff>> added; // since the last frame
    AbilityIdMgr ids;
    std::vector<BuffManager::Death> deaths;
    std::vector<int> dead;
};
Session<State> s;
const BattleWork s_work{BattleStep::Buffs, &BuffManager::Update, &BuffManager::Reset};

void NoteDeaths()
{
    for (const ICombatObject* fighter : CombatObjMgr::GetFighters()) {
        if (fighter->ICO_IsAlive() || Contains(s->dead, fighter->ICO_Id)) continue;
        s->dead.push_back(fighter->ICO_Id);
        const AbilityData* ability = fighter->ICO_LastAttackData;
        s->deaths.push_back({.team = fighter->ICO_Team,
                             .attacker = fighter->ICO_LastAttacker,
                             .byAbility = ability && !ability->IsBasicAttack(),
                             .triggersBuffs = fighter->ICO_TriggersEnemyDeathBuff()});
    }
}

// ---- commands

// In a live battle the buff already exists; in a replay it is created here.
Buff* Known(const CombatCommandArmyTakeBuff& taken, ICombatObject& initiator, ICombatObject& target)
{
    if (Buff* known = BuffManager::GetBuff(taken.buffId)) return known;
    const AbilityDataBehavior& row = AbilityDataBehavior::GetAbilityDataBehavior(taken.behaviorName);
    if (!row.IsBuffType()) return nullptr;
    s->buffs.push_back(std::make_unique<Buff>(taken.buffId, AbilityData::GetAbilityData(taken.abilityName), row,
                                              taken.abilityLevel, 0, initiator, target));
    s->buffs.back()->state = Buff::State::Active;
    return s->buffs.back().get();
}

void TakeBuff(const CommandBase& command, const CombatCommandArmyTakeBuff& taken)
{
    ICombatObject* target = CombatObjMgr::GetCalcAttacker(command.ArmyId);
    ICombatObject* initiator = CombatObjMgr::GetCalcAttacker(taken.attackerId);
    Buff* known = target && initiator ? Known(taken, *initiator, *target) : nullptr;
    if (!known) return;
    Buff& buff = *known;
    const float value = CombatCalculator::CalculateBuff(
        {.attacker = *initiator, .target = *target, .ability = buff.ability, .behavior = buff.row, .level = buff.AbilityLevel});
    target->ICO_Stats.RegisterBuff(buff.Id,
                                   {.attackerId = initiator->ICO_Id,
                                    .abilityName = buff.ability.Name,
                                    .behaviorName = buff.row.Name,
                                    .isStackable = buff.row.IsStackable,
                                    .type = buff.row.Type},
                                   buff.row.BuffStat, value);
    buff.Show(target->ICO_IsAlive());
}

void RemoveBuff(const CommandBase& command, const CombatCommandArmyRemoveBuff& removed)
{
    if (ICombatObject* target = CombatObjMgr::GetCalcAttacker(command.ArmyId)) target->ICO_Stats.RemoveBuff(removed.buffId);
    Buff* buff = BuffManager::GetBuff(removed.buffId);
    if (!buff) return;
    buff->state = Buff::State::Done;
    buff->Show(false);
}

void EnableProc(const CommandBase&, const CombatCommandArmyEnableProcPayload& enabled)
{
    Buff* buff = BuffManager::GetBuff(enabled.buffId);
    if (!buff) return;
    if (buff->row.PayloadAction != ABPA_DirectFire) {
        buff->payloadReady = true;
        return;
    }
    const AbilityDataPayload* row = buff->row.ProcPayload();
    if (row && buff->initiator && buff->target)
        AbilityManager::Activate(AbilityManager::Make({.AbilityLevel = buff->initiator->ICO_GetAbilityLevel(buff->ability.Name),
                                                       .ability = &buff->ability,
                                                       .row = row,
                                                       .Owner = buff->initiator,
                                                       .PrimaryTarget = buff->target,
                                                       .IsProc = true}));
    buff->ResetProcTrigger();
}

void DisableProc(const CommandBase&, const CombatCommandArmyDisableProcPayload& disabled)
{
    Buff* buff = BuffManager::GetBuff(disabled.buffId);
    if (!buff) return;
    buff->payloadReady = false;
    buff->ResetProcTrigger();
}

void RemoveSome(int armyId, bool debuffs, bool onlyOne)
{
    for (const auto& buff : s->buffs) {
        if (buff->TargetId != armyId || buff->row.IsDeBuff() != debuffs || !buff->row.AllowCleanseOrPurge || !buff->IsActive())
            continue;
        buff->Disable();
        if (onlyOne) return;
    }
}
void TakeCleanse(const CommandBase& command, const CombatCommandTakeCleanse& cleanse)
{
    const AbilityPayloadBehaviorType type = cleanse.cleanseType;
    if (type != APBT_Cleanse && type != APBT_CleanseOne) return LogError("Invalid cleanse type {}", EnumName(type));
    RemoveSome(command.ArmyId, true, type == APBT_CleanseOne);
}
void TakePurge(const CommandBase& command, const CombatCommandTakePurge& purge)
{
    const AbilityPayloadBehaviorType type = purge.purgeType;
    if (type != APBT_Purge && type != APBT_PurgeOne) return LogError("Invalid purge type {}", EnumName(type));
    RemoveSome(command.ArmyId, false, type == APBT_PurgeOne);
}

const CommandKind s_kinds[]{
    {COMBAT_COMMAND_ARMY_TAKE_BUFF, "CommandArmyTakeBuff", CombatCommandBody::cmdArmyTakeBuff, &TakeBuff},
    {COMBAT_COMMAND_ARMY_REMOVE_BUFF, "CommandArmyRemoveBuff", CombatCommandBody::cmdArmyRemoveBuff, &RemoveBuff},
    {COMBAT_COMMAND_ARMY_ENABLE_PROCPAYLOAD, "CommandArmyEnableProcPayload", CombatCommandBody::cmdArmyEnableProcPayload,
     &EnableProc},
    {COMBAT_COMMAND_ARMY_DISABLE_PROCPAYLOAD, "CommandArmyDisableProcPayload", CombatCommandBody::cmdArmyDisableProcPayload,
     &DisableProc},
    {COMBAT_COMMAND_TAKE_CLEANSE, "CommandArmyTakeCleanse", CombatCommandBody::cmdArmyTakeCleanse, &TakeCleanse},
    {COMBAT_COMMAND_TAKE_PURGE, "CommandArmyTakePurge", CombatCommandBody::cmdArmyTakePurge, &TakePurge},
};
} // namespace

// ---- one buff

Buff::Buff(int id, const AbilityData& ability, const AbilityDataBehavior& row, int level, int payloadId,
           ICombatObject& initiator, ICombatObject& target)
    : Id(id), ability(ability), row(row), AbilityLevel(level), initiator(initiator), target(target), TargetId(target.ICO_Id),
      trigger(row.BuffTrigger, initiator, target, payloadId, row.GetBuffTriggerParamFloat(level, &target.ICO_Stats),
              row.BuffTriggerParamString, false),
      proc(row.ProcTrigger, initiator, target, payloadId, row.GetProcTriggerParam(level, &target.ICO_Stats),
           row.BuffTriggerParamString, row.ProcRetriggerable),
      duration(row.GetBuffDuration(level, &initiator.ICO_Stats))
{}

void Buff::Show(bool isSeen)
{
    if (std::exchange(isShown, isSeen) != isSeen)
        CombatObjMgr::onNews()({.army = TargetId,
                                .what = isSeen ? CombatNews::Buff : CombatNews::BuffEnded,
                                .amount = Id,
                                .ability = ability.Name});
}

std::string Buff::LocalizeBuffStatForHud(AbilityBuffStat stat)
{
    static constexpr std::pair<AbilityBuffStat, const char*> kTexts[]{
        {ABU_PhysPwr, "COMBAT/BUFF_STAT_PHYSICAL_POWER"},
        {ABU_PhysPen, "COMBAT/BUFF_STAT_PHYSICAL_PEN"},
        {ABU_PhysDef, "COMBAT/BUFF_STAT_PHYSICAL_DEFENSE"},
        {ABU_MagPwr, "COMBAT/BUFF_STAT_MAGICAL_POWER"},
        {ABU_MagPen, "COMBAT/BUFF_STAT_MAGICAL_PEN"},
        {ABU_MagDef, "COMBAT/BUFF_STAT_MAGICAL_DEFENSE"},
        {ABU_MaxHp, "COMBAT/BUFF_STAT_MAX_HP"},
        {ABU_Speed, "COMBAT/BUFF_STAT_SPEED"},
        {ABU_EnergyGenRate, "COMBAT/BUFF_STAT_ENERGY_TICK_TIME"},
        {ABU_CriticalChance, "COMBAT/BUFF_STAT_CRIT_CHANCE"},
        {ABU_CriticalBonus, "COMBAT/BUFF_STAT_CRIT_BONUS"},
        {ABU_BasicAttackDamage, "COMBAT/BUFF_STAT_BASIC_ATTACK_DAMAGE"},
        {ABU_BasicAttackCycleTime, "COMBAT/BUFF_STAT_BASIC_ATTACK_CYCLE_TIME"},
        {ABU_DamageShield, "COMBAT/BUFF_STAT_DAMAGE_SHIELD"},
        {ABU_LifeSteal, "COMBAT/BUFF_STAT_LIFESTEAL"},
        {ABU_Resilience, "COMBAT/BUFF_STAT_RESILIENCE"},
        {ABU_DamageShieldUnpenetrate, "COMBAT/BUFF_STAT_DAMAGE_SHIELD_UNPENETRATE"},
    };
    const auto* text = std::ranges::find(kTexts, stat, &std::pair<AbilityBuffStat, const char*>::first);
    return text == std::end(kTexts) ? std::string() : UIUtility::GetLocal(text->second);
}

void Buff::Activate()
{
    if (state != State::Waiting) return;
    state = State::Active;
    Post::TakeBuff(TargetId, {.buffId = Id,
                              .attackerId = initiator ? initiator->ICO_Id : -1,
                              .abilityName = ability.Name,
                              .behaviorName = row.Name,
                              .abilityLevel = AbilityLevel});
}

void Buff::Disable()
{
    if (!IsActive()) return;
    state = State::Ending;
    Post::RemoveBuff(TargetId, Id);
}

void Buff::CheckTrigger()
{
    if (row.BuffTrigger == ABTT_None) return Activate();
    if (row.BuffTrigger == ABTT_Invalid || row.BuffTriggerAction == ABTA_Invalid) return;
    const bool holds = trigger.TriggerActive(), enables = row.BuffTriggerAction == ABTA_Enable;
    if (holds == enables) return Activate();
    if (!enables) Disable();
}

void Buff::ResetProcTrigger()
{
    proc.Reset();
    proc.isEnabled = true;
}

void Buff::CheckProcTrigger()
{
    if (!HasProcTrigger()) return;
    proc.Update();
    if (!proc.TriggerActive()) return;
    proc.isEnabled = false; // until its command has run
    Post::EnableProcPayload(initiator ? initiator->ICO_Id : -1, Id);
}

const AbilityDataPayload* Buff::GetProcPayload(AbilityPayloadAction action)
{
    if (!HasProcTrigger() || state == State::Done) return nullptr;
    CheckProcTrigger();
    if (payloadReady && row.PayloadAction == action) {
        Post::DisableProcPayload(initiator ? initiator->ICO_Id : -1, Id);
        return row.ProcPayload();
    }
    proc.Rearm();
    return nullptr;
}

void Buff::Update(float step)
{
    if (state >= State::Ending) return;
    if (!target || !target->ICO_IsAlive()) {
        Disable();
        if (state == State::Waiting) state = State::Done;
        return;
    }
    trigger.Update();
    CheckTrigger();
    if (!IsActive()) return;
    CheckProcTrigger();
    if (row.IsBuffPersistent()) return;
    activeTime += step;
    if (duration <= activeTime) Disable();
}

// ---- all of them

void BuffManager::AddBuff(const AbilityPayload& payload, const AbilityDataBehavior& row, ICombatObject& target)
{
    if (Battle::Current().isReplay || Battle::Current().isOver || !payload.Owner) return;
    const int id = s->ids.GetId(payload.Owner->ICO_Id, payload.Owner->ICO_Team);
    s->added.push_back(
        std::make_unique<Buff>(id, *payload.ability, row, payload.AbilityLevel, payload.Id, *payload.Owner, target));
    s->added.back()->look = payload.row->FXPack;
}

Buff* BuffManager::GetBuff(int id)
{
    const auto* found = FindIn(s->buffs, id, &Buff::Id);
    return found ? found->get() : nullptr;
}

bool BuffManager::CheckBuffExist(int armyId, AbilityBuffStat stat)
{
    return std::ranges::any_of(s->buffs, [&](const auto& buff) {
        return buff->TargetId == armyId && buff->row.BuffStat == stat && buff->state != Buff::State::Done;
    });
}

void BuffManager::GetBuffsOnTarget(int armyId, std::vector<Buff*>& buffs)
{
    for (const auto& buff : s->buffs)
        if (buff->TargetId == armyId) buffs.push_back(buff.get());
}

int BuffManager::CountRemovable(int armyId, bool debuffs)
{
    return static_cast<int>(std::ranges::count_if(s->buffs, [&](const auto& buff) {
        return buff->TargetId == armyId && buff->IsActive() && buff->row.AllowCleanseOrPurge && buff->row.IsDeBuff() == debuffs;
    }));
}

void BuffManager::DisableAllBuffs()
{
    for (const auto& buff : s->buffs) buff->Disable();
}

void BuffManager::OnDepleted(int buffId)
{
    if (Buff* buff = GetBuff(buffId)) buff->Show(false);
}

int BuffManager::Count() { return static_cast<int>(s->buffs.size() + s->added.size()); }
std::span<const BuffManager::Death> BuffManager::Deaths() { return s->deaths; }

void BuffManager::Update()
{
    NoteDeaths();
    std::ranges::move(s->added, std::back_inserter(s->buffs));
    s->added.clear();
    const float step = CombatTimebase::DeltaTime();
    if (!Battle::Current().isReplay) // there the log ends them
        for (const auto& buff : s->buffs) buff->Update(step);
    std::erase_if(s->buffs, [](const auto& buff) { return buff->state == Buff::State::Done; });
}

void BuffManager::Reset() { *s = {}; }

} // namespace kelmor
