#include "battle/army/ShootingTower.h"

#include "battle/Battle.h"
#include "battle/Battlefield.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/CommandRunner.h"
#include "battle/TargetFilter.h"
#include "collection/towers/TowerMgr.h"
#include "engine/Find.h"
#include "engine/Log.h"

#include <algorithm>

namespace kelmor
{
void ShootingTower::Describe(Type<Self>& type) { type.Fields<&Self::type, &Self::level, &Self::team, &Self::mainCannon>(); }

void ShootingTower::Started()
{
    if (!Battle::Current().isDebug) Join(); // in debug battles all fighters join at the beginning of each fight
}

void ShootingTower::Join()
{
    Init(CommandRunner::CreateHeroId(team));
    BeginCombat();
}

void ShootingTower::Init(int id)
{
    const ShootingTowerDef* def = TowerMgr::GetDef(type);
    const std::optional<Hero> hero =
        def ? CreateTempTowerHero({.type = type, .star = 1, .level = level, .colorRank = def->colorRank}) : std::nullopt;
    if (!hero) return LogError("tower need def: type = {}", type);
    ICO_Id = id;
    ICO_Team = team;
    ICO_Stats = ArmyStats(*hero);
    const auto* shot = FindIn(hero->abilities, proto::AS_Default, &HeroAbility::slot);
    if (shot) m_ability = Ability(*this, AbilityData::GetAbilityData(shot->name), level);
    CombatObjMgr::AddAttacker(id, *this);
}

AbilityPoints ShootingTower::ICO_Commander() const
{
    const Vec3 place = ICO_Position();
    return {mainCannon ? mainCannon->Position() : place, place, GetObject(), true};
}

void ShootingTower::Update()
{
    if (!m_battleBegin || !m_ability || Battle::Current().isReplay) return;
    const float step = CombatTimebase::DeltaTime();
    m_coolDown -= step;
    if (m_coolDown > 0 || CombatTimebase::CombatPaused()) return;
    // What the frame took beyond the last pause counts for the next one, so that the frame rate doesn't matter.
    m_coolDown = std::max(m_coolDown, -step) + std::max(ICO_Stats.BasicAttackCycleTime(), TOWER_MIN_ATK_COOL_DOWN);
    FireShoot();
}

void ShootingTower::FireShoot()
{
    if (ICO_Team == proto::TEAM_UNKNOWN) return;
    ICombatObject* nearest = Battlefield::GetClosestTarget(GetAllTargets(ICO_Team, &TargetEnemies), ICO_Position());
    if (nearest && m_ability.Start(nearest)) m_ability.Execute();
}

void ShootingTower::Destroyed()
{
    if (CombatObjMgr::GetCalcAttacker(ICO_Id) == this) CombatObjMgr::Remove(ICO_Id);
}

} // namespace kelmor
