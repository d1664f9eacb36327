#include "engine/Physics.h"

#include "engine/Engine.h"
#include "engine/Geometry.h"
#include "engine/ui/UIView.h"

#include <algorithm>
#include <cmath>

namespace kelmor
{

namespace
{
std::vector<Body*> s_bodies;

// Tests the touch area of a widget, which has no depth.
std::optional<float> Meet(const Ray& ray, const UIWidget& widget)
{
    const Matrix toWidget = glm::inverse(widget.GetObject().ToWorld());
    const Vec3 from = Vec3(toWidget * Vec4(ray.origin, 1)), way = Vec3(toWidget * Vec4(ray.direction, 0));
    if (std::abs(way.z) < 1e-6f) return {};
    const float distance = -from.z / way.z;
    if (distance < 0 || !widget.TouchBox().Contains(Vec2(from + way * distance))) return {};
    return distance;
}

bool Overlap(const Bounds& a, const Bounds& b)
{
    const Vec3 apart = glm::abs(a.center - b.center) * 2.0f;
    const Vec3 sizes = a.size + b.size;
    return apart.x <= sizes.x && apart.y <= sizes.y && apart.z <= sizes.z;
}
} // namespace

// ---- shapes

void Collider::Describe(Type<Self>& type) { type.Fields<&Self::isTrigger>(); }

void BoxCollider::Describe(Type<Self>& type) { type.Fields<&Self::center, &Self::size>(); }
void SphereCollider::Describe(Type<Self>& type) { type.Fields<&Self::center, &Self::radius>(); }
void GroundCollider::Describe(Type<Self>& type) { type.Fields<&Self::size, &Self::columns, &Self::heights>(); }

std::optional<Collider::Hit> BoxCollider::Meet(const Ray& ray) const
{
    const Matrix& place = GetObject().ToWorld();
    const Matrix toBox = glm::inverse(place);
    const Vec3 from = Vec3(toBox * Vec4(ray.origin, 1)) - center, way = Vec3(toBox * Vec4(ray.direction, 0));
    float enter = -Physics::kAnyLength, leave = Physics::kAnyLength;
    int side = 0;
    for (int axis = 0; axis < 3; ++axis) {
        const float half = size[axis] / 2;
        if (std::abs(way[axis]) < 1e-9f) {
            if (std::abs(from[axis]) > half) return {};
            continue;
        }
        const float a = (-half - from[axis]) / way[axis], b = (half - from[axis]) / way[axis];
        if (std::min(a, b) > enter) {
            enter = std::min(a, b);
            side = axis;
        }
        leave = std::min(leave, std::max(a, b));
    }
    if (enter > leave || enter < 0) return {};
    const Vec3 normal = Vec3(place[side]) * (way[side] > 0 ? -1.0f : 1.0f);
    return Hit{enter, Direction(normal)};
}

Bounds SphereCollider::GetBounds() const
{
    const Matrix& place = GetObject().ToWorld();
    float scale = 0;
    for (int axis = 0; axis < 3; ++axis) scale = std::max(scale, glm::length(Vec3(place[axis])));
    return {Vec3(place * Vec4(center, 1)), Vec3(2 * radius * scale)};
}

std::optional<Collider::Hit> SphereCollider::Meet(const Ray& ray) const
{
    const Bounds bounds = GetBounds();
    const float reach = bounds.size.x / 2;
    const Vec3 away = ray.origin - bounds.center;
    const float along = glm::dot(away, ray.direction), outside = glm::dot(away, away) - reach * reach;
    const float root = along * along - outside;
    if (outside <= 0 || along >= 0 || root < 0) return {};
    const float distance = -along - std::sqrt(root);
    return Hit{distance, Direction(ray.At(distance) - bounds.center)};
}

Bounds GroundCollider::GetBounds() const
{
    const auto [low, high] = std::minmax_element(heights.begin(), heights.end());
    const float from = heights.empty() ? 0 : *low, to = heights.empty() ? 0 : *high;
    return Bounds::Of(GetObject().ToWorld(), {0, (from + to) / 2, 0}, {size.x, to - from, size.y});
}

std::optional<Collider::Hit> GroundCollider::Meet(const Ray& ray) const
{
    const Matrix& place = GetObject().ToWorld();
    const Matrix toGround = glm::inverse(place);
    const Vec3 from = Vec3(toGround * Vec4(ray.origin, 1)), way = Vec3(toGround * Vec4(ray.direction, 0));
    const Vec2 half = size / 2.0f;
    const int rows = Rows();
    if (rows < 2) {
        if (way.y == 0) return {};
        const float distance = -from.y / way.y;
        const Vec3 point = from + way * distance;
        if (distance < 0 || std::abs(point.x) > half.x || std::abs(point.z) > half.y) return {};
        return Hit{distance, Direction(Vec3(place[1])) * (way.y > 0 ? -1.0f : 1.0f)};
    }

    // Visits the cells below the ray in order.
    const Vec2 cell{size.x / static_cast<float>(columns - 1), size.y / static_cast<float>(rows - 1)};
    const Vec2 start = (Vec2(from.x, from.z) + half) / cell, step = Vec2(way.x, way.z) / cell;
    float enter = 0, leave = Physics::kAnyLength;
    for (int axis = 0; axis < 2; ++axis) {
        const float most = static_cast<float>(axis == 0 ? columns - 1 : rows - 1);
        if (std::abs(step[axis]) < 1e-9f) {
            if (start[axis] < 0 || start[axis] > most) return {};
            continue;
        }
        const float a = -start[axis] / step[axis], b = (most - start[axis]) / step[axis];
        enter = std::max(enter, std::min(a, b));
        leave = std::min(leave, std::max(a, b));
    }
    const auto corner = [&](int column, int row) {
        return Vec3(static_cast<float>(column) * cell.x - half.x, heights[static_cast<std::size_t>(row * columns + column)],
                    static_cast<float>(row) * cell.y - half.y);
    };
    const auto meet = [&](const Vec3& a, const Vec3& b, const Vec3& c) -> std::optional<Hit> {
        const Vec3 ab = b - a, ac = c - a, across = glm::cross(way, ac);
        const float turned = glm::dot(ab, across);
        if (std::abs(turned) < 1e-12f) return {};
        const Vec3 away = from - a, beside = glm::cross(away, ab);
        const float u = glm::dot(away, across) / turned, v = glm::dot(way, beside) / turned;
        constexpr float kSeam = 1e-4f; // tolerance, so that no ray passes between two triangles
        const float distance = glm::dot(ac, beside) / turned;
        if (u < -kSeam || v < -kSeam || u + v > 1 + kSeam || distance < 0) return {};
        const Vec3 normal = Direction(Vec3(place * Vec4(glm::cross(ac, ab), 0)));
        return Hit{distance, glm::dot(normal, ray.direction) > 0 ? -normal : normal};
    };
    for (float at = enter; at <= leave;) {
        const Vec2 point = start + step * (at + 1e-5f);
        const int column = std::clamp(static_cast<int>(std::floor(point.x)), 0, columns - 2);
        const int row = std::clamp(static_cast<int>(std::floor(point.y)), 0, rows - 2);
        const Vec3 a = corner(column, row), b = corner(column + 1, row), c = corner(column, row + 1),
                   d = corner(column + 1, row + 1);
        const auto first = meet(a, b, c), second = meet(b, d, c);
        if (first || second) return !second || (first && first->distance < second->distance) ? first : second;
        float next = leave + 1;
        for (int axis = 0; axis < 2; ++axis) {
            if (std::abs(step[axis]) < 1e-9f) continue;
            const float edge = static_cast<float>(axis == 0 ? column : row) + (step[axis] > 0 ? 1.0f : 0.0f);
            next = std::min(next, (edge - start[axis]) / step[axis]);
        }
        at = std::max(next, at + 1e-4f);
    }
    return {};
}

// ---- rays

namespace
{
void EachHit(const Ray& ray, LayerMask layers, const auto& take)
{
    for (const Collider* collider : Collider::All()) {
        if (!(layers >> collider->GetObject().Layer() & 1)) continue;
        if (const auto hit = collider->Meet(ray)) take(collider->GetObject(), *hit);
    }
    static const LayerMask ui = MaskOf({"UI"});
    if (layers & ui)
        for (const UIView::Shown& shown : UIView::All())
            if (const UIWidget& widget = *shown.widget; widget.IsTouchable() && layers >> widget.GetObject().Layer() & 1)
                if (const auto distance = Meet(ray, widget)) take(widget.GetObject(), Collider::Hit{*distance, -ray.direction});
}
} // namespace

std::vector<RayHit> Physics::CastAll(const Ray& ray, LayerMask layers, float length)
{
    std::vector<RayHit> hits;
    EachHit(ray, layers, [&](Object& object, const Collider::Hit& hit) {
        if (hit.distance <= length) hits.push_back({object, ray.At(hit.distance), hit.normal, hit.distance});
    });
    std::ranges::stable_sort(hits, {}, &RayHit::distance);
    return hits;
}

std::optional<RayHit> Physics::Cast(const Ray& ray, LayerMask layers, float length)
{
    std::optional<RayHit> nearest;
    EachHit(ray, layers, [&](Object& object, const Collider::Hit& hit) {
        if (hit.distance <= length && (!nearest || hit.distance < nearest->distance))
            nearest = RayHit{object, ray.At(hit.distance), hit.normal, hit.distance};
    });
    return nearest;
}

// ---- bodies

void Body::Describe(Type<Self>& type) { type.Fields<&Self::velocity, &Self::turning, &Self::isFixed, &Self::hasGravity>(); }
void Body::Enabled() { s_bodies.push_back(this); }
void Body::Disabled() { std::erase(s_bodies, this); }

class PhysicsWorld
{
public:
    static void Step()
    {
        constexpr float kStep = 0.02f;
        for (Body* body : s_bodies) {
            if (body->isFixed) continue;
            if (body->hasGravity) body->velocity += Physics::kGravity * kStep;
            Object& object = body->GetObject();
            if (body->velocity != Vec3(0)) object.SetPosition(object.Position() + body->velocity * kStep);
            if (const float speed = glm::length(body->turning); speed > 0)
                object.SetRotation(TurnAbout(body->turning / speed, speed * kStep) * object.Rotation());
        }
        TellContacts();
    }

private:
    static void TellContacts()
    {
        if (s_bodies.empty()) return;
        std::vector<Bounds> bounds; // calculated once, because this takes a while for hilly ground
        for (const Collider* collider : Collider::All()) bounds.push_back(collider->GetBounds());
        std::vector<std::pair<Ref<Object>, Ref<Object>>> contacts;
        for (const Body* body : s_bodies) {
            Object& object = body->GetObject();
            for (const Component* component : object.Components()) {
                const auto* own = dynamic_cast<const Collider*>(component);
                if (!own || !own->IsActive()) continue;
                const Bounds& around = bounds[own->m_listedAt];
                for (std::size_t i = 0; i < bounds.size(); ++i) {
                    const Collider& other = *Collider::All()[i];
                    if (!Overlap(around, bounds[i]) || &other.GetObject() == &object || !(own->isTrigger || other.isTrigger) ||
                        !MeetsGround(around, other))
                        continue;
                    // Two bodies would report their contact twice.
                    const Body* second = other.GetObject().Get<Body>();
                    if (second && second->IsActive() && second < body) continue;
                    contacts.emplace_back(object, other.GetObject());
                }
            }
        }
        for (const auto& [a, b] : contacts) { // only now, because handlers may destroy objects
            if (a && b) a->Tell(OnContact_, b);
            if (a && b) b->Tell(OnContact_, a);
        }
    }

    // The bounding box of hilly ground is mostly empty, so it needs a closer test. All other shapes touch if their boxes
    // overlap.
    static bool MeetsGround(const Bounds& bounds, const Collider& other)
    {
        const auto* ground = dynamic_cast<const GroundCollider*>(&other);
        if (!ground || ground->heights.empty()) return true;
        const auto hit = ground->Meet({bounds.center + Vec3(0, bounds.size.y / 2 + 0.001f, 0), -kUp});
        return !hit || hit->distance <= bounds.size.y; // objects below the ground also touch it
    }
};

namespace
{
[[maybe_unused]] const bool s_inFrame = [] {
    Engine::AddToFrame(FrameStep::Physics, &PhysicsWorld::Step);
    return true;
}();
} // namespace

} // namespace kelmor
