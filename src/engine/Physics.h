#pragma once

#include "engine/Listed.h"
#include "engine/Object.h"
#include "engine/Space.h"

#include <limits>
#include <optional>

namespace kelmor
{

// A shape that can be hit by rays and touched by bodies. There are no collisions: nothing is pushed away.
class Collider : public Component, public Listed<Collider>
{
    COMPONENT(Collider)

    bool isTrigger = false; // only triggers report contacts; rays hit all colliders

    virtual Bounds GetBounds() const = 0;

    struct Hit
    {
        float distance;
        Vec3 normal;
    };
    // Returns nothing if the ray begins inside the shape.
    virtual std::optional<Hit> Meet(const Ray& ray) const = 0;

protected:
    void Enabled() override { Enlist(); }
    void Disabled() override { Strike(); }

private:
    friend class PhysicsWorld;
};

class BoxCollider : public Collider
{
    COMPONENT(BoxCollider)
    Vec3 center{0}, size{1};
    Bounds GetBounds() const override { return Bounds::Of(GetObject().ToWorld(), center, size); }
    std::optional<Hit> Meet(const Ray& ray) const override;
};

class SphereCollider : public Collider
{
    COMPONENT(SphereCollider)
    Vec3 center{0};
    float radius = 0.5f;
    Bounds GetBounds() const override;
    std::optional<Hit> Meet(const Ray& ray) const override;
};

// The ground: a grid of heights, row by row, beginning at the corner with the lowest x and z. It is centred on its object.
// Without heights it is flat.
class GroundCollider : public Collider
{
    COMPONENT(GroundCollider)
    Vec2 size{100};
    int columns = 0; // heights per row
    std::vector<float> heights;
    Bounds GetBounds() const override;
    std::optional<Hit> Meet(const Ray& ray) const override;

private:
    int Rows() const { return columns > 1 ? static_cast<int>(heights.size()) / columns : 0; }
};

struct RayHit
{
    Ref<Object> object;
    Vec3 point{0}, normal{0};
    float distance = 0;
};

class Physics
{
public:
    static constexpr float kAnyLength = std::numeric_limits<float>::max();

    // Rays also hit widgets that can be touched, on the widgets' layers.
    static std::optional<RayHit> Cast(const Ray& ray, LayerMask layers, float length = kAnyLength);
    static std::vector<RayHit> CastAll(const Ray& ray, LayerMask layers, float length = kAnyLength); // sorted by distance

    static constexpr Vec3 kGravity{0, -9.81f, 0};
};

// Sent to both objects in every physics step while a trigger touches another collider. One of them must have a body.
inline Message<Ref<Object>> OnContact_{"OnContact"};

// Moves an object like a thrown one, in steps of 0.02 s of game time.
class Body : public Component
{
    COMPONENT(Body)

    Vec3 velocity{0};
    Vec3 turning{0};      // in degrees per second about the axes of the world
    bool isFixed = false; // the body is only moved by code
    bool hasGravity = true;

protected:
    void Enabled() override;
    void Disabled() override;
};

} // namespace kelmor
