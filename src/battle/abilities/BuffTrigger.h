#pragma once

#include "battle/ICombatObject.h"
#include "proto/ability.pb.h"

#include <optional>

namespace kelmor
{

struct BuffTrigger;

// One row for each AbilityBuffTriggerType. What a trigger remembers is the same for all of them.
struct TriggerKind
{
    enum Watched
    {
        Target,   // the fighter with the buff
        Initiator // the source of the buff
    } watched;
    bool (*holds)(BuffTrigger&);
    void (*begin)(BuffTrigger&) = nullptr; // also after a reset
    void (*step)(BuffTrigger&) = nullptr;  // each frame, before it is asked
    void (*listen)(ICombatObject&, BuffTrigger&) = nullptr;
};

// The condition that switches a buff, or releases its payload.
struct BuffTrigger : Living
{
    BuffTrigger(proto::AbilityBuffTriggerType type, ICombatObject& initiator, ICombatObject& target, int payloadId, float param,
                std::string_view text, bool isRetriggerable);

    bool TriggerActive();
    void Update();
    void Reset(); // call this after the trigger has taken effect
    void Rearm() { roll.reset(); }
    void Count() { ++count; }

    const TriggerKind& kind;
    const Ref<ICombatObject> initiator, target;
    const int payloadId;
    const float param;
    const std::string_view text;
    const bool isRetriggerable;
    bool isEnabled = true, hasBeenReset = false;

    int count = 0;
    float mark = 0, lost = 0; // hit points
    std::size_t deaths = 0;   // of the battle, up to when it began
    std::optional<bool> roll;
};

} // namespace kelmor
