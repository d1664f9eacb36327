#pragma once

#include "collection/Hero.h"
#include "collection/towers/TowerRows.h"
#include "collection/units/Roster.h"

// Defence towers that the player owns, or was lent by an ally.
//     TowerMgr& towers = player.Get<TowerMgr>();
//     if (const auto tower = towers.Find("ArrowTower")) level->SetText(tower->info.level);
// A tower shows and fights as a hero does who stands for it: CreateTempTowerHero makes him.
namespace kelmor
{

struct Tower
{
    proto::TowerBlueprint info;
    std::string uid = {}; // its type; with the ally's id before it if it is lent

    std::string_view Id() const { return uid; }
    void Settle(const Tower*) { uid = GetUid(info.type, info.donateOwner); }
    static std::string GetUid(std::string_view type, std::string_view donateOwner);
};

enum class TowerChange
{
    Loaded,
    Other,
    NewTower,
    LevelUp,
    StarUp
};

class TowerMgr
{
public:
    using Towers = Roster<Tower, TowerChange>;
    using Entry = Towers::Entry;

    Entry Find(std::string_view uid) const { return m_towers.Find(uid); }
    const std::vector<Entry>& All() const { return m_towers.All(); }
    bool IsNew(std::string_view uid) const { return m_towers.IsNew(uid); }
    void See(std::string_view uid) { m_towers.See(uid); }

    void Load(std::vector<proto::TowerBlueprint> blueprints);
    void UpdateBlueprints(std::vector<proto::TowerBlueprint> blueprints); // only these

    static const ShootingTowerDef* GetDef(std::string_view type); // null for an unknown one
    static const std::vector<ShootingTowerDef>& AllDefs();
    static std::string TypeOf(std::string_view heroDef); // whose tower he stands for; empty: nobody's
    static int TowerPowerCalc(int level, int star, int colorRank);

private:
    Towers m_towers;
};

// None for a type that no sheet knows.
std::optional<Hero> CreateTempTowerHero(std::string_view type, int star, int level, int colorRank);

} // namespace kelmor
