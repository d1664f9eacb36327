#pragma once

#include "engine/Camera.h"
#include "engine/draw/Parallel.h"

#include <array>
#include <memory>
#include <span>
#include <vector>

namespace kelmor
{

class Picture;
class Shadows;

// Between 0 and 1; the same for the same numbers on every machine.
inline float Chance(int x, int y = 0, int seed = 0)
{
    std::uint32_t number = static_cast<std::uint32_t>(x) * 374761393u + static_cast<std::uint32_t>(y) * 668265263u +
                           static_cast<std::uint32_t>(seed) * 69069u + 974711u;
    number = (number ^ number >> 13) * 1274126177u;
    return static_cast<float>((number ^ number >> 16) & 0xFFFF) / 65535;
}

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
};

// Faces of the world on their way into a picture. The nearest one is seen, whatever the order.
class Raster
{
public:
    enum class Care
    {
        Still, // four looks at each pixel: smooth edges
        Moving // one look, and one colour for four pixels wherever they show the same face: a fifth of the work
    };
    Raster(const Camera& camera, std::shared_ptr<const Shadows> shadows, const Vec3& sunlight, Care care = Care::Still);

    // Flat and convex, at most four corners; they go round clockwise for whoever sees the face.
    void Add(std::span<const Vec3> corners, const Surface& surface);

    // As large as the camera's rectangle. What shows no face stays as it is.
    void Draw(Picture& picture);
    // After that: whether something stands before a point that lies so far ahead of the camera.
    bool IsHidden(int x, int y, float distance) const;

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
        Surface::Kind kind;
        bool receivesShadow;
    };
    struct Band;

    FourVecs Shade(const Seen& seen, const Four& x, const Four& y) const;
    void FindFaces(Band& band, int from, int to) const;
    void Paint(Picture& picture, const Band& band, int from, int to);
    void PaintEdge(Picture& picture, int x, int y, const FourBits& faces) const;
    void Put(Picture& picture, int x, int y, int look, std::int32_t pixel) const;

    const Camera& m_camera;
    const std::shared_ptr<const Shadows> m_shadows;
    const Vec3 m_sunlight, m_sky, m_earth;
    // Two by two looks make a cell. It is one pixel, or while the world moves two by two of them.
    const int m_cell;
    int m_width, m_height; // in cells
    Vec2 m_middle;         // in looks, as is all that follows
    float m_scale;         // of one unit at distance 1
    float m_pixelScale;    // that in pixels
    Vec3 m_eye, m_ahead, m_right, m_up;
    Vec3 m_corner, m_across, m_down; // where the first look goes, and how the next ones differ
    Vec3 m_fog;
    float m_fogStart, m_fogGrowth = 0; // how much thicker with each unit
    std::vector<Seen> m_faces;
    std::vector<float> m_nearness; // of each cell
};

} // namespace kelmor
