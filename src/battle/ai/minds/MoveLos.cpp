#include "battle/Battlefield.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/Post.h"
#include "battle/ai/ArmyAI.h"
#include "battle/ai/ways/TargetMgr.h"
#include "engine/BehaviorTree.h"
#include "engine/Engine.h"
#include "engine/Geometry.h"
#include "engine/Log.h"

// Moves until the target can be attacked: melee armies to their place beside it, ranged ones only into range.
namespace kelmor
{
namespace
{
class IAiActionMoveLos
{
public:
    explicit IAiActionMoveLos(ArmyAI& ai) : myAi(ai) {}
    virtual ~IAiActionMoveLos() = default;
    virtual void Start() = 0;
    virtual TaskStatus Update() = 0;
    virtual void End()
    {
        if (wasMoving) Post::MoveStop(myAi.MyArmy->ICO_Id, myAi.Position());
    }

protected:
    bool IsWithin(float range) const // of the army's future position
    {
        return Battlefield::IsWithinRange(myAi.Position(),
                                          TargetMgr::GetSlotPosition(*m_moveTarget->Target, m_moveTarget->SlotNum), range);
    }
    ArmyAI& myAi;
    std::shared_ptr<const TargetInfo> m_moveTarget;
    bool wasMoving = false;
};

class AiActionMoveLosMelee final : public IAiActionMoveLos
{
public:
    using IAiActionMoveLos::IAiActionMoveLos;
    void Start() override
    {
        wasMoving = false;
        m_moveTarget = myAi.CurrentTarget;
        if (!m_moveTarget || !m_moveTarget->Target || IsWithin(0)) return;
        wasMoving = true;
        const ArmyAI& target = *m_moveTarget->Target;
        Post::MoveToTarget(myAi.MyArmy->ICO_Id, target.MyArmy->ICO_Id,
                           TargetMgr::GetSlotPosition(target, m_moveTarget->SlotNum) - target.Position());
    }
    TaskStatus Update() override
    {
        if (!m_moveTarget || !m_moveTarget->Target || myAi.CurrentTarget != m_moveTarget) return TaskStatus::Failure;
        return !wasMoving || IsWithin(0) ? TaskStatus::Success : TaskStatus::Running;
    }
};

// Moves straight ahead and passes other armies on the side with more room.
class AiActionMoveLosRangedAvoid final : public IAiActionMoveLos
{
public:
    using IAiActionMoveLos::IAiActionMoveLos;
    void Start() override
    {
        m_moveTarget = myAi.CurrentTarget;
        m_way = Way::None;
        wasMoving = false;
    }
    TaskStatus Update() override
    {
        if (!myAi.CurrentTarget || !myAi.CurrentTarget->Target || myAi.CurrentTarget != m_moveTarget)
            return TaskStatus::Failure;
        if (IsWithin(myAi.MyArmy->ICO_Stats.AttackRange() + kMoveRangeTolerance)) return TaskStatus::Success;
        const auto frame = static_cast<float>(Clock::Frame());
        m_decisionTimer -= frame;
        m_stood = myAi.MyArmy->IsMoving() ? 0 : m_stood + frame;
        const ArmyAI* blocker = FindBlocker();
        if (m_way == Way::Avoid && !blocker) m_decisionTimer = kDecisionTimeDirect;
        // At the target's last known position.
        const bool isClear = m_way == Way::Avoid && !blocker, hasStopped = m_stood > kStops;
        if (m_way == Way::None || isClear || hasStopped)
            MoveDirect();
        else if (blocker && m_decisionTimer <= 0 &&
                 (m_way == Way::Direct || blocker != m_blocker.Get() || blocker->MyArmy->IsMoving()))
            MoveAvoid(*blocker);
        return TaskStatus::Running;
    }

private:
    enum class Way
    {
        None,
        Direct,
        Avoid
    };
    static constexpr float kDecisionTimeDirect = 1, kDecisionTimeAvoid = 2, kStops = 0.5f; // seconds

    Vec3 Desired() const { return m_moveTarget->Target->Position() - myAi.Position(); }

    // The target itself and armies behind this one don't block the way.
    const ArmyAI* FindBlocker() const
    {
        const Vec3 desired = Desired();
        if (glm::length(desired) <= 0) return nullptr;
        const float width = myAi.MyArmy->Width();
        const ICombatObject* found = Battlefield::FindBlocker(myAi.Position(), glm::normalize(desired), width, width * 0.75f);
        const ArmyAI* blocker = found ? CombatObjMgr::GetAI(found->ICO_Id) : nullptr;
        return blocker != m_moveTarget->Target.Get() ? blocker : nullptr;
    }

    void MoveTo(const Vec3& point)
    {
        wasMoving = true;
        Post::MoveToPoint(myAi.MyArmy->ICO_Id, point);
    }
    void MoveDirect()
    {
        m_way = Way::Direct;
        m_stood = 0;
        MoveTo(m_moveTarget->Target->Position());
    }
    void MoveAvoid(const ArmyAI& blocker)
    {
        constexpr float kAside = 30; // degrees
        m_way = Way::Avoid;
        m_decisionTimer = kDecisionTimeAvoid;
        m_blocker = blocker;
        Vec3 aim = blocker.Position();
        const Army& other = *blocker.MyArmy;
        if (other.IsMoving() && glm::distance(aim, myAi.Position()) > other.Width() / 2) aim += other.Forward() * other.Width();
        const Vec3 desired = Desired(), way = aim - myAi.Position();
        const bool isOnTheRight = desired.z * way.x - desired.x * way.z > 0;
        MoveTo(myAi.Position() + TurnAbout(kUp, isOnTheRight ? -kAside : kAside) * desired);
    }

    Way m_way = Way::None;
    Ref<const ArmyAI> m_blocker;
    float m_decisionTimer = 0; // seconds until the next decision
    float m_stood = 0;         // seconds
};

struct AiActionMoveLos
{
    static constexpr float kPatience = 3; // seconds without progress
    std::unique_ptr<IAiActionMoveLos> module;
    float left = 0;

    void Start(ArmyAI& ai)
    {
        if (!module && ai.IsRanged()) module = std::make_unique<AiActionMoveLosRangedAvoid>(ai);
        if (!module) module = std::make_unique<AiActionMoveLosMelee>(ai);
        module->Start();
        left = kPatience;
    }
    TaskStatus Tick(ArmyAI& ai)
    {
        const TaskStatus status = module->Update();
        if (status != TaskStatus::Running) return status;
        left = ai.MyArmy->IsMoving() ? kPatience : left - CombatTimebase::DeltaTime();
        if (left > 0) return status;
        LogWarning("AiActionMoveLos - Watchdog has occured, Army is not moving: {}", ai.MyArmy->ICO_Name());
        return TaskStatus::Failure;
    }
    void End(ArmyAI&) const { module->End(); }
};
const TreeTask<AiActionMoveLos> s_moveLos{"AiActionMoveLos"};
} // namespace

} // namespace kelmor
