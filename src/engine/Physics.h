#pragma once

#include "engine/Listed.h"
#include "engine/Object.h"
#include "engine/Space.h"

#include <limits>
#include <optional>

namespace kelmor
{

// Shapes that rays find and bodies touch. Nothing pushes anything.
class Collider : public Component, public Listed<Collider>
{
    COMPONENT(Collider)

    bool isTrigger = false; // only these report contacts; rays find all

    virtual Bounds GetBounds() const = 0;

    struct Hit
    {
        float distance;
        Vec3 normal;
    };
    // From outside only: a shape that contains the origin isn't hit.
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

// The ground: heights at the crossings of a grid, row after row, from the corner of least x and z. Its middle is at its
// object's place. Without heights it is flat.
class GroundCollider : public Collider
{
    COMPONENT(GroundCollider)
    Vec2 size{100};
    int columns = 0; // of heights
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

    // Touchable widgets are found on their layers like any shape.
    static std::optional<RayHit> Cast(const Ray& ray, LayerMask layers, float length = kAnyLength);
    static std::vector<RayHit> CastAll(const Ray& ray, LayerMask layers, float length = kAnyLength); // nearest first

    static constexpr Vec3 kGravity{0, -9.81f, 0};
};

// Told at every physics step, to both, as long as a trigger shape and another one touch; one of them has a body.
inline Message<Ref<Object>> OnContact_{"OnContact"};

// Flies as it was thrown, in steps of 0.02 s of the game.
class Body : public Component
{
    COMPONENT(Body)

    Vec3 velocity{0};
    Vec3 turning{0};      // degrees a second, about each axis of the world
    bool isFixed = false; // moved by the game alone
    bool hasGravity = true;

    void Push(const Vec3& force) { m_force += force; } // until the next step, on a mass of 1

protected:
    void Enabled() override;
    void Disabled() override;

private:
    friend class PhysicsWorld;
    Vec3 m_force{0};
};

} // namespace kelmor
