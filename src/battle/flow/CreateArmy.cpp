#include "battle/flow/CreateArmy.h"

#include "battle/Battle.h"
#include "battle/Battlefield.h"
#include "battle/CombatObjMgr.h"
#include "battle/Modes.h"
#include "battle/ai/ArmyAI.h"
#include "battle/ai/minds/TowerSM.h"
#include "battle/flow/CombatMgr.h"
#include "collection/heroes/HeroTables.h"
#include "config/Configurations.h"
#include "engine/Geometry.h"
#include "engine/Log.h"

namespace kelmor
{

Vec3 PlaceOf(proto::Team team, int row, int column)
{
    constexpr float kCell = 8, kBetweenFronts = 36;
    constexpr int kMiddleRow = 2;
    // Rows are counted from the attacker's view, also for defenders and while a player places them.
    const Vec3 forward = -Battlefield::GetMarchDirection(proto::TEAM_ENEMY), aside(forward.z, 0, -forward.x);
    const Vec3 back = -Battlefield::GetMarchDirection(team) * (kBetweenFronts / 2 + static_cast<float>(column) * kCell);
    return back + aside * (static_cast<float>(row - kMiddleRow) * kCell);
}

static constexpr int kAlways = -1; // the id of permanent buffs, which are never removed

static bool FightWithoutTroops(proto::BattleMode mode, proto::Team team)
{
    using namespace proto;
    static const Setting<bool> kChessToo{"DisableTournamentLoadTroop", true};
    const bool isRealm = mode == BATTLE_MODE_DUNGEON || mode == BATTLE_MODE_RANDOM_DUNGEON;
    return mode == BATTLE_MODE_TOURNAMENT || (mode == BATTLE_MODE_AUTOCHESS && kChessToo) || (isRealm && team == TEAM_ENEMY);
}

Army* CreateArmy(const ArmyPlan& plan)
{
    if (!HeroTables::GetDef(plan.hero.Id())) {
        LogError("CombatMgr - Could not create hero for invalid Def: {}", plan.hero.Id());
        return nullptr;
    }
    Object& object = Object::Make(plan.hero.info.id);
    object.SetLocalPosition(PlaceOf(plan.team, plan.row, plan.column));
    object.SetLocalRotation(LookAlong(plan.facing ? PlaceOf(plan.team, plan.facing->y, plan.facing->x) - object.LocalPosition()
                                                  : Battlefield::GetMarchDirection(plan.team)));
    Army& army = object.Add<Army>();
    const BattleModeRow* mode = Battle::Current().mode;
    const auto partnerType = mode && plan.team == proto::TEAM_ENEMY ? BattleModeFeature::Of(mode->mode).partnerType : nullptr;
    army.IsBoss = plan.isBoss;
    army.PartnerType = partnerType ? partnerType(plan.hero.Id()) : 0;
    const bool standsAlone = army.IsBoss || army.PartnerType;
    ArmyExtras extras = plan.extras;
    extras.hasSoldiers &= plan.isSeen && !standsAlone && !(mode && FightWithoutTroops(mode->mode, plan.team));
    army.CreateArmyFrom(plan.hero, plan.id, plan.team, plan.row, plan.column, extras);
    if (standsAlone && mode && mode->bossesAreImmune)
        for (const proto::AbilityBuffStat stat : {proto::ABU_ImmuneToStun, proto::ABU_ImmuneToSilence})
            army.ICO_Stats.RegisterBuff(kAlways, {.type = proto::APBT_Invalid}, stat, 1); // counts as no buff
    ArmyAI& mind = object.Add<ArmyAI>();
    army.IgnoresCameraWatcher = army.ICO_IsTower();
    if (army.ICO_IsTower())
        mind.Initialize(std::make_shared<TowerSM>(), army);
    else
        mind.Initialize("trees/Army AI", army);
    mind.EnableWatchdog();
    if (CombatObjMgr::Add(army, army, &mind)) {
        if (plan.isSeen) {
            army.ShowBodies();
            CombatMgr::OnArmySeen(army);
        }
        return &army;
    }
    object.Destroy();
    return nullptr;
}

} // namespace kelmor
