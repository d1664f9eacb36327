#pragma once

#include "engine/Component.h"
#include "proto/battle.pb.h"
#include "proto/collection.pb.h"
#include "proto/shared.pb.h"

#include <optional>
#include <string>

namespace kelmor
{

// An army laid into a battle scene by hand, for whoever tries out scenes and abilities: such a scene is fought without the
// server's word, and again from the start when it is over.
//     ./play --battle battle/Trial
class ArmyProxy : public Component
{
    COMPONENT(ArmyProxy)
    std::string heroId;
    proto::Team team = proto::TEAM_FRIEND;
    int heroLevel = 1, heroColor = 1, heroStar = 1;
    int activeAbilityLevel = 1, passiveAbility1Level = 1, passiveAbility2Level = 1, passiveAbility3Level = 1;
    bool noSoldiers = false;
    bool dummy = false; // stands there and is hit

    proto::MemHero GetMemHero() const;
    void Fire() const; // the army comes, on the cell nearest to the proxy
};

// Names that are no scene but a whole fight: whoever knows one says who fights there, and by which rules.
//     ./play --battle goblins_2
struct DebugFight
{
    static inline std::optional<proto::MsgCombatInitRsp> (*s_find)(const std::string& name) = nullptr;
};

} // namespace kelmor
