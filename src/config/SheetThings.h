#pragma once

#include "config/SheetColumns.h"
#include "proto/shared.pb.h"

#include <string>
#include <vector>

namespace kelmor
{

// Something that a sheet promises or asks for, for the game and for its server.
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

// Most sheets have their columns either so,
inline void DescribeReward(Columns<SheetThing>& part)
{
    part("Reward{}", &SheetThing::thing).Needed();
    part("RewardID{}", &SheetThing::id);
    part("Reward Count{}", &SheetThing::count);
}
// or so: quests, events, purchases.
inline void DescribeRewardThing(Columns<SheetThing>& part)
{
    part("RewardThing{}", &SheetThing::thing).Needed();
    part("RewardID{}", &SheetThing::id);
    part("RewardCount{}", &SheetThing::count);
}

} // namespace kelmor
