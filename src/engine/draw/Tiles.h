#pragma once

#include "engine/Rect.h"

#include <algorithm>
#include <cstddef>
#include <vector>

namespace kelmor
{

// The parts of a picture to draw again.
class Tiles
{
public:
    static constexpr int kSize = 16; // pixels, in both directions

    Tiles() = default;
    Tiles(int width, int height, bool areAll = false)
        : m_columns((width + kSize - 1) / kSize), m_rows((height + kSize - 1) / kSize),
          m_marks(static_cast<std::size_t>(m_columns) * static_cast<std::size_t>(m_rows), areAll),
          m_count(areAll ? m_marks.size() : 0)
    {}

    std::size_t Count() const { return m_count; }
    float Share() const { return static_cast<float>(m_count) / static_cast<float>(std::max<std::size_t>(m_marks.size(), 1)); }
    // Calls a function with the first column of each group of adjacent tiles and the column after it.
    template <class Use>
    void VisitRow(int row, const Use& use) const
    {
        for (int column = 0; column < m_columns; ++column) {
            const int first = column;
            while (column < m_columns && m_marks[Place(column, row)]) ++column;
            if (column > first) use(first, column);
        }
    }

    void Add(const Rect& pixels)
    {
        Visit(pixels, [this](std::size_t place) {
            if (!m_marks[place]) ++m_count;
            m_marks[place] = true;
            return false;
        });
    }
    // Adds only tiles that are completely inside.
    void AddWithin(const Rect& pixels)
    {
        const Vec2 low = glm::ceil(pixels.Position() / float{kSize}),
                   high = glm::floor(Vec2(pixels.Right(), pixels.Bottom()) / float{kSize});
        Add(Rect::Between(low * float{kSize}, high * float{kSize}).Grown(-1));
    }
    bool Touch(const Rect& pixels) const
    {
        return Visit(pixels, [this](std::size_t place) { return m_marks[place]; });
    }
    Tiles& Add(const Tiles& others) { return Set(others, true, m_marks.size()); }
    Tiles& Remove(const Tiles& others) { return Set(others, false, m_marks.size()); }
    Tiles& AddSome(const Tiles& others, std::size_t most) { return Set(others, true, most); } // starting at the top

private:
    std::size_t Place(int column, int row) const { return static_cast<std::size_t>(row * m_columns + column); }
    Tiles& Set(const Tiles& others, bool mark, std::size_t most)
    {
        for (std::size_t place = 0; place < others.m_marks.size() && most > 0; ++place) {
            if (!others.m_marks[place] || m_marks[place] == mark) continue;
            m_marks[place] = mark;
            mark ? ++m_count : --m_count;
            --most;
        }
        return *this;
    }
    template <class Use>
    bool Visit(const Rect& pixels, const Use& use) const
    {
        if (pixels.IsEmpty()) return false;
        const auto tile = [](float at, int most) {
            return static_cast<int>(std::clamp(at / kSize, 0.0f, static_cast<float>(most)));
        };
        for (int row = tile(pixels.y, m_rows); row < tile(pixels.Bottom() + kSize, m_rows); ++row)
            for (int column = tile(pixels.x, m_columns); column < tile(pixels.Right() + kSize, m_columns); ++column)
                if (use(Place(column, row))) return true;
        return false;
    }

    int m_columns = 0, m_rows = 0;
    std::vector<bool> m_marks;
    std::size_t m_count = 0;
};

} // namespace kelmor
