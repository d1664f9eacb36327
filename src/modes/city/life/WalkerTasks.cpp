#include "engine/BehaviorTree.h"
#include "engine/Engine.h"
#include "engine/Geometry.h"
#include "engine/Random.h"
#include "engine/Tween.h"
#include "modes/city/BuildingCtrl.h"
#include "modes/city/life/VisualPath.h"
#include "modes/city/life/Walkers.h"

#include <glm/gtc/quaternion.hpp>

// The behaviour tasks of people in the city: find a point, go there, look around, and release the point.
namespace kelmor
{

void VisualPath::Describe(Type<Self>& type) { type.Fields<&Self::points>(); }

void CityVisualEntity::Describe(Type<Self>& type) { type.On(OnSelectionChanged_, &Self::OnSelectionChanged); }

void CityVisualEntity::OnSelectionChanged(const bool& selected)
{
    if (m_OnSelected) m_OnSelected(selected);
}

void CityVisualEntity::StartProgress(std::string_view tree)
{
    static const Name kMoveSpeed{"MoveSpeed"};
    auto& mind = GetObject().GetOrAdd<BehaviorTree>();
    if (mind.Use(tree, *this)) mind.Set(kMoveSpeed, init_param.move_speed);
}

void CityVisualEntity::Disabled()
{
    for (CityTroopVisualPoint* point : Object::FindAll<CityTroopVisualPoint>())
        if (point->IsOf(GetObject())) point->SetOccupy(nullptr);
}

namespace
{
using Place = TreeVariable<Ref<Component>>; // a point where people can stand
CityTroopVisualPoint* PointOf(const Place& place) { return dynamic_cast<CityTroopVisualPoint*>((*place).Get()); }

// Finds a free point without reserving it.
struct CityVisualGetPoint
{
    Place result;
    TaskStatus Tick(CityVisualEntity& walker)
    {
        CityTroopVisualPoint* free = CityTroopVisualPoint::GetFilterFreePoint(walker.init_param.target_tag);
        if (!free) return TaskStatus::Failure;
        *result = Ref<Component>(free);
        return TaskStatus::Success;
    }
};
const TreeTask<CityVisualGetPoint, &CityVisualGetPoint::result> s_getPoint{"CityVisualGetPoint"};

// Chooses a random neighbour of the point.
struct CityVisualGetNeighborPoint
{
    Place nowPoint;
    TaskStatus Tick(CityVisualEntity& walker)
    {
        static const Name kIdleLookDir{"IdleLookDir"};
        CityTroopVisualPoint* now = PointOf(nowPoint);
        if (!now) return TaskStatus::Failure;
        if (const auto& all = now->neighbors; !all.empty())
            if (const auto& next = all[static_cast<std::size_t>(Random::Whole(0, static_cast<int>(all.size())))]) {
                now = next.Get();
                *nowPoint = Ref<Component>(now);
            }
        if (auto* tree = walker.GetObject().Get<BehaviorTree>()) tree->Set(kIdleLookDir, AnglesOf(now->GetObject().Rotation()));
        return TaskStatus::Success;
    }
};
const TreeTask<CityVisualGetNeighborPoint, &CityVisualGetNeighborPoint::nowPoint> s_getNeighbor{"CityVisualGetNeighborPoint"};

bool IsFree(const Place& place, const CityVisualEntity& walker)
{
    const CityTroopVisualPoint* point = PointOf(place);
    return point && (!point->Occupy() || point->IsOf(walker.GetObject()));
}
struct CityVisualIsFree
{
    Place point;
    bool Tick(CityVisualEntity& walker) { return IsFree(point, walker); }
};
const TreeTask<CityVisualIsFree, &CityVisualIsFree::point> s_isFree{"CityVisualIsFree"};

// Moves the person to the point at once, with the point's rotation.
struct CityVisualSyncToPoint
{
    Place point;
    float rotateTime = 0; // seconds
    float rotateTimeLeft = 0;
    void Start(CityVisualEntity& walker)
    {
        const CityTroopVisualPoint* to = PointOf(point);
        if (!to) return;
        Object& self = walker.GetObject();
        self.SetPosition(to->GetObject().Position());
        const Quat turn = to->GetObject().Rotation();
        const Quat own = self.Parent() ? glm::conjugate(self.Parent()->Rotation()) * turn : turn;
        Tweens::Turn(self, AnglesOf(own), {.seconds = rotateTime, .ease = Ease::Linear});
        rotateTimeLeft = rotateTime;
    }
    TaskStatus Tick(CityVisualEntity& walker)
    {
        const CityTroopVisualPoint* to = PointOf(point);
        if (!to) return TaskStatus::Failure;
        rotateTimeLeft -= static_cast<float>(Clock::Frame());
        if (rotateTimeLeft > 0) return TaskStatus::Running;
        Tweens::StopAll(walker.GetObject());
        walker.GetObject().SetRotation(to->GetObject().Rotation());
        return TaskStatus::Success;
    }
};
const TreeTask<CityVisualSyncToPoint, &CityVisualSyncToPoint::point, &CityVisualSyncToPoint::rotateTime> s_sync{
    "CityVisualSyncToPoint"};

// Reserves or releases the point.
struct CityVisualChangePointState
{
    Place target;
    bool occupy = false;
    TaskStatus Tick(CityVisualEntity& walker)
    {
        CityTroopVisualPoint* point = PointOf(target);
        if (!point) return TaskStatus::Failure;
        point->SetOccupy(occupy ? &walker.GetObject() : nullptr);
        return TaskStatus::Success;
    }
};
const TreeTask<CityVisualChangePointState, &CityVisualChangePointState::target, &CityVisualChangePointState::occupy>
    s_changeState{"CityVisualChangePointState"};

struct CityVisualLinger
{
    float from = 1, to = 5; // seconds
    float left = 0;
    void Start(CityVisualEntity&) { left = Random::Real(from, to); }
    TaskStatus Tick(CityVisualEntity&)
    {
        left -= static_cast<float>(Clock::Frame());
        return left > 0 ? TaskStatus::Running : TaskStatus::Success;
    }
};
const TreeTask<CityVisualLinger, &CityVisualLinger::from, &CityVisualLinger::to> s_linger{"CityVisualLinger"};

struct CityMoveToward
{
    Place targetTransform;
    TreeVariable<float> speed;
    float arriveDistance = 0.1f; // squared
    bool lookAtTarget = true;
    float maxLookAtRotationDelta = 0; // degrees in a step
    TaskStatus Tick(CityVisualEntity& walker)
    {
        if (!*targetTransform) return TaskStatus::Failure;
        Object& self = walker.GetObject();
        const Vec3 there = (*targetTransform)->GetObject().Position(), way = there - self.Position();
        if (glm::dot(way, way) < arriveDistance) return TaskStatus::Success;
        self.SetPosition(MoveTowards(self.Position(), there, *speed * static_cast<float>(Clock::Frame())));
        const Vec3 left = there - self.Position(), ahead(left.x, 0, left.z);
        if (lookAtTarget && ahead != Vec3(0))
            self.SetRotation(TurnTowards(self.Rotation(), LookAlong(ahead), maxLookAtRotationDelta));
        return TaskStatus::Running;
    }
};
const TreeTask<CityMoveToward, &CityMoveToward::targetTransform, &CityMoveToward::speed, &CityMoveToward::arriveDistance,
               &CityMoveToward::lookAtTarget, &CityMoveToward::maxLookAtRotationDelta>
    s_moveToward{"CityMoveToward"};

struct VisualPathWalker
{
    Place path;
    float speed = 0, maxDegreeDelta = 0; // in a step
    int currentIndex = 0;
    void Start(Component&) { currentIndex = 0; }
    TaskStatus Tick(Component& walker)
    {
        const auto* way = dynamic_cast<const VisualPath*>((*path).Get());
        const auto index = static_cast<std::size_t>(currentIndex);
        if (!way || index >= way->points.size() || !way->points[index]) return TaskStatus::Failure;
        Object &self = walker.GetObject(), &node = *way->points[index];
        const float distance = glm::length(node.Position() - self.Position());
        self.SetPosition(MoveTowards(self.Position(), node.Position(), speed));
        self.SetRotation(TurnTowards(self.Rotation(), node.Rotation(), maxDegreeDelta));
        if (distance >= speed) return TaskStatus::Running;
        return ++currentIndex == static_cast<int>(way->points.size()) ? TaskStatus::Success : TaskStatus::Running;
    }
};
const TreeTask<VisualPathWalker, &VisualPathWalker::path, &VisualPathWalker::speed, &VisualPathWalker::maxDegreeDelta>
    s_walkPath{"VisualPathWalker"};
} // namespace

} // namespace kelmor
