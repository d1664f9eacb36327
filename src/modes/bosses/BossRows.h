#pragma once

#include "config/Series.h"
#include "config/SheetThings.h"
#include "engine/Find.h"
#include "proto/event.pb.h"

// Sheets of the bosses that appear for all players for a while. The client and the server share them.
namespace kelmor
{

struct TimedBossRow
{
    std::string campaignId; // its encounter is named after its kind and this id: "WorldBoss_Ice"
    int chapter = 0;
    std::string sceneName, nameKey, descKey;
    std::vector<int> foodCost;   // of a player's first try, second, …
    std::string icon, iconFrame; // iconFrame: a picture for the frame around the icon
    Color iconFrameColor = kClear;
    int lifeTime = 0; // seconds; the calendar says the same
    std::string lootTable;
    int health = 0; // of each enemy in the fight

    int CostOf(int tries) const { return ValueAfter(foodCost, tries); }
};
inline void DescribeTimedBoss(Columns<TimedBossRow>& column)
{
    column("Name", &TimedBossRow::campaignId).Key();
    column("Chapter", &TimedBossRow::chapter);
    column("Scene Name", &TimedBossRow::sceneName);
    column("LocTagName", &TimedBossRow::nameKey);
    column("LocTagDesc", &TimedBossRow::descKey);
    column("Food Cost", &TimedBossRow::foodCost, ';');
    column("Icon", &TimedBossRow::icon);
    column("Icon Frame", &TimedBossRow::iconFrame);
    column("Icon Frame Color", &TimedBossRow::iconFrameColor);
    column("Life Time", &TimedBossRow::lifeTime);
    column("Loot Table", &TimedBossRow::lootTable);
    column("Health", &TimedBossRow::health);
}

// Rewards when the boss leaves, for a place in the ranking or for an amount of damage.
struct BossRewardRow
{
    std::string campaignId, name; // no id: for all bosses
    int rank = 0;                 // none: by the damage alone
    float requireDamage = 0;
    int point = 0; // points of the small event that it is given for
    std::vector<SheetThing> rewards;

    bool IsOf(std::string_view boss) const { return campaignId.empty() || campaignId == boss; }
    bool IsFor(int place, int damage) const
    {
        return damage > 0 && static_cast<float>(damage) >= requireDamage && (rank < 1 || place <= rank);
    }
};
inline void DescribeBossReward(Columns<BossRewardRow>& column)
{
    column("Campaign Id", &BossRewardRow::campaignId);
    column("Name", &BossRewardRow::name);
    column("Rank", &BossRewardRow::rank);
    column("Require Damage", &BossRewardRow::requireDamage);
    column("Mini Event Point", &BossRewardRow::point);
    column.Numbered(1, ToGap, &BossRewardRow::rewards, [](Columns<SheetThing>& part) {
        part("Final Reward{}", &SheetThing::thing).Needed();
        part("Final RewardID{}", &SheetThing::id);
        part("Reward Count{}", &SheetThing::count);
    });
}

// The boss's reward for a rank and an amount of damage; null if there is none.
inline const BossRewardRow* RewardOf(const std::vector<BossRewardRow>& rows, std::string_view boss, int place, int damage)
{
    return FindIn(rows, [&](const BossRewardRow& one) { return one.IsOf(boss) && one.IsFor(place, damage); });
}

} // namespace kelmor
