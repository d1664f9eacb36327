#include "player/PlayerDialogs.h"

#include "player/Player.h"
#include "player/PlayerTables.h"
#include "ui/Dialog.h"

namespace kelmor
{

using namespace proto;

std::vector<Thing> GetLevelUpRewards(int oldLevel, int level)
{
    LevelStaticInfo sum;
    for (int reached = oldLevel + 1; reached <= level; ++reached) {
        const LevelStaticInfo& row = PlayerTables::GetLevelStaticInfo(reached);
        sum.goldReward += row.goldReward;
        sum.manaReward += row.manaReward;
        sum.foodReward += row.foodReward;
        sum.gemReward += row.gemReward;
    }
    std::vector<Thing> rewards;
    for (const auto& [thing, count] : {std::pair{GameGoldCurrency, sum.goldReward},
                                       {GameAbilityCurrency, sum.manaReward},
                                       {GameFoodCurrency, sum.foodReward},
                                       {GameGemCurrency, sum.gemReward}})
        if (count > 0) rewards.push_back(ThingOf(thing, count));
    if (rewards.empty()) return rewards;
    for (int reached = oldLevel + 1; reached <= level; ++reached) OnLevelRewardsAsked(reached, rewards);
    return rewards;
}

Outcome<bool> TellOfLevels(int from, int to, const std::string& context)
{
    const Player& player = Me();
    return ShowDialog("PlayerLevelUp",
                      UIPlayerLevelUpInfo{.name = player.Name(),
                                          .icon = player.Portrait(),
                                          .levelFrom = from,
                                          .levelTo = to,
                                          .maxHeroLevel = to,
                                          .rewards = GetLevelUpRewards(from, to)},
                      context);
}

} // namespace kelmor
