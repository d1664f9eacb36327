#pragma once

#include "engine/Vector.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

namespace kelmor
{

// Finds paths around obstacles on a flat grid of square cells.
//     GridPaths field({.corner = {-50, 0, -50}, .width = 100, .depth = 100});
//     field.SetObstacles(standing);
//     if (const GridPaths::Way way = field.Find(from, to, myBit)) Walk(way.points);
class GridPaths
{
public:
    struct Area
    {
        Vec3 corner{0}; // the corner with the lowest x and z
        int width = 0, depth = 0;
        float cell = 1;
    };
    struct Obstacle
    {
        Vec3 place{0};
        float radius = 0;
        std::uint32_t exceptions = 0; // a unit with one of these bits can pass
        bool operator==(const Obstacle&) const = default;
    };
    struct Way
    {
        std::vector<Vec3> points; // including both ends; empty if there is no path
        float length = 0;
        explicit operator bool() const { return !points.empty(); }
    };

    explicit GridPaths(const Area& area);

    void SetObstacles(std::span<const Obstacle> obstacles); // replaces all obstacles

    bool Contains(const Vec3& place) const { return CellAt(place) >= 0; }
    // Where obstacles overlap, the unit needs a bit that all of them have.
    bool IsWalkable(const Vec3& place, std::uint32_t bits) const;

    // A path never enters an obstacle, but it may begin inside one.
    Way Find(const Vec3& from, const Vec3& to, std::uint32_t bits);
    // Finds paths to several ends in one search. The results have the order of the ends.
    std::vector<Way> FindAll(const Vec3& from, std::span<const Vec3> ends, std::uint32_t bits);

private:
    using Cell = int; // -1: outside the grid
    Cell CellAt(const Vec3& place) const;
    bool IsOpen(Cell cell, std::uint64_t bits) const { return (m_open[static_cast<std::size_t>(cell)] & bits) != 0; }
    bool IsClear(const Vec3& from, const Vec3& to, std::uint64_t bits) const;
    template <class Change>
    void ForCells(const Obstacle& obstacle, Change change);
    void Search(Cell from, Cell aim, std::uint64_t bits); // without a target: searches all cells
    Way Trace(const Vec3& from, const Vec3& to, std::uint64_t bits);

    Area m_area;
    int m_row; // cells in a row, including a blocked border cell at each end; there are also blocked rows at the top and bottom
    std::vector<Obstacle> m_obstacles;
    std::vector<std::uint64_t> m_open; // for each cell, the bits that may enter

    // For each cell, from the last search.
    std::vector<int> m_costs, m_unsearched;
    std::vector<Cell> m_before;
    // Cells to visit by cost; the costs of waiting cells never differ by 128 or more.
    std::array<std::vector<Cell>, 128> m_waiting;
    std::vector<Cell> m_trace;
};

} // namespace kelmor
