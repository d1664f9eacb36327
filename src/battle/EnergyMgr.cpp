#include "battle/EnergyMgr.h"

#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/CommandBase.h"
#include "battle/CommandRunner.h"
#include "battle/ICombatObject.h"
#include "config/Configurations.h"
#include "config/Session.h"
#include "engine/Log.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<float> kMax{"MaxPlayerEnergy", 0};
const Setting<float> kThreeArmies{"3ArmyEnergyTickBoost%", 0}, kFourArmies{"4ArmyEnergyTickBoost%", 0};

struct State
{
    EnergyMgr friends, enemies;
    Event<float, float> onChanged;
};
Session<State> s;

void Tell() { s->onChanged(s->friends.CurrentEnergy(), EnergyMgr::MaxEnergy()); }

void Spend(const CommandBase& command, const CombatCommandArmyRemoveEnergy& spent)
{
    if (!Battle::Current().isReplay) EnergyMgr::Of(spent.team).Remove(static_cast<float>(spent.amount), spent.tag);
    if (ICombatObject* fighter = CombatObjMgr::GetCalcAttacker(command.ArmyId)) fighter->ICO_OnEnergySpent(spent.amount);
    if (spent.team == TEAM_FRIEND) Tell();
}
const CommandKind s_spend{COMBAT_COMMAND_ARMY_REMOVE_ENERGY, "CommandArmyRemoveEnergy", CombatCommandBody::cmdArmyRemoveEnergy,
                          &Spend};
} // namespace

EnergyMgr& EnergyMgr::Of(Team team) { return team == TEAM_FRIEND ? s->friends : s->enemies; }
float EnergyMgr::MaxEnergy() { return kMax; }
Event<float, float>& EnergyMgr::onEnergyChanged() { return s->onChanged; }

void EnergyMgr::ResetBoth()
{
    s->friends = {};
    s->enemies = {};
}

float EnergyMgr::GetEnergyRateAdjustment(Team team)
{
    const int armies = CombatObjMgr::GetTeamCount(team);
    if (armies <= 3) return kThreeArmies;
    return armies == 4 ? kFourArmies : 0.0f;
}

void EnergyMgr::RestoreEnergy(Team team, float amount)
{
    Of(team).AddEnergy(amount);
    if (team == TEAM_FRIEND) Tell();
}

void EnergyMgr::Update()
{
    if (Battle::Current().isOver) return;
    const bool isReplay = Battle::Current().isReplay;
    float friends = 0, enemies = 0;
    const float step = CombatTimebase::DeltaTime();
    const float ours = GetEnergyRateAdjustment(TEAM_FRIEND), theirs = GetEnergyRateAdjustment(TEAM_ENEMY);
    for (ICombatObject* fighter : CombatObjMgr::GetFighters()) {
        if (!fighter->ICO_IsAlive()) continue;
        const float made = fighter->ICO_Stats.EnergyGenRate() * step;
        const bool isFriend = fighter->ICO_Team == TEAM_FRIEND;
        if (!isFriend && fighter->ICO_Team != TEAM_ENEMY) continue;
        const float gain = made + (isFriend ? ours : theirs) / 100 * made;
        fighter->ICO_CombatStats.EnergyGenerated += gain;
        (isFriend ? friends : enemies) += gain;
    }
    // A replay always has enough energy, because the log only contains abilities that were paid for.
    s->friends.AddEnergy(isReplay ? MaxEnergy() : friends);
    s->enemies.AddEnergy(isReplay ? MaxEnergy() : enemies);
    Tell();
}

void EnergyMgr::AddEnergy(float amount)
{
    m_currentEnergy = std::clamp(m_currentEnergy + amount, 0.0f, std::max(MaxEnergy(), 0.0f));
}

int EnergyMgr::Reserve(float amount)
{
    if (Battle::Current().isReplay) return -1;
    Deduct(amount);
    m_reservationTags.insert(m_currentTag);
    return m_currentTag++;
}

void EnergyMgr::Remove(float amount, int tag)
{
    if (m_reservationTags.erase(tag) == 0) Deduct(amount);
}

void EnergyMgr::Deduct(float amount)
{
    if (amount > m_currentEnergy)
        LogError("EnergyMgr:  Attempt to reserve more energy than is available. ({} reserved, {} available)", amount,
                 m_currentEnergy);
    m_currentEnergy = std::max(m_currentEnergy - amount, 0.0f);
}

} // namespace kelmor
