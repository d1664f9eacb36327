#include "battle/ai/ways/TargetPather.h"

#include "battle/Battle.h"
#include "battle/ai/ArmyAI.h"
#include "battle/ai/ways/PathFinder.h"
#include "config/Session.h"
#include "engine/Engine.h"

#include <algorithm>
#include <vector>

namespace kelmor
{
namespace
{
constexpr double kPathRefreshTime = 0.25; // seconds
constexpr int kMostInAFrame = 4;          // the others wait for the next one

struct TargetPathInfo
{
    Ref<const ArmyAI> m_owner;
    TargetPather::Pair m_targetInfo;
    std::shared_ptr<const GridPaths::Way> m_path;
    double m_updateTime = -kPathRefreshTime; // the game's clock
    double m_decidedAt = 0;                  // for this side
    bool m_hasFailed = false;
};

struct State
{
    std::vector<TargetPathInfo> paths;
    double frame = 0; // the game's clock
    int searched = 0; // in it
};
Session<State> s;

bool MaySearch()
{
    if (s->frame != Clock::Game()) {
        s->frame = Clock::Game();
        s->searched = 0;
    }
    return s->searched++ < kMostInAFrame;
}

// The remaining corners are the same and the ends are close together: the old path can be kept. After the last corner the path
// is straight.
bool IsStillRight(const GridPaths::Way& old, const GridPaths::Way& now)
{
    constexpr float kNearly = 1.5f;
    const bool isStraight = now.points.size() == 2;
    if (now.points.size() > old.points.size() || (isStraight && old.points.size() > 2)) return false;
    return std::ranges::equal(now.points.begin() + 1, now.points.end(),
                              old.points.end() - (now.points.end() - now.points.begin() - 1), old.points.end(),
                              [](const Vec3& one, const Vec3& other) { return glm::distance(one, other) < kNearly; });
}

bool TurnsBack(const Army& army, const GridPaths::Way& way)
{
    return glm::dot(way.points[1] - way.points[0], army.Forward()) < 0;
}

// An army that stands has finished its old path. Otherwise it keeps its path for a while, so that it doesn't alternate between
// two ways round an obstacle.
bool IsBetter(const TargetPathInfo& path, const GridPaths::Way& way)
{
    constexpr double kDecided = 2; // seconds
    const Army& army = *path.m_owner->MyArmy;
    if (!path.m_path) return true;
    if (!army.IsMoving()) return way.points != path.m_path->points;
    const bool wavers = way.points.size() > 2 && TurnsBack(army, way) && Clock::Game() - path.m_decidedAt < kDecided;
    return !wavers && !IsStillRight(*path.m_path, way);
}

TargetPathInfo& PathFor(const TargetPather::Pair& pair)
{
    std::erase_if(s->paths, [](const TargetPathInfo& path) { return !path.m_owner; });
    auto known = std::ranges::find(s->paths, pair->Owner.Get(), [](const TargetPathInfo& path) { return path.m_owner.Get(); });
    if (known == s->paths.end()) known = s->paths.insert(known, {.m_owner = pair->Owner});
    if (known->m_targetInfo != pair) *known = {.m_owner = pair->Owner, .m_targetInfo = pair};
    return *known;
}
} // namespace

std::shared_ptr<const GridPaths::Way> TargetPather::GetPath(const Pair& pair)
{
    if (!pair || !pair->Owner || !pair->Target) return nullptr;
    TargetPathInfo& path = PathFor(pair);
    if (Clock::Game() - path.m_updateTime < kPathRefreshTime || !MaySearch()) return path.m_path;
    path.m_updateTime = Clock::Game();
    GridPaths::Way way = PathFinder::FindPathTo(*pair->Owner, *pair->Target, pair->SlotNum);
    path.m_hasFailed = !way;
    if (!way)
        path.m_path = nullptr;
    else if (IsBetter(path, way)) {
        if (!path.m_path || TurnsBack(*pair->Owner->MyArmy, way)) path.m_decidedAt = Clock::Game();
        path.m_path = std::make_shared<const GridPaths::Way>(std::move(way));
    }
    return path.m_path;
}

bool TargetPather::HasPathFailed(const Pair& pair) { return pair && pair->Owner && PathFor(pair).m_hasFailed; }

void TargetPather::ClearPathFor(const ArmyAI& ai)
{
    std::erase_if(s->paths, [&](const TargetPathInfo& path) { return path.m_owner == &ai; });
}

} // namespace kelmor
