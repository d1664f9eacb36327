#pragma once

#include "engine/Component.h"
#include "proto/battle.pb.h"
#include "proto/collection.pb.h"
#include "proto/shared.pb.h"

#include <optional>
#include <string>

namespace kelmor
{

// An army that is placed in a battle scene by hand, to try out scenes and abilities. Such a battle needs no server and starts
// again when it is over.
//     ./play --battle battle/Trial
class ArmyProxy : public Component
{
    COMPONENT(ArmyProxy)
    std::string heroId;
    proto::Team team = proto::TEAM_FRIEND;
    int heroLevel = 1, heroColor = 1, heroStar = 1;
    int activeAbilityLevel = 1, passiveAbility1Level = 1, passiveAbility2Level = 1, passiveAbility3Level = 1;
    bool noSoldiers = false;
    bool dummy = false; // doesn't fight

    proto::MemHero GetMemHero() const;
    void Fire() const; // creates the army on the cell nearest to the proxy
};

// Names of whole fights instead of scenes: `s_find` returns the armies and rules for a name.
//     ./play --battle goblins_2
struct DebugFight
{
    static bool Exists(const std::string& name); // as a whole fight or a scene
    static inline std::optional<proto::MsgCombatInitRsp> (*s_find)(const std::string& name) = nullptr;
};

} // namespace kelmor
