#include "battle/abilities/BuffTrigger.h"

#include "battle/Battlefield.h"
#include "battle/CombatObjMgr.h"
#include "battle/abilities/AbilityManager.h"
#include "battle/abilities/BuffManager.h"
#include "battle/abilities/TargetShapes.h"
#include "engine/Numbers.h"
#include "engine/Random.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

namespace
{
using enum TriggerKind::Watched;

const Ref<ICombatObject>& Of(const BuffTrigger& trigger)
{
    return trigger.kind.watched == Target ? trigger.target : trigger.initiator;
}
float Hp(const BuffTrigger& trigger) { return Of(trigger) ? static_cast<float>(Of(trigger)->ICO_Stats.CurrentHp()) : 0; }
float MaxHp(const BuffTrigger& trigger) { return Of(trigger) ? static_cast<float>(Of(trigger)->ICO_Stats.MaxHp()) : 0; }
float HpPercent(const BuffTrigger& trigger) { return Hp(trigger) * 100 / std::max(MaxHp(trigger), 1.0f); }

bool Always(BuffTrigger&) { return true; }
void MarkHp(BuffTrigger& trigger) { trigger.mark = Hp(trigger); }

// Whether the fighter has lost health since the trigger began or was reset. Healing raises the mark.
bool IsBelowMark(BuffTrigger& trigger) { return Hp(trigger) < trigger.mark; }
void LiftMark(BuffTrigger& trigger) { trigger.mark = std::max(trigger.mark, Hp(trigger)); }

template <auto Event>
void Hear(ICombatObject& fighter, BuffTrigger& trigger)
{
    (fighter.*Event).Add(trigger, &BuffTrigger::Count);
}
bool IsCounted(BuffTrigger& trigger) { return trigger.count >= Truncate(trigger.param); }
bool HasHappened(BuffTrigger& trigger) { return trigger.count > 0; }
void ForgetCount(BuffTrigger& trigger) { trigger.count = 0; }

// Holds once the target has left the area of the payload that placed the buff, or that payload has ended.
void LookOutside(BuffTrigger& trigger)
{
    const AbilityPayload* payload = AbilityManager::GetPayload(trigger.payloadId);
    if (payload && trigger.target && trigger.count == 0) {
        const Vec3 way = trigger.target->ICO_Position() - ShapeOf(*payload).aim(*payload);
        const float radius = payload->row->GetTargetRadius(payload->AbilityLevel);
        if (glm::dot(way, way) <= radius * radius) return;
    }
    trigger.count = 1;
}

// Only counts deaths since the trigger began.
void CountDeaths(BuffTrigger& trigger) { trigger.deaths = BuffManager::Deaths().size(); }
template <class Counts>
bool HasDied(const BuffTrigger& trigger, Counts counts)
{
    const auto deaths = BuffManager::Deaths().subspan(std::min(trigger.deaths, BuffManager::Deaths().size()));
    return trigger.initiator && std::ranges::any_of(deaths, counts);
}
bool HasEnemyDied(BuffTrigger& trigger)
{
    return HasDied(trigger, [&](const BuffManager::Death& death) {
        return death.triggersBuffs && Battlefield::IsEnemy(trigger.initiator->ICO_Team, death.team);
    });
}
bool HasAllyDied(BuffTrigger& trigger)
{
    return HasDied(trigger, [&](const BuffManager::Death& death) {
        return !Battlefield::IsEnemy(trigger.initiator->ICO_Team, death.team);
    });
}
bool HasKilled(BuffTrigger& trigger)
{
    return HasDied(trigger, [&](const BuffManager::Death& death) {
        return death.attacker == trigger.initiator->ICO_Id && death.byAbility &&
               Battlefield::IsEnemy(trigger.initiator->ICO_Team, death.team);
    });
}

bool IsLucky(BuffTrigger& trigger)
{
    if (!trigger.roll) trigger.roll = trigger.param >= static_cast<float>(Random::Whole(0, 100));
    return *trigger.roll;
}

bool IsHealedOrAlone(BuffTrigger& trigger)
{
    if (!trigger.initiator || !trigger.target) return false;
    return HpPercent(trigger) >= trigger.param || !trigger.initiator->ICO_IsAlive() || trigger.initiator->ICO_IsHidden();
}

bool IsGone(BuffTrigger& trigger)
{
    return std::ranges::none_of(CombatObjMgr::GetFighters(), [&](const ICombatObject* fighter) {
        return fighter->ICO_IsAlive() && fighter->ICO_HeroId() == trigger.text;
    });
}

float PartOfHp(const BuffTrigger& trigger) { return trigger.param > 0 ? trigger.param / 100 * MaxHp(trigger) : 0; }
void MarkNextDrop(BuffTrigger& trigger)
{
    if (trigger.hasBeenReset) return;
    trigger.lost = PartOfHp(trigger); // stays, if the maximum changes later
    trigger.mark = trigger.param > 0 ? Hp(trigger) - trigger.lost : 0;
}
// True once for each further `param` percent of health that the fighter has lost.
bool HasDropped(BuffTrigger& trigger)
{
    if (Hp(trigger) > trigger.mark) return false;
    trigger.mark -= trigger.lost;
    return true;
}

// Adds up all losses of health. Healing doesn't reduce the sum.
void ForgetLosses(BuffTrigger& trigger)
{
    MarkHp(trigger);
    trigger.lost = 0;
}
void SumLosses(BuffTrigger& trigger)
{
    trigger.lost += std::max(trigger.mark - Hp(trigger), 0.0f);
    MarkHp(trigger);
}

int BuffAmount(const BuffTrigger& trigger, bool isDebuff)
{
    return trigger.target ? trigger.target->ICO_Stats.BuffAmount(isDebuff) : 0;
}

const TriggerKind kKinds[]{
    {Target, &Always}, // invalid
    {Target, &Always},
    {Initiator, &IsBelowMark, &MarkHp, &LiftMark}, // takes damage
    {Target, &IsBelowMark, &MarkHp, &LiftMark},
    {Target, &HasHappened, &ForgetCount, &LookOutside},
    {Target, &IsCounted, &ForgetCount, nullptr, &Hear<&ICombatObject::ICO_OnBasicAbilityFired>},
    {Target, &IsCounted, &ForgetCount, nullptr, &Hear<&ICombatObject::ICO_OnActiveAbilityFired>},
    {Initiator, [](BuffTrigger& trigger) { return HpPercent(trigger) <= trigger.param; }},
    {Initiator, &HasEnemyDied, &CountDeaths},
    {Initiator, &HasAllyDied, &CountDeaths},
    {Initiator, &HasKilled, &CountDeaths},
    {Initiator, &HasHappened, &ForgetCount, nullptr, &Hear<&ICombatObject::ICO_OnActiveAbilityFired>},
    {Target, &IsLucky},
    {Target, &IsHealedOrAlone},
    {Initiator, &IsGone},
    {Initiator, &HasDropped, &MarkNextDrop},
    {Initiator, &HasHappened, &ForgetCount, nullptr, &Hear<&ICombatObject::ICO_OnActiveAbilityExecuted>},
    {Target, &HasHappened, &ForgetCount, nullptr, &Hear<&ICombatObject::ICO_OnCrit>},
    {Target, [](BuffTrigger& trigger) { return trigger.lost * 100 / std::max(MaxHp(trigger), 1.0f) >= trigger.param; },
     &ForgetLosses, &SumLosses},
    {Initiator, [](BuffTrigger& trigger) { return HpPercent(trigger) >= trigger.param; }},
    {Target, [](BuffTrigger& trigger) { return static_cast<float>(BuffAmount(trigger, false)) > trigger.param; }},
    {Target, [](BuffTrigger& trigger) { return static_cast<float>(BuffAmount(trigger, false)) < trigger.param; }},
    {Target, [](BuffTrigger& trigger) { return static_cast<float>(BuffAmount(trigger, true)) > trigger.param; }},
    {Target, [](BuffTrigger& trigger) { return static_cast<float>(BuffAmount(trigger, true)) < trigger.param; }},
};
static_assert(std::size(kKinds) == ABTT_DebuffAmountLessThan + 1);
} // namespace

BuffTrigger::BuffTrigger(AbilityBuffTriggerType type, ICombatObject& initiator, ICombatObject& target, int payloadId,
                         float param, std::string_view text, bool isRetriggerable)
    : kind(kKinds[type]), initiator(initiator), target(target), payloadId(payloadId), param(param), text(text),
      isRetriggerable(isRetriggerable)
{
    if (kind.listen) kind.listen(*Of(*this), *this);
    if (kind.begin) kind.begin(*this);
}

bool BuffTrigger::TriggerActive() { return isEnabled && (isRetriggerable || !hasBeenReset) && kind.holds(*this); }

void BuffTrigger::Update()
{
    if (kind.step) kind.step(*this);
}

void BuffTrigger::Reset()
{
    hasBeenReset = true;
    Rearm();
    if (kind.begin) kind.begin(*this);
}

} // namespace kelmor
