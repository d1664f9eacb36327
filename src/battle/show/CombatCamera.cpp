#include "battle/show/CombatCamera.h"

#include "battle/CombatObjMgr.h"
#include "battle/ICombatObject.h"
#include "battle/flow/CombatMgr.h"
#include "battle/flow/DeployArea.h"
#include "engine/Engine.h"
#include "engine/Geometry.h"

#include <algorithm>
#include <cmath>

namespace kelmor
{
namespace
{
// Shares of the half picture that may be used: below lie the cards in a fight, above the clock.
constexpr float kSides = 0.86f, kTop = 0.8f, kBottom = 0.42f, kBottomBefore = 0.72f;
constexpr float kNearest = 30, kCloseUp = 20; // units away
constexpr float kCalm = 1.6f, kQuick = 5;     // how fast it gets there
constexpr float kHeight = 5;                  // of whoever stands somewhere, with his bar
bool IsDeploying() { return CombatMgr::Exists() && CombatMgr::Instance().IsInDeploy(); }
} // namespace

void CombatCamera::Watch()
{
    if (Camera* camera = Camera::Main()) camera->GetObject().GetOrAdd<CombatCamera>();
}

void CombatCamera::Created()
{
    m_camera = *GetObject().Get<Camera>();
    m_place = GetObject().Position();
    s_current = this;
}

void CombatCamera::Destroyed()
{
    if (s_current == this) s_current = nullptr;
}

std::vector<Vec3> CombatCamera::Interest() const
{
    if (!m_closeUp.empty()) return m_closeUp;
    std::vector<Vec3> points;
    const bool isDeploying = IsDeploying();
    if (isDeploying)
        for (const DeployGridPosition cell : {DeployGridPosition{0, 0}, {2, 0}, {0, 4}, {2, 4}})
            points.push_back(DeployArea::GridToWorld(cell));
    for (const ICombatObject* fighter : CombatObjMgr::GetFighters())
        if (fighter->ICO_IsAlive() && !(isDeploying && fighter->ICO_Team == proto::TEAM_FRIEND)) {
            points.push_back(fighter->ICO_Position());
            points.push_back(fighter->ICO_Position() - fighter->ICO_Forward() * 5.0f); // his soldiers
        }
    return points;
}

Vec3 CombatCamera::PlaceFor(const std::vector<Vec3>& points) const
{
    const Quat turn = GetObject().Rotation();
    const Vec3 ahead = turn * kForward, right = turn * kRight, up = turn * kUp;
    Vec3 low = points.front(), high = low;
    for (const Vec3& point : points) {
        low = glm::min(low, point);
        high = glm::max(high, point);
    }
    const Vec3 middle = (low + high) / 2.0f;
    const Rect pixels = m_camera->PixelRect();
    const float tall = std::tan(glm::radians(m_camera->fieldOfView) / 2), wide = tall * pixels.width / pixels.height;
    // The frame's lower part is taken: what is looked at lies above its middle.
    const float bottom = IsDeploying() ? kBottomBefore : kBottom, raise = (kTop - bottom) / 2;
    float distance = m_closeUp.empty() ? kNearest : kCloseUp;
    for (const Vec3& point : points)
        for (const float height : {0.0f, kHeight}) {
            const Vec3 from = point + Vec3(0, height, 0) - middle;
            const float x = std::abs(glm::dot(from, right)), y = glm::dot(from, up), z = glm::dot(from, ahead);
            const float share = y > 0 ? kTop - raise : bottom + raise;
            distance = std::max({distance, x / (wide * kSides) - z, std::abs(y) / (tall * share) - z});
        }
    return middle - ahead * distance - up * (distance * tall * raise);
}

void CombatCamera::LateUpdate()
{
    const std::vector<Vec3> points = Interest();
    if (points.empty()) return;
    const auto seconds = static_cast<float>(Clock::Frame());
    const Vec3 wanted = PlaceFor(points);
    const float speed = m_closeUp.empty() ? kCalm : kQuick;
    m_place = std::exchange(m_isPlaced, true) ? m_place + (wanted - m_place) * (1 - std::exp(-seconds * speed)) : wanted;
    Vec3 shaken = m_place;
    if (m_shake > 0.01f) {
        const float now = static_cast<float>(Clock::Game()) * 47;
        shaken += GetObject().Rotation() * Vec3(std::sin(now), std::sin(now * 1.37f + 1), 0) * m_shake;
        m_shake *= std::exp(-seconds * 6);
    }
    // A step that nobody sees isn't made: a resting picture is drawn with all care.
    if (glm::length(shaken - GetObject().Position()) > 0.02f) GetObject().SetPosition(shaken);
}

void CombatCamera::Begin(ICombatObject& caster, const AbilityDataFXPack&, const Targets& targets)
{
    m_closeUp = {caster.ICO_Position()};
    for (const auto& target : targets)
        if (target) m_closeUp.push_back(target->ICO_Position());
}

void CombatCamera::End(std::function<void()> whenOver)
{
    m_closeUp.clear();
    if (whenOver) whenOver();
}

void CombatCamera::Shake(ScreenShakeSize size) { m_shake = 0.25f + 0.25f * static_cast<float>(size); }

} // namespace kelmor
