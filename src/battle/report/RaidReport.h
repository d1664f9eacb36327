#pragma once

#include "net/Send.h"
#include "proto/battle.pb.h"
#include "ui/Things.h"

namespace kelmor
{

struct Battle;

// The result against a raid boss: the progress, this battle's share of it, and the loot of which the player may take one item.
struct RaidReport
{
    float progress = 0, addProgress = 0; // 0 to 1
    int damage = 0;
    bool showAddProgress = true;
    int refundFood = 0;
    Text inVain;                // why the fight didn't count; empty: it did
    std::vector<Thing> rewards; // for the damage; of an ambush, for the victory
    std::vector<Thing> loot;    // to choose from

    // The item is selected first and then requested, once.
    bool HasToChoose() const { return !loot.empty() && !hasChoose; }
    bool SetSelectedItem(const Thing& thing); // false: it isn't in the loot, the selection is unchanged
    const Thing* Selected() const { return selected < 0 ? nullptr : &loot[static_cast<std::size_t>(selected)]; }
    bool SaveSelectedThing(); // false: nothing is selected, or it was already requested

    int selected = -1;
    bool hasChoose = false;
    Outcome<Answer> (*claim)(const proto::GameThingInfo& loot, const std::string& campaign) = nullptr;
    Outcome<Answer> answer; // to that question
    // The player's place in the queue for the item; null: the item is granted at once.
    Text (*wait)(const Answer& answer) = nullptr;
    std::string campaign;
    std::vector<proto::GameThingInfo> drops;
};
// The beaten part of a boss, "99.9". It is 100 only once the boss has fallen.
std::string PercentOf(float progress, int decimals = 1);
RaidReport GetRaidReport(const Battle& battle, const proto::MsgCombatEndRsp& end);

} // namespace kelmor
