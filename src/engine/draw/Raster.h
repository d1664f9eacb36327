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

// What a face looks like before light falls on it.
struct Surface
{
    Color color;
    enum class Kind : unsigned char
    {
        Plain,
        Rough,   // grass, earth, rock: never quite even
        Masonry, // in courses: walls of stone, roofs of tiles
        Water,
        Shining // by itself
    };
    Kind kind = Kind::Plain;
    bool receivesShadow = true;
    float solidity = 1; // below it only some grains of the face are there
};

// Faces of the world on their way into a picture. The nearest one is seen, whatever the order.
class Raster
{
public:
    enum class Care
    {
        Still,  // four looks at each pixel: smooth edges
        Lively, // the same, but within a face one colour for four pixels: nobody sees that while it moves
        Moving  // one look, and one colour for four pixels wherever they show the same face: a fifth of the work
    };
    // What throws shadows: one for what stands still, one for what moves; either may be absent.
    using ShadowsOfAll = std::array<std::shared_ptr<const Shadows>, 2>;
    Raster(const Camera& camera, const Vec3& toSun, const Vec3& sunlight, ShadowsOfAll shadows, Care care = Care::Still);

    // Many pieces of work side by side; each adds its faces:
    //     raster.Collect(count, [&](int piece, const auto& add) { add(corners, surface); });
    // A face is flat and convex with at most four corners, which go round clockwise for whoever sees it.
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

    // As large as the camera's rectangle. Where there is no face the background is seen, a colour for each row; without any
    // the picture stays as it is.
    void Draw(Picture& picture, std::span<const std::uint32_t> background = {});
    // After that: whether something stands before a point that lies so far ahead of the camera.
    bool IsHidden(int x, int y, float distance) const;
    // The same for four pixels side by side: how near the faces are, larger is nearer, and how near a point would be.
    Four Nearness(int x, int y) const;
    float NearnessOf(float distance) const;

private:
    // A face as seen from somewhere: an outline in looks, and a plane over them that tells how near it is.
    struct Flat
    {
        std::array<Vec2, 5> points;
        int count = 0;
        Vec3 nearness{0}; // by x, by y, and at the corner of the picture; larger is nearer
        float top = 0, bottom = 0;
        Four NearnessAt(const Four& x, const Four& y) const { return nearness.x * x + nearness.y * y + nearness.z; }
    };
    struct Seen
    {
        Flat flat;
        Vec3 normal{0};
        Vec3 shade{0}, light{0}; // its colour without the sun, and what that adds; squares of what is shown
        float solidity;
        Surface::Kind kind;
        bool receivesShadow;
    };
    struct Band;
    // Which piece it came from, and which of its faces.
    static constexpr int kPieceShift = 20;
    const Seen& Face(std::int32_t number) const
    {
        return (*m_faces)[static_cast<std::size_t>(number >> kPieceShift)]
                         [static_cast<std::size_t>(number & ((1 << kPieceShift) - 1))];
    }

    void Add(std::vector<Seen>& faces, std::span<const Vec3> corners, const Surface& surface) const;
    void SortIntoBands();
    FourVecs Shade(const Seen& seen, const Four& x, const Four& y) const;
    void FindFaces(Band& band, int from, int to) const;
    void Paint(Picture& picture, const Band& band, int from, int to);
    void PaintFours(Picture& picture, const Seen& seen, int x, int y, int count) const;
    void PaintEdge(Picture& picture, int x, int y, const FourBits& faces) const;
    void Put(Picture& picture, int x, int y, int look, std::int32_t pixel) const;

    const Camera& m_camera;
    const ShadowsOfAll m_shadows;
    const Vec3 m_toSun, m_sunlight, m_sky, m_earth;
    // Two by two looks make a cell. It is one pixel, or while the world moves two by two of them.
    const int m_cell;
    const bool m_sharesColors; // two by two cells have one where they show the same face
    int m_width, m_height;     // in cells
    Vec2 m_middle;             // in looks, as is all that follows
    float m_scale;             // of one unit at distance 1
    float m_pixelScale;        // that in pixels
    Vec3 m_eye, m_ahead, m_right, m_up;
    Vec3 m_corner, m_across, m_down; // where the first look goes, and how the next ones differ
    Vec3 m_fog;
    float m_fogStart, m_fogGrowth = 0;                              // how much thicker with each unit
    Reused<std::vector<std::vector<Seen>>, Raster> m_faces;         // by piece
    Reused<std::vector<std::vector<std::int32_t>>, Raster> m_bands; // the numbers of the faces that each of them meets
    Reused<std::vector<float>, Raster> m_nearness;                  // of each cell
};

} // namespace kelmor
