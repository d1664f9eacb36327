#include "battle/flow/DeployArea.h"

#include "battle/Battle.h"
#include "battle/Battlefield.h"
#include "battle/CombatObjMgr.h"
#include "battle/Modes.h"
#include "battle/Plan.h"
#include "battle/flow/CreateArmy.h"
#include "collection/heroes/HeroMgr.h"
#include "engine/Find.h"
#include "player/Player.h"

#include <algorithm>
#include <cmath>

namespace kelmor
{
using namespace proto;

// The team whose cells are stored. Battles of the tutorial have no plan, and defences none of these teams.
struct WhoseTeam
{
    BattleTeamType type = BattleTeam_None;
    std::string secondary{};
};
static WhoseTeam TeamOf(const Battle& battle)
{
    if (battle.plan) return {battle.plan->team, battle.plan->secondary};
    return {battle.mode && battle.mode->mode == BATTLE_MODE_TUTORIAL ? BattleTeam_Tutorial : BattleTeam_None};
}

// ---- obstacles

static std::vector<DeployObstacle*>& Obstacles()
{
    static std::vector<DeployObstacle*> s_all;
    return s_all;
}
const std::vector<DeployObstacle*>& DeployObstacle::All() { return Obstacles(); }
void DeployObstacle::Describe(Type<Self>&) {}
void DeployObstacle::Enabled() { Obstacles().push_back(this); }
void DeployObstacle::Disabled() { std::erase(Obstacles(), this); }

// ---- cells

Vec3 DeployArea::GridToWorld(DeployGridPosition cell) { return PlaceOf(TEAM_FRIEND, cell.y, cell.x); }

DeployGridPosition DeployArea::WorldToGrid(const Vec3& place)
{
    const Vec3 from = place - GridToWorld({});
    const Vec3 column = GridToWorld({.x = 1}) - GridToWorld({}), row = GridToWorld({.y = 1}) - GridToWorld({});
    const auto steps = [&](const Vec3& along) {
        return static_cast<int>(std::nearbyint(glm::dot(from, along) / glm::dot(along, along)));
    };
    return {steps(column), steps(row)};
}

DeployGridPosition DeployArea::CellOf(Team team, const Vec3& place)
{
    const Vec3 forward = Battlefield::GetMarchDirection(TEAM_FRIEND);
    return WorldToGrid(team == TEAM_ENEMY ? place - forward * (2 * glm::dot(place, forward)) : place);
}

bool DeployArea::IsInside(DeployGridPosition cell) { return cell.x >= 0 && cell.x < kColumns && cell.y >= 0 && cell.y < kRows; }

Army* DeployArea::At(DeployGridPosition cell)
{
    for (Army* army : CombatObjMgr::GetAllArmies())
        if (army->ICO_Team == TEAM_FRIEND && army->DeployCell() == cell) return army;
    return nullptr;
}

DeployObstacle* DeployArea::ObstacleAt(DeployGridPosition cell)
{
    const auto& all = DeployObstacle::All();
    const auto* found = FindIn(all, cell, [](const DeployObstacle* one) { return WorldToGrid(one->GetObject().Position()); });
    return found ? *found : nullptr;
}

bool DeployArea::IsHeld(DeployGridPosition cell)
{
    return Battle::Current().isDefence && std::ranges::any_of(CombatObjMgr::GetAllArmies(), [&](const Army* army) {
               return army->ICO_Team == TEAM_ENEMY && army->DeployCell() == cell;
           });
}

DeployGridPosition DeployArea::TargetToGrid(DeployGridPosition cell, AbilityDeployTargetLoc side)
{
    const int right = Battle::Current().isDefence ? -1 : 1; // they look the other way
    switch (side) {
    case ADTL_Forward:
        return {cell.x - 1, cell.y};
    case ADTL_Back:
        return {cell.x + 1, cell.y};
    case ADTL_Right:
        return {cell.x, cell.y + right};
    case ADTL_Left:
        return {cell.x, cell.y - right};
    default:
        return cell;
    }
}

std::optional<DeployGridPosition> DeployArea::FindCell(std::string_view hero)
{
    const Battle& battle = Battle::Current();
    const WhoseTeam whose = TeamOf(battle);
    const BattleTeamSettings* team = Me().Get<HeroMgr>().FindTeam(whose.type, whose.secondary);
    const auto cellOf = [&](std::string_view id) {
        const auto* known = team ? team->Find(id) : nullptr;
        return known && known->hasValidPos ? std::optional(known->deployPos) : std::nullopt;
    };
    if (const auto own = cellOf(hero); own && IsFree(*own)) return own;

    const auto isSomebodys = [&](DeployGridPosition cell) { // armies that haven't arrived yet
        return std::ranges::any_of(battle.playerHeroes, [&](const BattleHero& one) { return cellOf(one.memHero->id) == cell; });
    };
    const HeroDef* def = HeroTables::GetDef(hero);
    const int column = def && (def->type == ARCHER || def->type == TOWER) ? 1 : 0;
    const auto cell = FindFreeCell(column, -1, [&](DeployGridPosition one) { return IsFree(one) && !isSomebodys(one); });
    return cell ? cell : FindFreeCell(column, -1, &IsFree);
}

void DeployArea::Save()
{
    HeroMgr& heroes = Me().Get<HeroMgr>();
    const auto [type, secondary] = TeamOf(Battle::Current());
    if (type == BattleTeam_None) return;
    for (const Army* army : CombatObjMgr::GetAllArmies())
        if (army->ICO_Team == TEAM_FRIEND)
            heroes.UpdateTeamDeploySettings(type, army->ICO_HeroId(), army->DeployCell(), secondary);
    heroes.SaveTeamDeploySettings(type, secondary);
}

} // namespace kelmor
