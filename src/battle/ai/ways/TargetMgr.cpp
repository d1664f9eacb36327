#include "battle/ai/ways/TargetMgr.h"

#include "battle/Battle.h"
#include "battle/Battlefield.h"
#include "battle/CombatObjMgr.h"
#include "battle/Post.h"
#include "battle/ai/ArmyAI.h"
#include "config/Session.h"
#include "engine/Geometry.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <vector>

namespace kelmor
{
using namespace proto;

namespace
{
struct State
{
    std::vector<std::unique_ptr<TargetInfo>> pairs; // one for each attacker
    std::map<const ArmyAI*, TargetInfo> first;      // answers of GetDeployTargetFor
};
Session<State> s;
const BattleWork s_work{BattleStep::Targets, nullptr, [] { *s = {}; }};

std::vector<ArmyAI*> EnemiesOf(const ArmyAI& ai)
{
    std::vector<ArmyAI*> enemies;
    for (ArmyAI* other : CombatObjMgr::GetAllAIs())
        if (other->MyArmy && other->MyArmy->IsAlive() && !other->DisableTargeting && other->MyArmy->IsEnemy(*ai.MyArmy))
            enemies.push_back(other);
    return enemies;
}

ArmyAI* Nearest(const std::vector<ArmyAI*>& enemies, const Vec3& place)
{
    ArmyAI* nearest = nullptr;
    float least = std::numeric_limits<float>::max();
    for (ArmyAI* enemy : enemies) {
        const Vec3 way = enemy->Position() - place;
        if (const float squared = glm::dot(way, way); squared <= least) {
            least = squared;
            nearest = enemy;
        }
    }
    return nearest;
}

// Who faces him in his row, else in the one next to it; of these the nearest.
ArmyAI* FirstTarget(const ArmyAI& ai)
{
    std::vector<ArmyAI*> enemies = EnemiesOf(ai);
    const auto away = [&](const ArmyAI* enemy) {
        return std::abs(enemy->MyArmy->ICO_DeployRow() - ai.MyArmy->ICO_DeployRow());
    };
    int least = std::numeric_limits<int>::max();
    for (const ArmyAI* enemy : enemies) least = std::min(least, away(enemy));
    std::erase_if(enemies, [&](const ArmyAI* enemy) { return away(enemy) > least; });
    return Nearest(enemies, ai.Position());
}

// Whoever finds nobody in his row falls on the next one from the side.
CombatPairType BonusFor(const ArmyAI& ai, const ArmyAI& target)
{
    const bool isFlank =
        !ai.HasEngagedEnemy && ai.IsFlankEnabled() && target.MyArmy->ICO_DeployRow() != ai.MyArmy->ICO_DeployRow();
    return isFlank ? COMBAT_PAIR_FLANK : COMBAT_PAIR_NONE;
}

// The places round an army: ahead, right, behind, left, then those between. Who shoots needs none.
constexpr int kSlots = 8;
int NearestSlot(const ArmyAI& ai, const ArmyAI& target)
{
    if (ai.IsRanged()) return 0;
    int nearest = 0;
    float least = std::numeric_limits<float>::max();
    for (int slot = 1; slot <= kSlots; ++slot) {
        const bool isTaken = std::ranges::any_of(
            s->pairs, [&](const auto& pair) { return pair->Target == &target && pair->SlotNum == slot && pair->IsValid(); });
        const float distance = glm::distance(TargetMgr::GetSlotPosition(target, slot), ai.Position());
        if (isTaken || distance >= least) continue;
        least = distance;
        nearest = slot;
    }
    return nearest;
}

const TargetInfo* Pair(ArmyAI& ai, ArmyAI* target)
{
    TargetMgr::ClearManualTarget(ai);
    if (!target) return nullptr;
    s->pairs.push_back(std::make_unique<TargetInfo>(TargetInfo{.Owner = ai,
                                                               .Target = *target,
                                                               .SlotNum = NearestSlot(ai, *target),
                                                               .TargetType = COMBAT_PAIR_FLANK,
                                                               .BonusType = BonusFor(ai, *target)}));
    return s->pairs.back().get();
}
} // namespace

bool TargetInfo::IsValid() const
{
    return Owner && Target && TargetType != COMBAT_PAIR_NONE && Target->MyArmy && Target->MyArmy->IsAlive();
}

const TargetInfo* TargetMgr::GetTargetFor(ArmyAI& ai, bool enableSearch)
{
    std::erase_if(s->pairs, [](const auto& pair) { return !pair->IsValid(); });
    for (const auto& pair : s->pairs)
        if (pair->Owner == &ai) return pair.get();
    if (!enableSearch || ai.MarchPhase()) return nullptr;
    return Pair(ai, ai.HasEngagedEnemy ? Nearest(EnemiesOf(ai), ai.Position()) : FirstTarget(ai));
}

const TargetInfo* TargetMgr::GetDeployTargetFor(const ArmyAI& ai)
{
    ArmyAI* target = FirstTarget(ai);
    if (!target) return nullptr;
    TargetInfo& answer = s->first[&ai];
    answer = {.Owner = const_cast<ArmyAI*>(&ai), .Target = *target, .TargetType = COMBAT_PAIR_FLANK};
    return &answer;
}

std::vector<TargetInfo> TargetMgr::GetDeployAttackersFor(const ArmyAI& ai)
{
    std::vector<TargetInfo> attackers;
    for (ArmyAI* other : EnemiesOf(ai))
        if (const TargetInfo* pair = GetDeployTargetFor(*other); pair && pair->Target == &ai) attackers.push_back(*pair);
    return attackers;
}

bool TargetMgr::HasTarget(const ArmyAI& ai)
{
    return std::ranges::any_of(s->pairs, [&](const auto& pair) { return pair->Owner == &ai && pair->IsValid(); });
}

void TargetMgr::TargetHasBeenEngaged(const TargetInfo& engaged)
{
    for (const auto& pair : s->pairs)
        if (pair->Owner == engaged.Owner) pair->Pursuing = false;
}

void TargetMgr::ClearAllTargets() { s->pairs.clear(); }

void TargetMgr::CancelTargetFor(const ArmyAI& ai)
{
    std::erase_if(s->pairs, [&](const auto& pair) { return pair->Owner == &ai || pair->Target == &ai; });
}

void TargetMgr::ForceTargetFor(ArmyAI& ai) { Pair(ai, Nearest(EnemiesOf(ai), ai.Position())); }

std::shared_ptr<const TargetInfo> TargetMgr::SetManualTarget(ArmyAI& ai, const Army* target)
{
    const TargetInfo* pair = Pair(ai, target ? CombatObjMgr::GetAI(target->ICO_Id) : nullptr);
    return pair ? std::make_shared<const TargetInfo>(*pair) : nullptr;
}

void TargetMgr::ClearManualTarget(const ArmyAI& ai)
{
    std::erase_if(s->pairs, [&](const auto& pair) { return pair->Owner == &ai; });
}

Vec3 TargetMgr::GetSlotPosition(const ArmyAI& ai, int slot)
{
    if (slot < 1 || slot > kSlots) return ai.Position();
    constexpr float kDistance = 7.2f;
    const float turn = static_cast<float>((slot - 1) % 4) * 90 + (slot > 4 ? 45.0f : 0);
    return ai.Position() + TurnAbout(kUp, turn) * Battlefield::GetMarchDirection(ai.MyArmy->ICO_Team) * kDistance;
}

} // namespace kelmor
