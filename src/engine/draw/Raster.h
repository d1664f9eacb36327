#pragma once

#include "engine/Camera.h"

#include <array>
#include <span>
#include <vector>

namespace kelmor
{

class Picture;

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
    bool castsShadow = true, receivesShadow = true;
};

// Faces of the world on their way into a picture. The nearest one is seen, whatever the order; the sun throws the shadows of
// all on each other.
class Raster
{
public:
    Raster(const Camera& camera, const Vec3& toSun, const Vec3& sunlight);

    // Flat and convex, at most four corners; they go round clockwise for whoever sees the face.
    void Add(std::span<const Vec3> corners, const Surface& surface);

    // As large as the camera's rectangle. What shows no face stays as it is.
    void Draw(Picture& picture);
    // After that: whether something stands before a point that lies so far ahead of the camera.
    bool IsHidden(int x, int y, float distance) const;

private:
    // A face as seen from somewhere: an outline in pixels, and a plane over them that tells how near it is.
    struct Flat
    {
        std::array<Vec2, 5> points;
        int count = 0;
        Vec3 nearness{0}; // by x, by y, and at the corner of the picture; larger is nearer
        float top = 0, bottom = 0;
        float NearnessAt(float x, float y) const { return nearness.x * x + nearness.y * y + nearness.z; }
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

    void AddShadow(std::span<const Vec3> corners);
    void DrawShadows();
    void SumUpShadows();
    float Sunlight(const Vec3& point) const; // 0 to 1
    Vec3 Shade(const Seen& seen, float x, float y) const;
    void DrawBand(Picture& picture, Band& band, int from, int to);

    const Camera& m_camera;
    const Vec3 m_toSun;
    Vec3 m_sunlight, m_sky, m_earth;
    int m_width, m_height;
    float m_scale; // pixels of one unit at distance 1
    Vec3 m_eye, m_ahead, m_right, m_up;
    std::vector<Seen> m_faces;

    // The sun's view: across, up, and along its rays.
    Vec3 m_sunRight, m_sunUp;
    struct Caster
    {
        std::array<Vec3, 4> corners; // in the sun's view
        int count;
    };
    std::vector<Caster> m_casters;
    Vec3 m_shadowCorner{0};
    float m_shadowScale = 0;
    std::vector<float> m_shadows;     // how near to the sun the first thing is that each of its rays meets
    std::vector<Vec2> m_shadowRanges; // the least and the most round each tile of them

    std::vector<float> m_nearness; // of each pixel
};

} // namespace kelmor
