#include "battle/abilities/AbilityManager.h"

#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/CommandBase.h"
#include "battle/Flights.h"
#include "battle/Post.h"
#include "battle/abilities/AbilityEffects.h"
#include "battle/abilities/AbilityIds.h"
#include "battle/abilities/BuffManager.h"
#include "battle/abilities/TargetShapes.h"
#include "config/Configurations.h"
#include "config/Session.h"
#include "engine/Find.h"
#include "engine/Log.h"
#include "engine/Random.h"
#include "ui/UIUtility.h"

#include <algorithm>
#include <map>
#include <memory>
#include <set>

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<bool> kOnlyBasicCrits{"RegisterCritUseBasicAttack", true};
constexpr float kLaunchPatience = 1; // seconds
constexpr int kMostLinks = 20;       // of a chain
constexpr float kJitter = 1e-3f;     // seconds: 180 frames of a thirtieth are less than 6

struct Firing // the last use of an army's ability, with the targets hit so far
{
    int sequence = 0;
    std::vector<int> armies;
};
struct State
{
    std::vector<std::unique_ptr<AbilityPayload>> payloads; // in the order in which they were made
    AbilityIdMgr ids;
    std::set<std::pair<int, int>> attacks; // attacker and target
    std::map<int, Firing> firings;         // by owner
};
Session<State> s;
const BattleWork s_work{BattleStep::Payloads, &AbilityManager::Update, &AbilityManager::Reset};

bool IsLasting(const AbilityPayload& payload)
{
    return payload.row->Type == APT_Persistent || payload.row->Type == APT_PersistentAura;
}

// ---- effects on targets

void Damage(AbilityPayload& payload, const AbilityDataBehavior& behavior, ICombatObject& target, const Vec3& place,
            const Vec3& direction)
{
    ICombatObject& owner = *payload.Owner;
    const bool isCritical = owner.ICO_Stats.CriticalChance() > static_cast<float>(Random::Whole(0, 100));
    Post::TakeDamage(target.ICO_Id, {.attackerId = owner.ICO_Id,
                                     .abilityName = payload.ability->Name,
                                     .payloadName = payload.row->Name,
                                     .behaviorName = behavior.Name,
                                     .attackDirection = ToLog(direction),
                                     .attackLocation = ToLog(place),
                                     .critIfAllowed = isCritical,
                                     .flankBonus = payload.FlankBonus,
                                     .isProc = payload.IsProc,
                                     .abilityLevel = payload.AbilityLevel,
                                     .initiatorId = payload.Initiator ? payload.Initiator->ICO_Id : owner.ICO_Id,
                                     .firstTargetId = payload.FirstTarget ? payload.FirstTarget->ICO_Id : -1,
                                     .firstHit = !AbilityManager::HasPreviouslyHit(owner, target)});
    if (isCritical && (!kOnlyBasicCrits || payload.row->Type == APT_BasicAttack)) owner.ICO_OnCrit();
    if (payload.row->FirstTargetMitigation && !payload.FirstTarget) payload.FirstTarget = target;
}

void PlaceBuff(AbilityPayload& payload, const AbilityDataBehavior& behavior, ICombatObject& target)
{
    const ArmyStats& stats = target.ICO_Stats;
    if ((behavior.IsStun() && stats.IsImmuneToStun()) || (behavior.IsSilence() && stats.IsImmuneToSilence()) ||
        (behavior.IsDeBuff() && stats.IsImmuneToDebuff()))
        return target.ICO_AddBuffText(UIUtility::GetLocal("COMBAT/IMMUNE_MSG"));
    if (behavior.BuffStat == ABU_FirstHitStun && AbilityManager::HasPreviouslyHit(*payload.Owner, target)) return;
    BuffManager::AddBuff(payload, behavior, target);
}

void Strike(AbilityPayload& payload, const AbilityDataBehavior& behavior, ICombatObject& target, const Vec3& place,
            const Vec3& direction)
{
    if (behavior.IsDamageType()) return Damage(payload, behavior, target, place, direction);
    if (behavior.IsBuffType()) { // an aura gives its buff once each time a target enters
        const bool isNew = !Contains(payload.inside, target.ICO_Id);
        if (isNew) PlaceBuff(payload, behavior, target);
        return;
    }
    if (IsLasting(payload)) return;
    if (behavior.IsCleanseType()) Post::TakeCleanse(target.ICO_Id, behavior.Type);
    if (behavior.IsPurgeType()) Post::TakePurge(target.ICO_Id, behavior.Type);
}

// Counts the hits of an active ability, over all its payloads. The blows have been posted but haven't run yet, so an army that
// they kill counts, and one that fell before doesn't.
void CountHits(const AbilityPayload& payload)
{
    if (payload.SequenceNumber == 0 || payload.ability->BehaviorType != ABT_Active) return;
    Firing& firing = s->firings[payload.Owner->ICO_Id];
    if (firing.sequence != payload.SequenceNumber) firing = {payload.SequenceNumber, {}};
    const std::size_t before = firing.armies.size();
    for (const int army : payload.TargetedArmies) {
        const ICombatObject* struck = CombatObjMgr::GetCalcAttacker(army);
        const bool isHit =
            struck && struck->ICO_IsAlive() && struck->ICO_Team != payload.Owner->ICO_Team; // healing isn't a hit
        if (isHit && !Contains(firing.armies, army)) firing.armies.push_back(army);
    }
    if (firing.armies.size() > before)
        CombatObjMgr::onNews()({.army = payload.Owner->ICO_Id,
                                .what = CombatNews::AbilityHit,
                                .amount = static_cast<int>(firing.armies.size() - before),
                                .ability = payload.ability->Name});
}

// ---- its course

void Pick(AbilityPayload& payload)
{
    payload.targets.clear();
    ShapeOf(payload).pick(payload, payload.targets);
    payload.isStale = false;
    const AbilityDataPayload& row = *payload.row;
    const bool isOwnSide = (row.TargetShape == ATS_Single && row.TargetType == ATT_Self) || row.TargetShape == ATS_Deploy;
    if (isOwnSide) return; // the army itself or its neighbours: no hit
    for (const auto& target : payload.targets)
        if (!Contains(payload.TargetedArmies, target->ICO_Id)) payload.TargetedArmies.push_back(target->ICO_Id);
}

AbilityPayload Chained(const AbilityPayload& payload)
{
    return {.SequenceNumber = payload.SequenceNumber,
            .AbilityLevel = payload.AbilityLevel,
            .ability = payload.ability,
            .row = &AbilityDataPayload::GetAbilityDataPayload(payload.row->ChainedPayloadName),
            .Owner = payload.Owner,
            .PrimaryTarget = payload.PrimaryTarget,
            .Initiator = payload.targets.empty() ? payload.PrimaryTarget : payload.targets.front(),
            .FirstTarget = payload.FirstTarget,
            .TargetedArmies = payload.TargetedArmies,
            .Link = payload.Link + 1,
            .IsProc = payload.IsProc};
}

void Tick(AbilityPayload& payload)
{
    payload.sinceTick = 0;
    if (payload.isStale || payload.targets.empty()) Pick(payload);
    AbilityEffects::ShowArea(payload); // before the first blow, to warn of it
    if (payload.ticks > 0 || !payload.row->SkipFirstTick) {
        const TargetShape& shape = ShapeOf(payload);
        const Vec3 place = shape.aim(payload), direction = shape.direction(payload);
        std::erase_if(payload.inside, [&](int army) { // armies that have left the area can be hit again
            return std::ranges::none_of(payload.targets,
                                        [army](const auto& target) { return target && target->ICO_Id == army; });
        });
        if (payload.row->Type != APT_Invalid)
            for (const AbilityDataBehavior* behavior : payload.row->Behaviors)
                for (const auto& target : payload.targets)
                    if (target && target->ICO_IsAlive()) Strike(payload, *behavior, *target, place, direction);
        if (payload.row->Type == APT_PersistentAura)
            for (const auto& target : payload.targets)
                if (target && !Contains(payload.inside, target->ICO_Id)) payload.inside.push_back(target->ICO_Id);
        payload.hasStruck = payload.isStale = true;
        AbilityEffects::ShowInside(payload);
        CountHits(payload);
    }
    if (payload.ticks++ > 0 || payload.row->ChainedPayloadName.empty()) return;
    if (payload.Link < kMostLinks)
        AbilityManager::Activate(AbilityManager::Make(Chained(payload)));
    else
        LogError("the payloads chained to {} have no end", payload.row->Name);
}

void Step(AbilityPayload& payload, float seconds)
{
    payload.sinceTick += seconds;
    if (payload.hasStruck) payload.sinceFirst += seconds;
    if (payload.awaited > 0 && (payload.patience -= seconds) <= 0) payload.awaited = 0;
    AbilityEffects::MoveArea(payload);
    bool isAtItsEnd = false;
    if (payload.IsSweeping()) {
        payload.sweep->way = std::min(payload.sweep->way + payload.sweep->speed * seconds, payload.sweep->length);
        isAtItsEnd = !payload.IsSweeping();
    }
    if (!payload.HasArrived() || (payload.IsDone() && !isAtItsEnd)) return;
    if (Battle::Current().isOver) { // it lasts as long as it would have, but has no effect any more
        payload.hasStruck = true;
        return;
    }
    if (!isAtItsEnd && payload.sinceTick <= payload.tickTime) return;
    // The rest counts for the next tick: otherwise there would be fewer ticks at a low frame rate.
    const float rest = payload.ticks > 0 ? std::clamp(payload.sinceTick - payload.tickTime, 0.0f, seconds) : 0;
    Tick(payload);
    payload.sinceTick = rest;
}

// ---- what flies

void Land(int id, int target)
{
    AbilityPayload* payload = AbilityManager::GetPayload(id);
    if (!payload) return;
    --payload->flying;
    AbilityEffects::ShowLanding(*payload, CombatObjMgr::GetCalcAttacker(target));
}

// In a replay the ids may differ; then the first waiting payload of the army is used.
AbilityPayload* FindLaunched(int owner, int id)
{
    AbilityPayload* payload = AbilityManager::GetPayload(id);
    if (payload || !Battle::Current().isReplay) return payload;
    const auto* waiting = FindIn(s->payloads, [owner](const auto& other) {
        return other->awaited > 0 && other->Owner && other->Owner->ICO_Id == owner;
    });
    return waiting ? waiting->get() : nullptr;
}

void FireProjectile(const CommandBase& command, const CombatCommandArmyFireProjectile& fired)
{
    AbilityPayload* payload = FindLaunched(command.ArmyId, fired.payloadId);
    if (!payload) return;
    --payload->awaited;
    if (payload->row->FXPack->Projectile.empty()) {
        payload->awaited = 0;
        return LogWarning("Attempt to create Ability Projectile with no projectile specified.  Payload: {}",
                          payload->row->Name);
    }
    ICombatObject* initiator = CombatObjMgr::GetCalcAttacker(fired.initiatorId);
    ICombatObject* target = CombatObjMgr::GetCalcAttacker(fired.targetId);
    if (!initiator || !target) return;
    ++payload->flying;
    const AbilityPoints from = initiator->ICO_Commander();
    const bool isHoming = payload->row->Delivery == APD_HomingProjectile;
    Flight flight{.from = payload->Link ? from.target : from.launch,
                  .to = target->ICO_Commander().target,
                  .target = isHoming ? target : nullptr,
                  .speed = payload->row->ProjectileSpeed,
                  .angle = isHoming ? 0 : payload->row->ProjectileLaunchAngle,
                  .onArrival = [id = payload->Id, to = target->ICO_Id] { Land(id, to); }};
    AbilityEffects::ShowFlight(*payload, flight, *initiator);
    Flights::Launch(std::move(flight));
}
const CommandKind s_kind{COMBAT_COMMAND_ARMY_FIRE_PROJECTILE, "CommandArmyFireProjectile",
                         CombatCommandBody::cmdArmyFireProjectile, &FireProjectile};
} // namespace

bool AbilityPayload::IsDone() const
{
    if (!Owner || (row->DestroyOnOwnerDeath && !Owner->ICO_IsAlive())) return true;
    if (!HasArrived() || IsSweeping() || !hasStruck) return false;
    return !IsLasting(*this) || (!row->IsInfinitePersist() && sinceFirst >= persistTime - kJitter);
}

int AbilityManager::Make(AbilityPayload payload)
{
    if (!payload.Owner || Battle::Current().isOver) return 0;
    if (!payload.Initiator) payload.Initiator = payload.Owner;
    payload.Id = s->ids.GetId(payload.Owner->ICO_Id, payload.Owner->ICO_Team);
    payload.tickTime = payload.row->GetTickTime(payload.AbilityLevel, &payload.Owner->ICO_Stats);
    payload.persistTime = payload.row->GetPersistTime(payload.AbilityLevel, &payload.Owner->ICO_Stats);
    s->payloads.push_back(std::make_unique<AbilityPayload>(std::move(payload)));
    return s->payloads.back()->Id;
}

void AbilityManager::Activate(int id, proto::FlankBonus bonus)
{
    AbilityPayload* payload = GetPayload(id);
    if (!payload || payload->Activated) return;
    payload->Activated = true;
    payload->FlankBonus = bonus;
    if (!payload->Owner) return;
    AbilityEffects::ShowExecution(*payload);
    if (const auto begin = ShapeOf(*payload).begin) begin(*payload);
    std::erase_if(payload->targets, [](const auto& target) { return !target; }); // removed from the field meanwhile
    if (payload->isStale) Pick(*payload);
    if (payload->row->Delivery == APD_Projectile || payload->row->Delivery == APD_HomingProjectile) {
        payload->awaited = static_cast<int>(payload->targets.size());
        payload->patience = kLaunchPatience;
        for (const auto& target : payload->targets)
            Post::FireProjectile(payload->Owner->ICO_Id, id, payload->Initiator ? payload->Initiator->ICO_Id : -1,
                                 target->ICO_Id);
    }
    if (payload->HasArrived()) Tick(*payload);
}

void AbilityManager::Remove(int id)
{
    std::erase_if(s->payloads, [id](const auto& payload) { return payload->Id == id; });
}

AbilityPayload* AbilityManager::GetPayload(int id)
{
    const auto* found = FindIn(s->payloads, id, [](const auto& payload) { return payload->Id; });
    return found ? found->get() : nullptr;
}

void AbilityManager::GetPreCalculatedTargets(int id, Targets& targets)
{
    AbilityPayload next;
    for (AbilityPayload* one = GetPayload(id); one; one = &next) {
        AbilityPayload ahead; // where a sweep will end
        AbilityPayload* last = one;
        if (const auto begin = ShapeOf(*one).begin) {
            ahead = *one;
            begin(ahead);
            ahead.sweep->way = ahead.sweep->length;
            last = &ahead;
        }
        if (last->isStale) Pick(*last); // the payload keeps this random choice
        if (one->row->IncludeInPresentation()) targets.insert(targets.end(), last->targets.begin(), last->targets.end());
        if (one->row->ChainedPayloadName.empty() || one->Link >= kMostLinks) return;
        next = Chained(*last);
    }
}

void AbilityManager::LogAttack(const ICombatObject& attacker, const ICombatObject& target)
{
    s->attacks.emplace(attacker.ICO_Id, target.ICO_Id);
}
bool AbilityManager::HasPreviouslyHit(const ICombatObject& attacker, const ICombatObject& target)
{
    return s->attacks.contains({attacker.ICO_Id, target.ICO_Id});
}

int AbilityManager::Count() { return static_cast<int>(s->payloads.size()); }

void AbilityManager::Update()
{
    AbilityEffects::ShowMissed();
    const float step = CombatTimebase::DeltaTime();
    for (std::size_t i = 0; i < s->payloads.size(); ++i) { // ticks may add some
        AbilityPayload& payload = *s->payloads[i];
        if (payload.Activated && payload.Owner) Step(payload, step);
    }
    std::erase_if(s->payloads, [](const auto& payload) {
        const bool isOver = payload->Activated ? payload->IsDone() : !payload->Owner;
        if (isOver) AbilityEffects::EndArea(*payload);
        return isOver;
    });
}

void AbilityManager::Reset()
{
    for (const auto& payload : s->payloads) AbilityEffects::EndArea(*payload);
    *s = {};
}

} // namespace kelmor
