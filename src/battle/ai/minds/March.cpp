#include "battle/Battlefield.h"
#include "battle/CombatTimebase.h"
#include "battle/Post.h"
#include "battle/ai/ArmyAI.h"
#include "battle/ai/ways/TargetMgr.h"
#include "engine/BehaviorTree.h"
#include "engine/Engine.h"

#include <algorithm>

// The march towards the enemy, before armies choose their targets freely.
namespace kelmor
{
namespace
{
// Marches ahead until the army, or the leader of its row, meets an enemy.
template <bool isForRanged>
struct AiActionMarch
{
    static constexpr float kPatience = 2; // seconds without progress
    float left = 0;

    void Start(ArmyAI& ai)
    {
        left = kPatience;
        ai.FindDeployLeader();
        if (ai.IsRanged() == isForRanged) Post::March(ai.MyArmy->ICO_Id);
    }

    static bool HasArrived(ArmyAI& ai)
    {
        const TargetInfo* target = TargetMgr::GetDeployTargetFor(ai);
        const ArmyAI* leader = ai.DeployLeader.Get();
        if (target && !leader) {
            ai.AmbushLock |= !isForRanged;
            return true;
        }
        if (Battlefield::EvenWithEnemy(*ai.MyArmy)) return true;
        if (!leader) return false;
        if (leader->HasEngagedEnemy || !leader->MyArmy->IsAlive()) return true;
        return isForRanged && target &&
               Battlefield::IsWithinRange(TargetMgr::GetSlotPosition(*target->Target, target->SlotNum), ai.Position(),
                                          ai.MyArmy->ICO_Stats.AttackRange() + kMoveRangeTolerance);
    }

    TaskStatus Tick(ArmyAI& ai)
    {
        if (ai.IsRanged() != isForRanged) return TaskStatus::Failure;
        if (!HasArrived(ai)) {
            if (ai.MyArmy->IsMoving()) left = kPatience;
            left -= static_cast<float>(Clock::Frame());
            if (left > 0) return TaskStatus::Running;
        }
        ai.SetMarchPhase(false);
        Post::MoveStop(ai.MyArmy->ICO_Id, ai.Position());
        return TaskStatus::Success;
    }
};
const TreeTask<AiActionMarch<false>> s_melee{"AiActionMarchMelee"};
const TreeTask<AiActionMarch<true>> s_ranged{"AiActionMarchRanged"};

// Waits on the spot until one of its attackers has arrived.
struct AiActionMarchInPlace
{
    static constexpr float kNobodyComes = 3; // seconds
    std::optional<std::vector<TargetInfo>> attackers;
    float left = 0;

    static bool IsNear(const ArmyAI& ai, const ArmyAI& attacker)
    {
        const auto reach = [](const ArmyAI& one) { return one.MyArmy->ICO_Stats.AttackRange() + kMoveRangeTolerance; };
        const float own = ai.IsRanged() ? reach(ai) : ai.MyArmy->Width() * 2;
        return Battlefield::IsWithinRange(ai.Position(), attacker.Position(),
                                          std::max(own, attacker.IsRanged() ? reach(attacker) : own));
    }

    TaskStatus Tick(ArmyAI& ai)
    {
        if (!ai.MarchInPlace) return TaskStatus::Failure;
        if (!ai.MarchPhase()) {
            left -= CombatTimebase::DeltaTime();
            return left > 0 ? TaskStatus::Running : TaskStatus::Success;
        }
        if (!attackers) attackers = TargetMgr::GetDeployAttackersFor(ai);
        const bool isMet =
            std::ranges::any_of(*attackers, [&](const TargetInfo& pair) { return pair.Owner && IsNear(ai, *pair.Owner); });
        if (isMet || attackers->empty()) {
            ai.SetMarchPhase(false);
            left = isMet ? 0 : kNobodyComes;
        }
        return TaskStatus::Running;
    }
};
const TreeTask<AiActionMarchInPlace> s_inPlace{"AiActionMarchInPlace"};
} // namespace

} // namespace kelmor
