#pragma once

#include "engine/Vector.h"
#include "proto/collection.pb.h"

#include <cstdint>
#include <vector>

namespace kelmor
{

// The places round an army's commander on which its soldiers stand. The formation doesn't turn with the commander: the soldiers
// move place by place to the side from which the army is attacked.
//     AttackFormation places = AttackFormationMgr::CreateFormation(unitType, invert);
//     places.SetAttackDirection(AttackFormation::DirectionOf(enemy - army));
//     node = places.GetMyNode(node, places.GetPreferredDirection(node));
// Directions are named like on a map: the player's side marches east, south is to its right.
class AttackFormation
{
public:
    enum MigrateDirection : std::uint8_t // a set of sides
    {
        None = 0,
        North = 1,
        South = 2,
        East = 4,
        West = 8
    };
    static int DirectionOf(const Vec3& way); // one or two directions, as flags

    static constexpr int kNoNode = -1;
    int MaxLocations() const { return static_cast<int>(m_byPriority.size()); }
    int OccupyNext(); // the first free place by priority
    // Returns the same node, or the next one in these directions. A soldier without a node gets a free one.
    int GetMyNode(int node, int directions);
    int GetPreferredDirection(int node) const; // towards free nodes
    void SetAttackDirection(int directions) { m_attackDirection = directions; }
    bool IsCombatActive(int node) const; // whether the node is on the side that is attacked
    void ReleaseNode(int node);
    const Vec3& Offset(int node) const { return At(node).offset; } // from the leader

private:
    friend class AttackFormationMgr;
    enum class NodeType : std::uint8_t
    {
        Normal,
        Restricted, // soldiers may pass but not stay
        Blocked
    };
    struct Node
    {
        int column = 0, row = 0; // counted without gaps
        Vec3 offset{0};          // right and forward of the sheet; once copied for an army, in the world
        NodeType type{};
        int priority = 0; // the lowest is taken first
        int directions = None;
        bool isEnd = false, isOccupied = false;
    };
    struct Search
    {
        int column, row, nextColumn, nextRow; // the first place, and the step from it
    };
    Node& At(int node) { return m_nodes[static_cast<std::size_t>(node)]; }
    const Node& At(int node) const { return m_nodes[static_cast<std::size_t>(node)]; }
    int GetNode(int column, int row) const;
    bool IsOpen(int column, int row) const;
    int FindOpen(Search search, bool stopsAtOccupied) const;
    int FindNext(int node, MigrateDirection side) const;
    void SortByPriority();
    void MarkEdges();

    std::vector<Node> m_nodes;  // column by column
    std::vector<int> m_columns; // where each begins, and the end
    std::vector<int> m_byPriority;
    int m_attackDirection = None;
};

// The sheet "AttackFormation": 19 columns and rows, "-9" to "9". A number is a place and its priority, "~" stays free, any
// other text can't be passed.
class AttackFormationMgr
{
public:
    static AttackFormation CreateFormation(proto::UnitType type, bool invert); // archers have their own
};

} // namespace kelmor
