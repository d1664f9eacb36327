#pragma once

#include "config/SheetColumns.h"
#include "proto/collection.pb.h"

namespace kelmor
{

// The sheets "SoloCommanderInfo" and "TeamCommanderInfo".
struct ResCommander
{
    std::string id, itemId, heroId;
    std::string ability;
    int abilityLevel = 0;
    int unlockCount = 0; // items
    int unlockLevel = 0; // the hero's star for the solo office, his level for the team's
    std::string icon;    // of the item
    proto::GameThing buyShardCurrency{};
    int buyShardPrice = 0; // of one missing item
    int power = 0;
};

inline void DescribeCommander(Columns<ResCommander>& column)
{
    column("Id", &ResCommander::id);
    column("ItemId", &ResCommander::itemId).Needed().Key();
    column("HeroId", &ResCommander::heroId);
    column("Ability", &ResCommander::ability);
    column("AbilityLevel", &ResCommander::abilityLevel);
    column("UnlockCount", &ResCommander::unlockCount);
    column("UnlockLevel", &ResCommander::unlockLevel);
    column("Icon", &ResCommander::icon);
    column("BuyShardCurrency", &ResCommander::buyShardCurrency);
    column("BuyShardPrice", &ResCommander::buyShardPrice);
    column("Power", &ResCommander::power);
}

} // namespace kelmor
