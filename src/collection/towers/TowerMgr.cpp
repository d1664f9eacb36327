#include "collection/towers/TowerMgr.h"

#include "collection/heroes/HeroStats.h"
#include "config/SheetTable.h"

namespace kelmor
{
using namespace proto;

static SheetTable<ShootingTowerDef> s_defs{"ShootingTowerDef", &DescribeTower};

std::string Tower::GetUid(std::string_view type, std::string_view donateOwner)
{
    return donateOwner.empty() ? std::string(type) : fmt::format("{}_{}", donateOwner, type);
}

static std::vector<Tower> TowersOf(std::vector<TowerBlueprint> blueprints)
{
    std::vector<Tower> towers;
    for (TowerBlueprint& blueprint : blueprints) {
        towers.push_back({.info = std::move(blueprint)});
        towers.back().Settle(nullptr);
    }
    return towers;
}

void TowerMgr::Load(std::vector<TowerBlueprint> blueprints)
{
    m_towers.Replace(TowersOf(std::move(blueprints)), TowerChange::Loaded);
}

void TowerMgr::UpdateBlueprints(std::vector<TowerBlueprint> blueprints)
{
    for (Tower& tower : TowersOf(std::move(blueprints))) {
        const TowerChange why = Find(tower.uid) ? TowerChange::Other : TowerChange::NewTower;
        m_towers.Put(std::move(tower), why);
    }
}

const ShootingTowerDef* TowerMgr::GetDef(std::string_view type) { return s_defs.Find(type); }
const std::vector<ShootingTowerDef>& TowerMgr::AllDefs() { return s_defs.Rows(); }

std::string TowerMgr::TypeOf(std::string_view heroDef)
{
    const auto def = std::ranges::find(AllDefs(), heroDef, &ShootingTowerDef::heroDef);
    return def == AllDefs().end() || heroDef.empty() ? std::string() : def->type;
}

int TowerMgr::TowerPowerCalc(int level, int star, int colorRank)
{
    return EvaluateHeroPower(PowerOf{.level = level, .star = star, .colorRank = colorRank});
}

std::optional<Hero> CreateTempTowerHero(std::string_view type, int star, int level, int colorRank)
{
    const ShootingTowerDef* def = TowerMgr::GetDef(type);
    if (!def) return {};
    return MakeHero({.id = def->heroDef,
                     .level = level,
                     .colorRank = colorRank,
                     .star = star,
                     .abilityLevels = {level, level, 0, 0, 0},
                     .state = HERO_STATE_READY,
                     .power = TowerMgr::TowerPowerCalc(level, star, colorRank)});
}

} // namespace kelmor
