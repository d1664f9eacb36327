#include "battle/flow/CreateArmy.h"

#include "battle/Battle.h"
#include "battle/Battlefield.h"
#include "battle/CombatObjMgr.h"
#include "battle/Modes.h"
#include "battle/ai/ArmyAI.h"
#include "battle/ai/minds/TowerSM.h"
#include "battle/army/ArmyModels.h"
#include "battle/flow/CombatMgr.h"
#include "engine/Geometry.h"

namespace kelmor
{

Vec3 PlaceOf(proto::Team team, int row, int column)
{
    constexpr float kCell = 8, kBetweenFronts = 36;
    constexpr int kMiddleRow = 2;
    const Vec3 forward = Battlefield::GetMarchDirection(proto::TEAM_FRIEND), aside(forward.z, 0, -forward.x);
    const float back = (kBetweenFronts / 2 + static_cast<float>(column) * kCell) * (team == proto::TEAM_ENEMY ? 1.0f : -1.0f);
    return forward * back + aside * (static_cast<float>(row - kMiddleRow) * kCell);
}

static constexpr int kAlways = -1; // the id of what nobody has placed, and nobody takes away

Army* CreateArmy(const ArmyPlan& plan)
{
    Object& object = Object::Make(plan.hero.info.id);
    object.SetLocalPosition(PlaceOf(plan.team, plan.row, plan.column));
    object.SetLocalRotation(LookAlong(Battlefield::GetMarchDirection(plan.team)));
    Army& army = object.Add<Army>();
    army.CreateArmyFrom(plan.hero, plan.id, plan.team, plan.row, plan.column);
    army.IsBoss = plan.isBoss;
    if (const BattleModeRow* mode = Battle::Current().mode; plan.isBoss && mode && mode->bossesAreImmune)
        for (const proto::AbilityBuffStat stat : {proto::ABU_ImmuneToStun, proto::ABU_ImmuneToSilence})
            army.ICO_Stats.RegisterBuff(kAlways, {}, stat, 1);
    if (plan.maxHp > 0) army.ICO_Stats.SetMaxHp(plan.maxHp);
    army.ICO_Stats.SetCurrentHp(army.ICO_Stats.MaxHp() - plan.casualty);
    ArmyAI& mind = object.Add<ArmyAI>();
    if (army.ICO_IsTower())
        mind.Initialize(std::make_shared<TowerSM>(), army);
    else
        mind.Initialize("trees/Army AI", army);
    mind.EnableWatchdog();
    if (CombatObjMgr::Add(army, army, &mind)) {
        if (plan.isSeen) {
            object.Add<ArmyModels>().Show(army);
            CombatMgr::OnArmySeen(army);
        }
        return &army;
    }
    object.Destroy();
    return nullptr;
}

} // namespace kelmor
