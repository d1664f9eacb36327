#include "battle/ai/ArmyAI.h"

#include "battle/AbilityQueue.h"
#include "battle/Battle.h"
#include "battle/Battlefield.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/Post.h"

namespace kelmor
{
namespace
{
constexpr float kNewWay = 0.25f; // seconds

void ThinkAll()
{
    if (Battle::Current().isReplay) return;
    for (ArmyAI* mind : std::vector(CombatObjMgr::GetAllAIs()))
        if (mind->IsRunning()) mind->Think();
}
const BattleWork s_work{BattleStep::Minds, &ThinkAll};

void TriggerActive(int armyId)
{
    if (ArmyAI* mind = CombatObjMgr::GetAI(armyId)) mind->TriggerActiveAbility();
}
const bool s_fires = (AbilityQueue::fire = &TriggerActive, true);
} // namespace

static std::vector<ICombatObject*> EnemiesOf(const Army& army)
{
    std::vector<ICombatObject*> enemies;
    for (ICombatObject* fighter : CombatObjMgr::GetFighters())
        if (fighter->ICO_IsAlive() && Battlefield::IsEnemy(army.ICO_Team, fighter->ICO_Team)) enemies.push_back(fighter);
    return enemies;
}

ICombatObject* ArmyAI::FirstTarget(const Army& army)
{
    std::vector<ICombatObject*> enemies = EnemiesOf(army);
    const auto away = [&](const ICombatObject* enemy) { return std::abs(enemy->ICO_DeployRow() - army.ICO_DeployRow()); };
    int least = 100;
    for (const ICombatObject* enemy : enemies) least = std::min(least, away(enemy));
    std::erase_if(enemies, [&](const ICombatObject* enemy) { return away(enemy) > least; });
    return Battlefield::GetClosestTarget(enemies, army.Position());
}

void ArmyAI::Victory()
{
    Post::Victory(MyArmy->ICO_Id);
    m_isRunning = false;
}

void ArmyAI::Retreat() { m_isRunning = false; }

void ArmyAI::Think()
{
    if (!MyArmy) return;
    Army& army = *MyArmy;
    if (army.ICO_Stats.CurrentHp() <= 0) {
        Post::Die(army.ICO_Id);
        m_isRunning = false;
        return;
    }
    m_wayLeft -= CombatTimebase::DeltaTime();
    if (army.ICO_Stats.IsStunned()) return;
    if (std::exchange(m_wantsActiveAbility, false)) return Post::FireAbility(army.ICO_Id, proto::AS_Active);
    if (army.IsCasting()) return;

    Army* target = army.CurrentTarget.Get();
    if (!target || !target->IsAlive()) {
        const bool isFirst = !std::exchange(m_hasFought, true);
        const ICombatObject* nearest =
            isFirst ? FirstTarget(army) : Battlefield::GetClosestTarget(EnemiesOf(army), army.Position());
        if (!nearest) return;
        // Whoever finds nobody in his row falls on the next one from the side.
        const bool isFlank = isFirst && nearest->ICO_DeployRow() != army.ICO_DeployRow() && army.IsFlankEnabled();
        return Post::SetArmyTarget(army.ICO_Id, nearest->ICO_Id, 0,
                                   isFlank ? proto::COMBAT_PAIR_FLANK : proto::COMBAT_PAIR_NONE);
    }
    const float reach = std::max(army.ICO_Stats.AttackRange(), army.Width() + 1.2f);
    const bool isInReach = Battlefield::IsWithinRange(army.Position(), target->Position(), reach);
    if (army.ActiveAbility()) army.ActiveAbility().AiHasTarget = isInReach;
    if (!isInReach) {
        if (m_wayLeft > 0) return;
        m_wayLeft = kNewWay;
        Post::MoveToPoint(army.ICO_Id, target->Position());
    } else if (!CombatTimebase::CombatPaused() && army.DefaultAbility().IsReady()) {
        Post::FireAbility(army.ICO_Id, proto::AS_Default);
    }
}

} // namespace kelmor
