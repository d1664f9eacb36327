#include "battle/abilities/TargetShapes.h"

#include "battle/Battlefield.h"
#include "battle/CombatObjMgr.h"
#include "battle/TargetFilter.h"
#include "battle/abilities/BuffManager.h"
#include "engine/Find.h"
#include "engine/Geometry.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "engine/Random.h"

#include <algorithm>
#include <array>
#include <glm/geometric.hpp>

namespace kelmor
{
using namespace proto;

namespace
{
constexpr float kLineLength = 300, kLineHalfWidth = 4, kLineSpeed = 60;

Vec3 PlaceOf(const Ref<ICombatObject>& fighter) { return fighter ? fighter->ICO_Position() : Vec3(0); }
Vec3 ForwardOf(const Ref<ICombatObject>& fighter)
{
    const Object* body = fighter ? fighter->ICO_SceneObject() : nullptr;
    return body ? body->Rotation() * kForward : kForward;
}
Vec3 Normalized(const Vec3& way) { return glm::dot(way, way) > 0 ? glm::normalize(way) : kForward; }
Vec3 Flat(const Vec3& way) { return {way.x, 0, way.z}; }

bool WasTargeted(const AbilityPayload& payload, const ICombatObject& fighter)
{
    return Contains(payload.TargetedArmies, fighter.ICO_Id);
}

// ---- where

Vec3 AtPrimaryTarget(const AbilityPayload& payload) // passive abilities have none
{
    const bool isEnemy = payload.row->TargetType == ATT_Enemy && payload.PrimaryTarget;
    return PlaceOf(isEnemy ? payload.PrimaryTarget : payload.Owner);
}
Vec3 AtOwner(const AbilityPayload& payload) { return PlaceOf(payload.Owner); }
Vec3 AtFirstTarget(const AbilityPayload& payload)
{
    return payload.targets.empty() || !payload.targets.front() ? AtPrimaryTarget(payload) : PlaceOf(payload.targets.front());
}
ICombatObject* Center(const AbilityPayload& payload)
{
    const bool isEnemy = payload.row->RadiusTargetPoint == ATP_Enemy && payload.PrimaryTarget;
    return (isEnemy ? payload.PrimaryTarget : payload.Owner).Get();
}
Vec3 AtCenter(const AbilityPayload& payload) { return PlaceOf(Center(payload)); }
Vec3 OnTheGround(const AbilityPayload& payload) { return payload.ground.value_or(AtCenter(payload)); }
Vec3 AtTheFront(const AbilityPayload& payload)
{
    return payload.sweep ? payload.sweep->start + payload.sweep->direction * payload.sweep->way : AtPrimaryTarget(payload);
}

Vec3 FromInitiator(const AbilityPayload& payload)
{
    return Normalized(ShapeOf(payload).aim(payload) - PlaceOf(payload.Initiator ? payload.Initiator : payload.Owner));
}
Vec3 AsOwnerLooks(const AbilityPayload& payload) { return ForwardOf(payload.Owner); }
Vec3 AsItSweeps(const AbilityPayload& payload) { return payload.sweep ? payload.sweep->direction : FromInitiator(payload); }

// ---- selection of targets

void PickSingle(AbilityPayload& payload, Targets& targets)
{
    const bool isEnemy = payload.row->TargetType == ATT_Enemy;
    if (!isEnemy && payload.row->TargetType != ATT_Self)
        return LogError("Invalid Target Point.  For single target, target point must be set to Self or Enemy.");
    if (const Ref<ICombatObject> target = isEnemy ? payload.PrimaryTarget : payload.Owner) targets.push_back(target);
}

void PickWithin(const AbilityPayload& payload, const Vec3& center, Targets& targets, const ICombatObject* butNot = nullptr)
{
    const float radius = payload.row->GetTargetRadius(payload.AbilityLevel);
    std::vector<ICombatObject*> pool;
    GetPotentialTargets(payload, pool);
    for (ICombatObject* fighter : pool) {
        const Vec3 way = fighter->ICO_Position() - center;
        if (fighter != butNot && glm::dot(way, way) <= radius * radius) targets.push_back(fighter);
    }
}
void PickRadius(AbilityPayload& payload, Targets& targets)
{
    const Vec3 center = AtCenter(payload);
    PickWithin(payload, center, targets);
    if (!payload.row->FirstTargetMitigation || targets.empty()) return;
    std::vector<ICombatObject*> found;
    for (const auto& target : targets) found.push_back(target.Get());
    const auto nearest = std::ranges::find(found, Battlefield::GetClosestTarget(found, center));
    std::swap(targets.front(), targets[static_cast<std::size_t>(nearest - found.begin())]);
}
void PickSplash(AbilityPayload& payload, Targets& targets)
{
    const AbilityTargetType type = payload.row->TargetType;
    PickWithin(payload, AtCenter(payload), targets,
               type == ATT_Enemy                        ? payload.PrimaryTarget.Get()
               : type == ATT_Friend || type == ATT_Self ? payload.Owner.Get()
                                                        : nullptr);
}
void PickGround(AbilityPayload& payload, Targets& targets)
{
    if (!payload.ground) payload.ground = AtCenter(payload);
    PickWithin(payload, *payload.ground, targets);
}

// Fighters that the front has passed since the last search; a wave checks their near edge, a line their centre.
template <bool IsWave>
void PickSwept(AbilityPayload& payload, Targets& targets)
{
    if (!payload.sweep) return;
    AbilityPayload::Sweep& sweep = *payload.sweep;
    const Vec3 side{sweep.direction.z, 0, -sweep.direction.x};
    std::vector<ICombatObject*> pool;
    GetPotentialTargets(payload, pool);
    for (ICombatObject* fighter : pool) {
        const Vec3 way = fighter->ICO_Position() - sweep.start;
        const float depth = glm::dot(way, sweep.direction) - (IsWave ? fighter->ICO_ArmyWidth() / 2 : 0);
        const bool isReached = depth >= (IsWave ? 0 : sweep.searched) && depth < sweep.way;
        if (isReached && std::abs(glm::dot(way, side)) < sweep.halfWidth && !WasTargeted(payload, *fighter))
            targets.push_back(fighter);
    }
    sweep.searched = sweep.way;
}
void BeginWave(AbilityPayload& payload)
{
    const AbilityDataPayload& row = *payload.row;
    const Vec3 from = PlaceOf(payload.Initiator ? payload.Initiator : payload.Owner);
    const Vec3 direction =
        Normalized(Flat(row.TargetType == ATT_Enemy ? PlaceOf(payload.PrimaryTarget) - from : ForwardOf(payload.Owner)));
    payload.sweep = {.start = from + direction * row.TargetOffset,
                     .direction = direction,
                     .length = row.GetTargetLength(payload.AbilityLevel),
                     .halfWidth = row.GetTargetWidth(payload.AbilityLevel) / 2,
                     .speed = row.WaveSpeed};
}
void BeginLine(AbilityPayload& payload)
{
    const Vec3 from = PlaceOf(payload.Owner);
    payload.sweep = {.start = from,
                     .direction = Normalized(Flat(PlaceOf(payload.PrimaryTarget) - from)),
                     .length = kLineLength,
                     .halfWidth = kLineHalfWidth,
                     .speed = kLineSpeed};
}

bool IsOfASide(const AbilityDataPayload& row)
{
    if (row.TargetType == ATT_Friend || row.TargetType == ATT_Enemy || row.TargetType == ATT_OurRace) return true;
    LogWarning("Ability Team Targeter:  Invalid target type \"{}\".  Only Target types of \"ATT_Friend\" or \"ATT_Enemy\" are "
               "allowed for team targeters.",
               EnumName(row.TargetType));
    return false;
}

void PickTeam(AbilityPayload& payload, Targets& targets)
{
    if (!IsOfASide(*payload.row)) return;
    std::vector<ICombatObject*> pool;
    GetPotentialTargets(payload, pool);
    for (ICombatObject* fighter : pool)
        if (payload.row->TargetShape == ATS_TeamWithCaster || payload.Owner != fighter) targets.push_back(fighter);
}

void PickProfession(AbilityPayload& payload, Targets& targets)
{
    if (!IsOfASide(*payload.row)) return;
    static constexpr std::array kProfessions{"Defender", "SupportiveDefender", "MeleeFighter", "RangedFighter", "Supporter"};
    const std::string_view profession = kProfessions[static_cast<std::size_t>(payload.row->TargetShape - ATS_Defender)];
    std::vector<ICombatObject*> pool;
    GetPotentialTargets(payload, pool);
    for (ICombatObject* fighter : pool)
        if (fighter->ICO_Profession() == profession) targets.push_back(fighter);
}

bool IsWhole(const ICombatObject* fighter) { return fighter->ICO_Stats.CurrentHp() >= fighter->ICO_Stats.MaxHp(); }

void PickNearest(AbilityPayload& payload, Targets& targets)
{
    if (payload.row->TargetType != ATT_Friend && payload.row->TargetType != ATT_Enemy)
        return LogWarning("Invalid TargetType specifier ({}) for Nearest Targeter.  Type must be ATT_Friend or ATT_Enemy.",
                          EnumName(payload.row->TargetType));
    const Vec3 center = AtPrimaryTarget(payload);
    std::vector<ICombatObject*> pool;
    GetPotentialTargets(payload, pool);
    std::erase_if(pool, [&](const ICombatObject* fighter) {
        return (payload.row->TargetType != ATT_Enemy && payload.Owner == fighter) ||
               (payload.row->TargetShape == ATS_NearestDamaged && IsWhole(fighter)) ||
               (payload.row->TargetShape == ATS_NearestUnique && WasTargeted(payload, *fighter));
    });
    std::ranges::stable_sort(pool, {}, [&](const ICombatObject* fighter) {
        const Vec3 way = fighter->ICO_Position() - center;
        return glm::dot(way, way);
    });
    pool.resize(std::min(pool.size(), static_cast<std::size_t>(std::max(payload.row->MaxTargets, 0))));
    targets.assign(pool.begin(), pool.end());
}

void PickRandom(AbilityPayload& payload, Targets& targets)
{
    std::vector<ICombatObject*> pool;
    GetPotentialTargets(payload, pool);
    std::erase_if(pool, [&](const ICombatObject* fighter) {
        return (payload.row->TargetType != ATT_Enemy && payload.Owner == fighter) ||
               (payload.row->TargetShape == ATS_RandomUnique && WasTargeted(payload, *fighter));
    });
    for (int left = payload.row->MaxTargets; left > 0 && !pool.empty(); --left) {
        const auto drawn = pool.begin() + Random::Whole(0, static_cast<int>(pool.size()));
        targets.push_back(*drawn);
        pool.erase(drawn);
    }
}

// Picks the target with the highest value; of several equal ones, the first.
template <class Value>
void PickMost(AbilityPayload& payload, Targets& targets, Value value)
{
    std::vector<ICombatObject*> pool;
    GetPotentialTargets(payload, pool);
    const auto most = std::ranges::max_element(pool, {}, value);
    if (most != pool.end()) targets.push_back(*most);
}
void PickWeakest(AbilityPayload& payload, Targets& targets)
{
    const bool byShare = payload.row->TargetShape == ATS_LowestHealthPct;
    PickMost(payload, targets, [byShare](const ICombatObject* fighter) {
        const auto health = static_cast<float>(fighter->ICO_Stats.CurrentHp());
        return -(byShare ? health / static_cast<float>(std::max(fighter->ICO_Stats.MaxHp(), 1)) : health);
    });
}
void PickMostBuffed(AbilityPayload& payload, Targets& targets)
{
    const bool debuffs = payload.row->TargetShape == ATS_MostDeBuffs;
    PickMost(payload, targets,
             [debuffs](const ICombatObject* fighter) { return BuffManager::CountRemovable(fighter->ICO_Id, debuffs); });
    if (targets.empty() || BuffManager::CountRemovable(targets.front()->ICO_Id, debuffs) > 0) return;
    // No fighter has any: take the ability's original target, if it can be hit at all.
    std::vector<ICombatObject*> pool;
    GetPotentialTargets(payload, pool);
    targets.clear();
    if (Contains(pool, payload.PrimaryTarget.Get())) targets.push_back(payload.PrimaryTarget);
}

// The neighbours on the deploy grid. Right and left are swapped for enemies.
void PickNeighbours(AbilityPayload& payload, Targets& targets)
{
    if (!payload.Owner) return;
    if (payload.row->TargetType != ATT_Friend)
        return LogError("Error in payload {}.  Target Type must be ATT_Friend for Deploy Targeter.", payload.row->Name);
    if (payload.row->DeployTargetLocations.empty())
        return LogError("Error in payload {}.  No target locations specified for Deploy Targeter.", payload.row->Name);
    const int right = payload.Owner->ICO_Team == TEAM_FRIEND ? 1 : -1;
    std::vector<ICombatObject*> pool;
    GetPotentialTargets(payload, pool);
    for (ICombatObject* fighter : pool) {
        const int row = fighter->ICO_DeployRow() - payload.Owner->ICO_DeployRow();
        const int column = fighter->ICO_DeployCol() - payload.Owner->ICO_DeployCol();
        const auto side = row == 0 && column == -1       ? ADTL_Forward
                          : row == 0 && column == 1      ? ADTL_Back
                          : column == 0 && row == right  ? ADTL_Right
                          : column == 0 && row == -right ? ADTL_Left
                                                         : ADTL_Invalid;
        const auto& wanted = payload.row->DeployTargetLocations;
        if (side != ADTL_Invalid && Contains(wanted, side)) targets.push_back(fighter);
    }
}

constexpr TargetShape kNearest{&PickNearest, &AtFirstTarget, &FromInitiator};
constexpr TargetShape kRandom{&PickRandom, &AtFirstTarget, &FromInitiator};
constexpr TargetShape kTeam{&PickTeam, &AtOwner, &FromInitiator};
constexpr TargetShape kWeakest{&PickWeakest, &AtPrimaryTarget, &FromInitiator};
constexpr TargetShape kMostBuffed{&PickMostBuffed, &AtPrimaryTarget, &FromInitiator};
constexpr TargetShape kProfession{&PickProfession, &AtPrimaryTarget, &FromInitiator};

constexpr TargetShape kShapes[]{
    {[](AbilityPayload&, Targets&) {}, &AtPrimaryTarget, &FromInitiator}, // invalid
    {&PickSingle, &AtPrimaryTarget, &FromInitiator},
    {&PickRadius, &AtCenter, &AsOwnerLooks},
    {&PickSplash, &AtCenter, &AsOwnerLooks},
    {&PickSwept<true>, &AtTheFront, &AsItSweeps, &BeginWave},
    {&PickSwept<false>, &AtTheFront, &AsItSweeps, &BeginLine},
    kTeam,
    kTeam, // with the caster
    kRandom,
    kRandom, // unique
    kNearest,
    kNearest, // unique
    {&PickNeighbours, &AtFirstTarget, &FromInitiator},
    kNearest, // damaged
    {&PickGround, &OnTheGround, &AsOwnerLooks},
    kWeakest,
    kWeakest, // by share
    kMostBuffed,
    kMostBuffed, // by debuffs
    kProfession,
    kProfession,
    kProfession,
    kProfession,
    kProfession,
};
static_assert(std::size(kShapes) == ATS_Supporter + 1);
} // namespace

const TargetShape& ShapeOf(const AbilityPayload& payload) { return kShapes[payload.row->TargetShape]; }

void GetPotentialTargets(const AbilityPayload& payload, std::vector<ICombatObject*>& pool)
{
    if (!payload.Owner) return;
    const ICombatObject& owner = *payload.Owner;
    const AbilityTargetType type = payload.row->TargetType;
    if (type == ATT_OurRace) {
        pool = GetAllTargets(owner.ICO_Team, owner.ICO_RaceId(), &TargetFriends);
        return;
    }
    for (ICombatObject* fighter : CombatObjMgr::GetFighters()) {
        if (!fighter->ICO_IsAlive() || fighter->ICO_IsHidden()) continue;
        const bool isEnemy = Battlefield::IsEnemy(owner.ICO_Team, fighter->ICO_Team);
        const bool isChosen = (type == ATT_Enemy && isEnemy) || (type == ATT_Friend && !isEnemy);
        if (type == ATT_Everyone || (type == ATT_Self && fighter == &owner) || (isChosen && fighter->ICO_IsTargetable()))
            pool.push_back(fighter);
    }
}

} // namespace kelmor
