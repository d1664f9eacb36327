#pragma once

#include "engine/Vector.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

namespace kelmor
{

// Ways over a flat field of square cells, round whoever stands there.
//     GridPaths field({.corner = {-50, 0, -50}, .width = 100, .depth = 100});
//     field.SetObstacles(standing);
//     if (const GridPaths::Way way = field.Find(from, to, myBit)) Walk(way.points);
class GridPaths
{
public:
    struct Area
    {
        Vec3 corner{0}; // of least x and z
        int width = 0, depth = 0;
        float cell = 1;
    };
    struct Obstacle
    {
        Vec3 place{0};
        float radius = 0;
        std::uint32_t exceptions = 0; // who shares a bit with it passes
        bool operator==(const Obstacle&) const = default;
    };
    struct Way
    {
        std::vector<Vec3> points; // both ends included; none: there is no way
        float length = 0;
        explicit operator bool() const { return !points.empty(); }
    };

    explicit GridPaths(const Area& area);

    void SetObstacles(std::span<const Obstacle> obstacles); // instead of those before

    bool Contains(const Vec3& place) const { return CellAt(place) >= 0; }
    // Where obstacles overlap, all of them must except the same bit.
    bool IsWalkable(const Vec3& place, std::uint32_t bits) const;

    // Nobody walks into an obstacle, but who stands in one gets out.
    Way Find(const Vec3& from, const Vec3& to, std::uint32_t bits);
    // One search for all; the ways in the order of their ends.
    std::vector<Way> FindAll(const Vec3& from, std::span<const Vec3> ends, std::uint32_t bits);

private:
    using Cell = int; // -1: beside the field
    Cell CellAt(const Vec3& place) const;
    bool IsOpen(Cell cell, std::uint64_t bits) const { return (m_open[static_cast<std::size_t>(cell)] & bits) != 0; }
    bool IsClear(const Vec3& from, const Vec3& to, std::uint64_t bits) const;
    template <class Change>
    void ForCells(const Obstacle& obstacle, Change change);
    void Search(Cell from, Cell aim, std::uint64_t bits); // without an aim: everywhere
    Way Trace(const Vec3& from, const Vec3& to, std::uint64_t bits);

    Area m_area;
    int m_row; // its cells, and one more at each end that nobody enters: nor are there any beyond the first and last row
    std::vector<Obstacle> m_obstacles;
    std::vector<std::uint64_t> m_open; // by cell: the bits that may enter

    // By cell, of the last search.
    std::vector<int> m_costs, m_unsearched;
    std::vector<Cell> m_before;
    std::array<std::vector<Cell>, 128> m_waiting; // by cost; two that wait never differ by so much
    std::vector<Cell> m_trace;
};

} // namespace kelmor
