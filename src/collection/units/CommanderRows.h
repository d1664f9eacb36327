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
    int unlockLevel = 0; // stars for the solo office, the level for the team office
    std::string icon;    // the item's icon
    proto::GameThing buyShardCurrency{};
    int buyShardPrice = 0; // price of one missing item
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

// The sheet "HeroEgg". An egg is an item of the same id.
struct ResHeroEgg
{
    std::string id;
    std::vector<int> power; // by the egg's level, from 1
    std::string ability;
    std::string abilityIcon, abilityTitle, abilityDescription;
    int maxAbilityLevel = 0;
    std::vector<std::string> professions; // values of HeroDef's RoleEggName
    std::string stoneId;                  // the stones that make an egg
    int count = 0;                        // number of stones for an egg
};

inline void DescribeEgg(Columns<ResHeroEgg>& column)
{
    column("EggId", &ResHeroEgg::id).Needed().Key();
    column("Power", &ResHeroEgg::power, ';');
    column("Ability", &ResHeroEgg::ability);
    column("AbilityIcon", &ResHeroEgg::abilityIcon);
    column("AbilityTitle", &ResHeroEgg::abilityTitle);
    column("AbilityDescription", &ResHeroEgg::abilityDescription);
    column("MaxAbilityLevel", &ResHeroEgg::maxAbilityLevel);
    column("Professions", &ResHeroEgg::professions, ';');
    column("StoneId", &ResHeroEgg::stoneId);
    column("Count", &ResHeroEgg::count);
}

} // namespace kelmor
