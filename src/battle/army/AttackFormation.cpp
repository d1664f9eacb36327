#include "battle/army/AttackFormation.h"

#include "battle/Battlefield.h"
#include "config/SheetTable.h"
#include "engine/Geometry.h"

#include <algorithm>
#include <array>

namespace kelmor
{
namespace
{
constexpr int kReach = 9; // columns of the sheet on each side of the middle
constexpr float kSpacing = 0.8f;

struct FormationRow
{
    std::string tab;
    std::vector<std::string> cells; // by column
};
void DescribeFormation(Columns<FormationRow>& column)
{
    column.Category(&FormationRow::tab);
    column.Numbered(-kReach, kReach, "{}", &FormationRow::cells);
}
const SheetTable<FormationRow> s_rows{"AttackFormation", &DescribeFormation};

// West; the player's side always marches east.
Vec3 WestAxis() { return Battlefield::GetMarchDirection(proto::TEAM_ENEMY); }
Vec3 SouthAxis() { return {-WestAxis().z, 0, WestAxis().x}; }
} // namespace

int AttackFormation::DirectionOf(const Vec3& way)
{
    constexpr float kThreshold = 0.4f;
    const Vec3 direction = Direction(way);
    const float west = glm::dot(direction, WestAxis()), south = glm::dot(direction, SouthAxis());
    return (west > kThreshold    ? West
            : west < -kThreshold ? East
                                 : None) |
           (south > kThreshold    ? South
            : south < -kThreshold ? North
                                  : None);
}

// ---- occupation of nodes

int AttackFormation::OccupyNext()
{
    for (const int node : m_byPriority)
        if (!std::exchange(At(node).isOccupied, true)) return node;
    return kNoNode;
}

void AttackFormation::ReleaseNode(int node)
{
    if (node != kNoNode) At(node).isOccupied = false;
}

bool AttackFormation::IsCombatActive(int node) const { return node != kNoNode && (At(node).directions & m_attackDirection); }

int AttackFormation::GetNode(int column, int row) const
{
    if (column < 0 || row < 0 || column + 1 >= static_cast<int>(m_columns.size())) return kNoNode;
    const int node = m_columns[static_cast<std::size_t>(column)] + row;
    return node < m_columns[static_cast<std::size_t>(column) + 1] ? node : kNoNode;
}

bool AttackFormation::IsOpen(int column, int row) const
{
    const int found = GetNode(column, row);
    if (found == kNoNode) return false;
    const Node& node = At(found);
    return !node.isOccupied && node.type != NodeType::Blocked;
}

int AttackFormation::GetPreferredDirection(int node) const
{
    if (m_attackDirection == None) return None;
    const Node* current = node == kNoNode ? nullptr : &At(node);
    const int own = current ? m_attackDirection & current->directions : None;
    if (own && current->isEnd) return None;
    std::array<std::pair<MigrateDirection, int>, 4> free{{{North, 0}, {South, 0}, {East, 0}, {West, 0}}};
    for (const Node& edge : m_nodes) {
        const int shared = edge.isEnd && !edge.isOccupied ? edge.directions & m_attackDirection : None;
        if (shared & (North | South)) ++free[shared & North ? 0 : 1].second;
        if (shared & (East | West)) ++free[shared & East ? 2 : 3].second;
    }
    std::pair most{own ? own : m_attackDirection, 1};
    for (const auto& [side, count] : free)
        if (count >= most.second) most = {side, count};
    return most.first;
}

// The first free node; none behind a node that can't be passed.
int AttackFormation::FindOpen(Search search, bool stopsAtOccupied) const
{
    for (int found; (found = GetNode(search.column, search.row)) != kNoNode;
         search.column += search.nextColumn, search.row += search.nextRow) {
        const Node& node = At(found);
        if (node.isOccupied && stopsAtOccupied) return kNoNode;
        if (node.isOccupied) continue;
        if (node.type == NodeType::Blocked) return kNoNode;
        if (node.type == NodeType::Normal) return found;
    }
    return kNoNode;
}

// The next node straight ahead; if it is occupied, one to the left or right.
int AttackFormation::FindNext(int node, MigrateDirection side) const
{
    const auto [column, row] = std::pair(At(node).column, At(node).row);
    const int x = side == East ? -1 : side == West ? 1 : 0, z = side == North ? -1 : side == South ? 1 : 0;
    int found = FindOpen({column + x, row + z, x, z}, true);
    for (const int hand : {1, -1}) {
        const int aside = z ? hand : 0, along = x ? hand : 0;
        if (found == kNoNode && IsOpen(column + aside, row + along))
            found = FindOpen({column + aside + x, row + along + z, aside, along}, false);
    }
    return found;
}

int AttackFormation::GetMyNode(int node, int directions)
{
    if (node == kNoNode) return OccupyNext();
    for (const MigrateDirection side : {North, South, East, West}) {
        const int next = directions & side ? FindNext(node, side) : kNoNode;
        if (next == kNoNode) continue;
        ReleaseNode(node);
        At(next).isOccupied = true;
        return next;
    }
    return node;
}

// ---- templates

void AttackFormation::SortByPriority()
{
    m_byPriority.clear();
    for (std::size_t i = 0; i < m_nodes.size(); ++i)
        if (m_nodes[i].type == NodeType::Normal) m_byPriority.push_back(static_cast<int>(i));
    std::ranges::stable_sort(m_byPriority, {}, [this](int node) { return At(node).priority; });
}

void AttackFormation::MarkEdges()
{
    const int columns = static_cast<int>(m_columns.size()) - 1;
    for (Node& node : m_nodes) {
        const auto column = static_cast<std::size_t>(node.column);
        const int rows = m_columns[column + 1] - m_columns[column];
        node.isEnd = node.column == 0 || node.column == columns - 1 || node.row == 0 || node.row == rows - 1;
        node.directions = (node.column < 2              ? East
                           : node.column >= columns - 2 ? West
                                                        : None) |
                          (node.row < 2           ? North
                           : node.row >= rows - 2 ? South
                                                  : None);
    }
}

AttackFormation AttackFormationMgr::CreateFormation(proto::UnitType type, bool invert)
{
    const std::string_view tab = type == proto::ARCHER ? "ArcherFormation" : "InfantryFormation";
    std::vector<const FormationRow*> rows;
    for (const FormationRow& row : s_rows.Rows())
        if (row.tab == tab) rows.push_back(&row);

    using NodeType = AttackFormation::NodeType;
    AttackFormation made;
    for (int x = -kReach; x <= kReach; ++x) {
        const auto begin = static_cast<int>(made.m_nodes.size()), column = static_cast<int>(made.m_columns.size());
        for (std::size_t z = 0; z < rows.size(); ++z) {
            const std::string& cell = rows[z]->cells[static_cast<std::size_t>(x + kReach)];
            if (cell.empty()) continue;
            const auto number = Parse<int>(cell);
            const float south = kSpacing * static_cast<float>(static_cast<int>(z) - kReach);
            made.m_nodes.push_back({.column = column,
                                    .row = static_cast<int>(made.m_nodes.size()) - begin,
                                    .offset = WestAxis() * (kSpacing * static_cast<float>(x)) + SouthAxis() * south,
                                    .type = number        ? NodeType::Normal
                                            : cell == "~" ? NodeType::Restricted
                                                          : NodeType::Blocked,
                                    .priority = number.value_or(0)});
        }
        if (static_cast<int>(made.m_nodes.size()) > begin) made.m_columns.push_back(begin);
    }
    const int columns = static_cast<int>(made.m_columns.size());
    made.m_columns.push_back(static_cast<int>(made.m_nodes.size()));
    made.MarkEdges();
    if (invert) // swaps the priorities of the two halves
        for (int row = 0; row < columns; ++row)
            for (int column = 0; column < columns / 2; ++column) {
                const int one = made.GetNode(column, row), other = made.GetNode(columns - 1 - column, row);
                if (one == AttackFormation::kNoNode || other == AttackFormation::kNoNode) continue;
                std::swap(made.At(one).priority, made.At(other).priority);
            }
    made.SortByPriority();
    return made;
}

} // namespace kelmor
