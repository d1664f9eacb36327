#pragma once

#include "net/Send.h"
#include "proto/battle.pb.h"
#include "ui/Things.h"

namespace kelmor
{

struct Battle;

// After a boss: how much of him is done, what this battle has added, and the things of which the player may take one.
struct RaidReport
{
    float progress = 0, addProgress = 0; // 0 to 1
    int damage = 0;
    bool showAddProgress = true;
    int refundFood = 0;
    std::vector<Thing> rewards; // for the damage
    std::vector<Thing> loot;    // to choose from

    // The choice is made once, and then asked for.
    bool HasToChoose() const { return !loot.empty() && !hasChoose; }
    bool SetSelectedItem(const Thing& thing); // false: it isn't among them, and the last choice stays
    const Thing* Selected() const { return selected < 0 ? nullptr : &loot[static_cast<std::size_t>(selected)]; }
    bool SaveSelectedThing(); // false: nothing is chosen, or it was asked for already

    int selected = -1;
    bool hasChoose = false;
    Outcome<Answer> (*claim)(const proto::GameThingInfo& loot, const std::string& campaign) = nullptr;
    Outcome<Answer> answer;                       // to that question
    Text (*wait)(const Answer& answer) = nullptr; // others want it as well: where the player stands; none: it is his
    std::string campaign;
    std::vector<proto::GameThingInfo> drops;
};
RaidReport GetRaidReport(const Battle& battle, const proto::MsgCombatEndRsp& end);

} // namespace kelmor
