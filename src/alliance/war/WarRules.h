#pragma once

#include "config/SheetThings.h"
#include "proto/alliance.pb.h"
#include "proto/battle.pb.h"

#include <algorithm>

// The rules of alliance wars, used by the client and by the server.
namespace kelmor
{

// A place of a map; the sheet "AllianceWar".
struct ResAllianceWarNode
{
    std::string map, node;
    std::vector<std::string> preNodes;
    int tier = 0; // 1 to 5; the last are the key places
};
inline void DescribeWarNode(Columns<ResAllianceWarNode>& column)
{
    column("Template", &ResAllianceWarNode::map).Key();
    column("Node", &ResAllianceWarNode::node).Key();
    column("Pre Nodes", &ResAllianceWarNode::preNodes, ';');
    column("Tier", &ResAllianceWarNode::tier);
}

struct ResAllianceWarTier
{
    int tier = 0;
    int capturePoint = 0, pointGeneration = 0; // at once, and each minute
    int tokenCost = 0, foodCost = 0;           // of an attack
    std::string encounterId;                   // the defenders while the place is unoccupied
    int attackHeroes = 0, defenseHeroes = 0;   // at most
    int exDefenderCount = 0;                   // number of the place's own towers
    std::string buff;                          // an ability of the defenders
    std::string scene;                         // where it is fought
};
inline void DescribeWarTier(Columns<ResAllianceWarTier>& column)
{
    column("Tier", &ResAllianceWarTier::tier).Key();
    column("Capture Point", &ResAllianceWarTier::capturePoint);
    column("Point Generation", &ResAllianceWarTier::pointGeneration);
    column("Token Cost", &ResAllianceWarTier::tokenCost);
    column("Food Cost", &ResAllianceWarTier::foodCost);
    column("Encounter ID", &ResAllianceWarTier::encounterId);
    column("Attack Heroes", &ResAllianceWarTier::attackHeroes);
    column("Defense Heroes", &ResAllianceWarTier::defenseHeroes);
    column("ExDefender Count", &ResAllianceWarTier::exDefenderCount);
    column("Buff", &ResAllianceWarTier::buff);
    column("Scene", &ResAllianceWarTier::scene);
}

// The sheet "AllianceWarExDefenderList": the places' own towers.
struct ResAllianceWarExDefender
{
    int index = 0;
    std::string encounterId;
};
inline void DescribeWarExDefender(Columns<ResAllianceWarExDefender>& column)
{
    column("DefenderIndex", &ResAllianceWarExDefender::index).Key();
    column("EncounterID", &ResAllianceWarExDefender::encounterId);
}

// A place's own tower: its index in the sheet above and its row on the field. `slot`: the place's number in its tier.
struct WarTower
{
    std::size_t index = 0;
    int row = 0;
};
inline std::vector<WarTower> WarTowersAt(const ResAllianceWarTier& tier, int slot, std::size_t kinds)
{
    std::vector<WarTower> towers;
    for (int i = 0; kinds > 0 && slot >= 0 && i < tier.exDefenderCount; ++i)
        towers.push_back({static_cast<std::size_t>(slot) * static_cast<std::size_t>(i + 1) % kinds, (i + slot) % 5});
    return towers;
}

// Finds the n-th tower of this type in the defence. Null: it wasn't placed by the player.
inline const proto::ShootingTower* FindPlaced(const proto::DefenderInfo& defence, std::string_view type, int number)
{
    for (const proto::ShootingTower& tower : defence.towers)
        if (tower.type == type && number-- == 0) return &tower;
    return nullptr;
}
// Moves a tower to the cell that the player has chosen, within the field.
inline void PlaceByHand(proto::BattleHero& tower, const proto::ShootingTower* placed)
{
    constexpr int kRows = 5, kColumns = 3;
    if (!placed || !placed->x.Has() || !placed->y.Has() || placed->x < 0 || placed->y < 0) return;
    tower.row = std::min<int>(placed->x, kRows - 1);
    tower.column = std::min<int>(placed->y, kColumns - 1);
}

inline constexpr std::int64_t kWarMinute = 60'000; // ms

// First both sides prepare, then they fight: everything counts from the end of the preparation.
struct WarHours
{
    std::int64_t start = 0;     // ms since 1970; 0: there is no war
    int prepare = 0, limit = 0; // minutes
    std::int64_t Begin() const { return start + prepare * kWarMinute; }
    std::int64_t Middle() const { return Begin() + limit * kWarMinute / 2; }
    std::int64_t End() const { return Begin() + limit * kWarMinute; }
    bool IsFought(std::int64_t now) const { return start > 0 && now >= Begin() && now < End(); }
};

// The points of an alliance's places grow with each full minute. Cap 0: unlimited.
inline int WarPointsAt(const proto::AllianceWarAlliance& side, std::int64_t now, int cap)
{
    const std::int64_t minutes =
        side.generateTime > 0 ? std::max<std::int64_t>(now - side.generateTime, 0) / kWarMinute : std::int64_t{0};
    const std::int64_t points = side.warPoint + side.genRate * minutes;
    return static_cast<int>(cap > 0 ? std::min<std::int64_t>(points, cap) : points);
}

} // namespace kelmor
