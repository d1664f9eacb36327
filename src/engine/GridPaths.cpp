#include "engine/GridPaths.h"

#include "engine/Geometry.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace kelmor
{
namespace
{
constexpr std::uint64_t kAnybody = std::uint64_t{1} << 32; // every search has this bit, but no obstacle does
constexpr std::uint64_t kFree = (kAnybody << 1) - 1;
constexpr int kStraight = 10, kAslant = 14; // costs of a step
constexpr int kPressed = 4;                 // factor inside obstacles, so that paths leave them by a short way
constexpr int kUnsearched = 1 << 30;
} // namespace

GridPaths::GridPaths(const Area& area) : m_area(area), m_row(area.width + 2)
{
    const auto cells = static_cast<std::size_t>(m_row * (area.depth + 2));
    m_open.assign(cells, 0);
    m_unsearched.assign(cells, 0); // no path can be cheaper than 0, so the border is never entered
    m_before.assign(cells, -1);
    for (int z = 1; z <= area.depth; ++z) {
        std::fill_n(m_open.begin() + z * m_row + 1, area.width, kFree);
        std::fill_n(m_unsearched.begin() + z * m_row + 1, area.width, kUnsearched);
    }
}

GridPaths::Cell GridPaths::CellAt(const Vec3& place) const
{
    const float x = std::floor((place.x - m_area.corner.x) / m_area.cell),
                z = std::floor((place.z - m_area.corner.z) / m_area.cell);
    if (!(x >= 0 && z >= 0 && x < static_cast<float>(m_area.width) && z < static_cast<float>(m_area.depth))) return -1;
    return (static_cast<int>(z) + 1) * m_row + static_cast<int>(x) + 1;
}

// ---- obstacles

template <class Change>
void GridPaths::ForCells(const Obstacle& obstacle, Change change)
{
    const Vec3 middle = (obstacle.place - m_area.corner) / m_area.cell - 0.5f; // relative to the centres of cells
    const float radius = obstacle.radius / m_area.cell;
    const int last = std::min(static_cast<int>(std::floor(middle.z + radius)), m_area.depth - 1);
    for (int z = std::max(static_cast<int>(std::ceil(middle.z - radius)), 0); z <= last; ++z) {
        const float away = static_cast<float>(z) - middle.z, half = std::sqrt(std::max(radius * radius - away * away, 0.0f));
        const int end = std::min(static_cast<int>(std::floor(middle.x + half)), m_area.width - 1);
        for (int x = std::max(static_cast<int>(std::ceil(middle.x - half)), 0); x <= end; ++x)
            change(m_open[static_cast<std::size_t>((z + 1) * m_row + x + 1)]);
    }
}

void GridPaths::SetObstacles(std::span<const Obstacle> obstacles)
{
    if (std::ranges::equal(obstacles, m_obstacles)) return;
    for (const Obstacle& gone : m_obstacles) ForCells(gone, [](std::uint64_t& open) { open = kFree; });
    m_obstacles.assign(obstacles.begin(), obstacles.end());
    for (const Obstacle& one : m_obstacles) ForCells(one, [&](std::uint64_t& open) { open &= one.exceptions; });
}

bool GridPaths::IsWalkable(const Vec3& place, std::uint32_t bits) const
{
    const Cell cell = CellAt(place);
    return cell >= 0 && IsOpen(cell, bits | kAnybody);
}

// Whether a line crosses only free cells.
bool GridPaths::IsClear(const Vec3& from, const Vec3& to, std::uint64_t bits) const
{
    const Vec3 start = (from - m_area.corner) / m_area.cell, way = (to - from) / m_area.cell;
    const auto border = [](float at, float along) { // fraction of the line up to the next border between cells
        return along == 0 ? 2 : (along > 0 ? std::floor(at) + 1 - at : std::floor(at) - at) / along;
    };
    float nextX = border(start.x, way.x), nextZ = border(start.z, way.z);
    Cell cell = CellAt(from);
    const Cell end = CellAt(to);
    for (int left = std::abs(cell % m_row - end % m_row) + std::abs(cell / m_row - end / m_row);; --left) {
        if (!IsOpen(cell, bits)) return false;
        if (left == 0) return true;
        if (nextX < nextZ) {
            cell += way.x > 0 ? 1 : -1;
            nextX += std::abs(1 / way.x);
        } else {
            cell += way.z > 0 ? m_row : -m_row;
            nextZ += std::abs(1 / way.z);
        }
    }
}

// ---- searching

GridPaths::Way GridPaths::Find(const Vec3& from, const Vec3& to, std::uint32_t bits)
{
    const Cell start = CellAt(from), end = CellAt(to);
    const std::uint64_t mine = bits | kAnybody;
    if (start < 0 || end < 0 || !IsOpen(end, mine)) return {};
    if (IsClear(from, to, mine)) return {.points = {from, to}, .length = glm::length(to - from)};
    Search(start, end, mine);
    return Trace(from, to, mine);
}

std::vector<GridPaths::Way> GridPaths::FindAll(const Vec3& from, std::span<const Vec3> ends, std::uint32_t bits)
{
    std::vector<Way> ways(ends.size());
    const Cell start = CellAt(from);
    if (start < 0) return ways;
    Search(start, -1, bits | kAnybody);
    std::ranges::transform(ends, ways.begin(), [&](const Vec3& end) { return Trace(from, end, bits | kAnybody); });
    return ways;
}

void GridPaths::Search(Cell from, Cell aim, std::uint64_t bits)
{
    // The eight neighbours in circular order.
    const std::array<int, 8> steps{1, 1 + m_row, m_row, m_row - 1, -1, -1 - m_row, -m_row, 1 - m_row};
    const auto left = [&](Cell cell) { // minimum remaining cost
        if (aim < 0) return 0;
        const int x = std::abs(cell % m_row - aim % m_row), z = std::abs(cell / m_row - aim / m_row);
        return kStraight * std::max(x, z) + (kAslant - kStraight) * std::min(x, z);
    };
    m_costs = m_unsearched;
    for (std::vector<Cell>& waiting : m_waiting) waiting.clear();
    const auto queueOf = [&](int cost) -> std::vector<Cell>& {
        return m_waiting[static_cast<std::size_t>(cost) % m_waiting.size()];
    };
    const auto costOf = [&](Cell cell) -> int& { return m_costs[static_cast<std::size_t>(cell)]; };

    int waiting = 1;
    costOf(from) = 0;
    m_before[static_cast<std::size_t>(from)] = -1;
    queueOf(left(from)).push_back(from);
    for (int total = left(from); waiting > 0; ++total)
        for (std::vector<Cell>& cheapest = queueOf(total); !cheapest.empty();) {
            const Cell cell = cheapest.back();
            cheapest.pop_back();
            --waiting;
            if (cell == aim) return;
            const int cost = costOf(cell);
            if (cost + left(cell) != total) continue; // a cheaper path to this cell has been found
            const bool isPressed = !IsOpen(cell, bits);
            std::array<bool, 8> mayEnter;
            for (std::size_t i = 0; i < 8; ++i) mayEnter[i] = isPressed || IsOpen(cell + steps[i], bits);
            for (std::size_t i = 0; i < 8; ++i) {
                const bool isAslant = i % 2 == 1; // diagonal steps must not cut the corner of an obstacle
                if (!mayEnter[i] || (isAslant && !(mayEnter[i - 1] && mayEnter[(i + 1) % 8]))) continue;
                const Cell next = cell + steps[i];
                const int reached = cost + (isAslant ? kAslant : kStraight) * (isPressed ? kPressed : 1);
                if (reached >= costOf(next)) continue;
                costOf(next) = reached;
                m_before[static_cast<std::size_t>(next)] = cell;
                queueOf(reached + left(next)).push_back(next);
                ++waiting;
            }
        }
}

// Returns the path of the last search to an end, with unnecessary corners removed.
GridPaths::Way GridPaths::Trace(const Vec3& from, const Vec3& to, std::uint64_t bits)
{
    const Cell end = CellAt(to);
    if (end < 0 || !IsOpen(end, bits) || m_costs[static_cast<std::size_t>(end)] == kUnsearched) return {};
    m_trace.clear();
    for (Cell cell = end; cell >= 0; cell = m_before[static_cast<std::size_t>(cell)]) m_trace.push_back(cell);
    Way way{.points = {from}};
    const auto add = [&](const Vec3& point) {
        way.length += glm::length(point - way.points.back());
        way.points.push_back(point);
    };
    Vec3 last = from;
    bool isOut = IsOpen(m_trace.back(), bits);
    for (std::size_t i = m_trace.size() - 1; i-- > 0;) {
        const Cell cell = m_trace[i];
        const Vec3 middle = m_area.corner + m_area.cell * Vec3(static_cast<float>(cell % m_row) - 0.5f, 0,
                                                               static_cast<float>(cell / m_row) - 0.5f);
        const Vec3 next = i == 0 ? to : Vec3(middle.x, from.y, middle.z);
        if (isOut && !IsClear(way.points.back(), next, bits)) add(last);
        if (!isOut && IsOpen(cell, bits)) {
            isOut = true;
            if (i > 0) add(next);
        }
        last = next;
    }
    add(to);
    return way;
}

} // namespace kelmor
