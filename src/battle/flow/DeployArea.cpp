#include "battle/flow/DeployArea.h"

#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/flow/CreateArmy.h"
#include "collection/heroes/HeroMgr.h"
#include "player/PlayerMgr.h"

#include <algorithm>
#include <cmath>

namespace kelmor
{
using namespace proto;

static HeroMgr* Heroes()
{
    Player* player = PlayerMgr::GetLocalPlayer();
    return player ? &player->Get<HeroMgr>() : nullptr;
}

// ---- what lies in the way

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
    const auto found =
        std::ranges::find(all, cell, [](const DeployObstacle* one) { return WorldToGrid(one->GetObject().Position()); });
    return found == all.end() ? nullptr : *found;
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

std::optional<DeployGridPosition> DeployArea::FindCell(const Hero& hero)
{
    if (HeroMgr* heroes = Heroes())
        if (const BattleTeamSettings* team =
                heroes->FindTeam(heroes->CurrentBattleTeamType, heroes->CurrentBattleTeamSecondaryType))
            if (const auto* known = team->Find(hero.Id()); known && known->hasValidPos && IsFree(known->deployPos))
                return known->deployPos;
    const HeroDef* def = HeroTables::GetDef(hero.Id());
    const bool isBehind = def && (def->type == ARCHER || def->type == TOWER);
    return FindFreeCell(isBehind ? 1 : 0, -1, &IsFree);
}

void DeployArea::Save()
{
    HeroMgr* heroes = Heroes();
    if (!heroes || heroes->CurrentBattleTeamType == BattleTeam_None) return;
    const BattleTeamType type = heroes->CurrentBattleTeamType;
    const std::string secondary = heroes->CurrentBattleTeamSecondaryType;
    for (const Army* army : CombatObjMgr::GetAllArmies())
        if (army->ICO_Team == TEAM_FRIEND)
            heroes->UpdateTeamDeploySettings(type, army->ICO_HeroId(), army->DeployCell(), secondary);
    heroes->SaveTeamDeploySettings(type, secondary);
}

} // namespace kelmor
