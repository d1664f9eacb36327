#pragma once

#include "config/SheetColumns.h"
#include "proto/shared.pb.h"

#include <string>
#include <vector>

namespace kelmor
{

// A reward or cost in a sheet, for the game and its server.
//     column.Numbered(1, 3, &Row::rewards, &DescribeReward);
//     Post(player, {.attachments = InfosOf(row.rewards)});           on a screen: ThingsOf(InfosOf(row.rewards))
struct SheetThing
{
    proto::GameThing thing{};
    std::string id;
    int count = 0;

    proto::GameThingInfo Info() const
    {
        proto::GameThingInfo info{.thing = thing, .count = count, .key = id};
        if (thing == proto::GameTroop) info.troop.Make().type = id;
        return info;
    }
};

inline std::vector<proto::GameThingInfo> InfosOf(const std::vector<SheetThing>& things)
{
    std::vector<proto::GameThingInfo> infos;
    for (const SheetThing& thing : things) infos.push_back(thing.Info());
    return infos;
}

// The headings in most sheets.
inline void DescribeReward(Columns<SheetThing>& part)
{
    part("Reward{}", &SheetThing::thing).Needed();
    part("RewardID{}", &SheetThing::id);
    part("Reward Count{}", &SheetThing::count);
}
// The headings in the sheets of quests, events and purchases.
inline void DescribeRewardThing(Columns<SheetThing>& part)
{
    part("RewardThing{}", &SheetThing::thing).Needed();
    part("RewardID{}", &SheetThing::id);
    part("RewardCount{}", &SheetThing::count);
}

} // namespace kelmor
