#pragma once

#include "engine/Camera.h"
#include "engine/draw/Parallel.h"
#include "engine/draw/Reused.h"

#include <array>
#include <memory>
#include <span>
#include <vector>

namespace kelmor
{

class Picture;
class Shadows;
class Tiles;

// The look of a face before lighting.
struct Surface
{
    Color color;
    enum class Kind : unsigned char
    {
        Plain,
        Rough,   // slightly uneven, for grass, earth and rock
        Masonry, // with rows of stones or tiles
        Water,
        Window // lit from inside when it is getting dark
    };
    Kind kind = Kind::Plain;
    bool receivesShadow = true;
    float solidity = 1; // below 1: only some grains of the face are drawn
};

// Draws the faces of the world into a picture. The nearest face is visible, whatever the order of drawing.
class Raster
{
public:
    enum class Care
    {
        Still,  // four samples of each pixel: smooth edges
        Lively, // the same, but with one colour for four pixels within a face, which isn't visible during movement
        Moving  // one sample, and one colour for four pixels wherever they show the same face: a fifth of the work
    };
    // Shadows of fixed objects and of moving ones. Either may be null.
    using ShadowsOfAll = std::array<std::shared_ptr<const Shadows>, 2>;
    Raster(const Camera& camera, const Vec3& toSun, const Vec3& sunlight, ShadowsOfAll shadows, Care care = Care::Still);

    // Collects the faces of many objects in parallel:
    //     raster.Collect(count, [&](int piece, const auto& add) { add(corners, surface); });
    // A face is flat and convex and has at most four corners, in clockwise order as seen from the front.
    template <class Work>
    void Collect(int pieces, const Work& work)
    {
        m_faces->resize(static_cast<std::size_t>(pieces));
        InParallel(pieces, [&](int piece) {
            std::vector<Seen>& faces = (*m_faces)[static_cast<std::size_t>(piece)];
            faces.clear();
            work(piece, [&](std::span<const Vec3> corners, const Surface& surface) { Add(faces, corners, surface); });
        });
    }

    // Draws these parts of a picture of the size of the camera's rectangle. `background` has one colour for each row. The other
    // parts remain as `before` has drawn them for the same camera. That one can't be used any longer.
    void Draw(Picture& picture, std::span<const std::uint32_t> background, const Tiles& tiles, Raster* before = nullptr);
    // Whether a face hides a point at this distance from the camera. Call it after Draw.
    bool IsHidden(int x, int y, float distance) const;
    // Whether there is a surface between two distances in a part of the picture. Very small surfaces may be missed.
    bool IsBetween(const Rect& pixels, float nearest, float farthest) const;
    // For four adjacent pixels: how near their faces are. Compare with the value for a point; larger is nearer.
    Four Nearness(int x, int y) const
    {
        if (m_cell == 1 && x + 3 < m_width && y < m_height)
            return Load<Four>(&(*m_nearness)[static_cast<std::size_t>(y * m_width + x)]);
        return NearnessOfCells(x, y);
    }
    float NearnessOf(float distance) const;

private:
    // A projected face: an outline in samples, and a plane that gives its nearness.
    struct Flat
    {
        std::array<Vec2, 5> points;
        int count = 0;
        Vec3 nearness{0};     // change per x, change per y, and value at the corner of the picture; larger is nearer
        Vec2 low{0}, high{0}; // what encloses the points
        Four NearnessAt(const Four& x, const Four& y) const { return nearness.x * x + nearness.y * y + nearness.z; }
    };
    struct Seen
    {
        Flat flat;
        Vec3 normal{0};
        Vec3 shade{0}, light{0}; // the colour without the sun, and what the sun adds; as squares of the displayed values
        float solidity;
        Surface::Kind kind;
        bool receivesShadow;
    };
    struct Band;
    // The upper bits contain the piece, the lower bits the face in it.
    static constexpr int kPieceShift = 20;
    const Seen& Face(std::int32_t number) const
    {
        return (*m_faces)[static_cast<std::size_t>(number >> kPieceShift)]
                         [static_cast<std::size_t>(number & ((1 << kPieceShift) - 1))];
    }

    Four NearnessOfCells(int x, int y) const;
    void Add(std::vector<Seen>& faces, std::span<const Vec3> corners, const Surface& surface) const;
    void SortIntoBands();
    FourVecs Shade(const Seen& seen, const Four& x, const Four& y) const;
    struct Part // in cells; the edges on the right and at the bottom aren't included
    {
        int left, top, right, bottom;
    };
    void DrawBand(Picture& picture, std::span<const std::uint32_t> background, Band& band, const Part& part);
    void FindFaces(Band& band, const Part& part) const;
    void Paint(Picture& picture, Band& band, const Part& part);
    void Continue(Raster& before);
    void PaintFours(Picture& picture, const Seen& seen, int x, int y, int count) const;
    void PaintShared(Picture& picture, Band& band, int x, int y, const FourBits& faces) const;
    void PaintEdge(Picture& picture, int x, int y, const FourBits& faces) const;
    void PutRow(Picture& picture, int x, int y, const FourBits& pixels, int count) const;
    void Put(Picture& picture, int x, int y, int sample, std::int32_t pixel) const;

    const Camera& m_camera;
    const ShadowsOfAll m_shadows;
    const Vec3 m_toSun, m_sunlight, m_sky, m_earth;
    float m_day; // 0 in the evening and at night, 1 at noon
    // A cell has 2 x 2 samples. Its width is one pixel, or two while the world moves.
    const int m_cell;
    const bool m_sharesColors; // two by two cells have one where they show the same face
    int m_width, m_height;     // in cells
    Vec2 m_middle;             // in samples, as is all that follows
    float m_scale;             // of one unit at distance 1
    float m_pixelScale;        // that in pixels
    Vec3 m_eye, m_ahead, m_right, m_up;
    Vec3 m_corner, m_across, m_down; // direction of the first sample, and the steps to the next ones
    Vec3 m_fog;
    float m_fogStart, m_fogGrowth = 0;                              // density per unit of distance
    Reused<std::vector<std::vector<Seen>>, Raster> m_faces;         // for each piece
    Reused<std::vector<std::vector<std::int32_t>>, Raster> m_bands; // for each band of rows, the numbers of its faces
    Reused<std::vector<float>, Raster> m_nearness;                  // for each cell
};

} // namespace kelmor
