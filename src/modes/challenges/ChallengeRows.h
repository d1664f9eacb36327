#pragma once

#include "battle/EnemyStrength.h"
#include "config/SheetThings.h"
#include "proto/player.pb.h"

#include <algorithm>
#include <cmath>
#include <functional>

// Sheets of the challenges: their enemies and rewards. The client and the server share them, so that the rewards on the screen
// are the ones that are given.
namespace kelmor
{

// "Silence_Elite": an encounter and its difficulty. The first difficulty in the name is used and removed from it.
struct ChallengePlace
{
    std::string encounter;
    proto::CampaignDifficulty difficulty{};
};
inline ChallengePlace SplitDailyChallengeCampaignId(const std::string& id)
{
    for (const auto& [word, difficulty] :
         {std::pair{"_Hell", proto::CampaignDifficultyHell}, std::pair{"_Normal", proto::CampaignDifficultyNormal},
          std::pair{"_Elite", proto::CampaignDifficultyElite}, std::pair{"_Hard", proto::CampaignDifficultyUnknown}})
        if (id.find(word) != std::string::npos) {
            return {ReplaceAll(id, word, ""), difficulty};
        }
    return {id, proto::CampaignDifficultyUnknown};
}

// Gold and mana grow with the enemies' power.
struct ChallengePurse
{
    float adjust1 = 0.5f, adjust2 = 300'000, gold = 100, mana = 70;
    std::vector<proto::GameThingInfo> For(int power) const
    {
        const auto strength = static_cast<float>(power);
        const float base = std::sqrt(strength) * (adjust1 + strength / adjust2);
        std::vector<proto::GameThingInfo> things{{.thing = proto::GameGoldCurrency, .count = static_cast<int>(gold * base)},
                                                 {.thing = proto::GameAbilityCurrency, .count = static_cast<int>(mana * base)}};
        std::erase_if(things, [](const proto::GameThingInfo& thing) { return thing.count < 1; });
        return things;
    }
};

// A helper's share of a reward. Items are rounded up, so that half of one key isn't none.
inline int ShareOf(proto::GameThing thing, int count, float share)
{
    const float part = share * static_cast<float>(count);
    return static_cast<int>(thing == proto::GameItem ? std::ceil(part) : part);
}

// The sheet "DailyChallenge".
struct ResDailyChallenge
{
    std::string id, campaignId;
    float abilityLevelScale = 1;
    std::string nameKey, descKey, lootTable, guarenteedLootTable;
    int guarenteedRollScale = 0;
    int abilityCD = 0; // s that every ability of the enemies takes

    ChallengePlace Place() const { return SplitDailyChallengeCampaignId(campaignId); }
};
template <class Row>
void DescribeChallenge(Columns<Row>& column)
{
    const auto read = [&]<class T>(const char* heading, T ResDailyChallenge::* member) {
        return column(heading, static_cast<T Row::*>(member));
    };
    read("ID", &ResDailyChallenge::id).Key();
    read("CampaignId", &ResDailyChallenge::campaignId);
    read("AbilityLevelScale", &ResDailyChallenge::abilityLevelScale);
    read("NameKey", &ResDailyChallenge::nameKey);
    read("DescKey", &ResDailyChallenge::descKey);
    read("AbilityCD", &ResDailyChallenge::abilityCD);
    read("LootTable", &ResDailyChallenge::lootTable);
}
inline void DescribeDailyChallenge(Columns<ResDailyChallenge>& column)
{
    DescribeChallenge(column);
    column("GuarteedLootTable", &ResDailyChallenge::guarenteedLootTable);
    column("GuarteedRollScale", &ResDailyChallenge::guarenteedRollScale);
}

// The sheet "SpecialChallengeTier".
struct ResSpecialChallengeTier : ResDailyChallenge
{
    std::string hintKey;
    float abilityLevelAdjust = 1;
};
inline void DescribeSpecialTier(Columns<ResSpecialChallengeTier>& column)
{
    DescribeChallenge(column);
    column("HintKey", &ResSpecialChallengeTier::hintKey);
    column("AbilityLevelAdjust", &ResSpecialChallengeTier::abilityLevelAdjust);
}

// The sheet "SpecialChallenge": its tiers come one after the other, and begin anew.
struct ResSpecialChallenge
{
    std::string id;
    std::vector<std::string> tiers;
    int refreshGem = 0, refreshGemIncrease = 0;
    std::string endTime;

    // The tier after so many fights, in turn. Unknown tiers are skipped; empty if there is none.
    std::string TierAfter(int fights, const std::function<bool(const std::string& tier)>& isKnown) const
    {
        std::vector<std::string> known;
        std::ranges::copy_if(tiers, std::back_inserter(known), isKnown);
        return known.empty() ? std::string() : known[static_cast<std::size_t>(std::max(fights, 0)) % known.size()];
    }
};
inline void DescribeSpecialChallenge(Columns<ResSpecialChallenge>& column)
{
    column("ID", &ResSpecialChallenge::id).Key();
    column("Tiers", &ResSpecialChallenge::tiers, ';');
    column("RefreshGemCount", &ResSpecialChallenge::refreshGem);
    column("RefreshGemIncrease", &ResSpecialChallenge::refreshGemIncrease);
    column("EndTime", &ResSpecialChallenge::endTime);
}

// The sheet "SpecialChallengeRankReward".
struct ResSpecialChallengeRankReward
{
    std::string challengeId = "SC1";
    int rank = 0;
    std::vector<SheetThing> rewards;
};
inline void DescribeSpecialRankReward(Columns<ResSpecialChallengeRankReward>& column)
{
    column("Challenge ID", &ResSpecialChallengeRankReward::challengeId).Key();
    column("Rank", &ResSpecialChallengeRankReward::rank);
    column.Numbered(1, 4, &ResSpecialChallengeRankReward::rewards, [](Columns<SheetThing>& part) {
        part("Reward{}", &SheetThing::thing).Needed();
        part("Reward ID{}", &SheetThing::id);
        part("Reward Count{}", &SheetThing::count);
    });
}

// The sheet "MiniBossInfo": one form of the boss for each difficulty.
struct ResMiniBossInfo
{
    std::string id, difficulty;
    float powerScale = 0;
    int foodCost = 0, contributioin = 0;
    std::string lootTable, guarteedLootTable;
    proto::LootType lootType{}, guarteedLootType{};
    int rollScale = 0, guarteedRollSacale = 0;
    std::string name, desc, sceneName;
};
inline void DescribeMiniBoss(Columns<ResMiniBossInfo>& column)
{
    column("ID", &ResMiniBossInfo::id).Key();
    column("Difficulty", &ResMiniBossInfo::difficulty).Key();
    column("PowerScale", &ResMiniBossInfo::powerScale);
    column("FoodCost", &ResMiniBossInfo::foodCost);
    column("Contribution", &ResMiniBossInfo::contributioin);
    column("LootTable", &ResMiniBossInfo::lootTable);
    column("LootType", &ResMiniBossInfo::lootType);
    column("LootRollScale", &ResMiniBossInfo::rollScale);
    column("GuarteedLootTable", &ResMiniBossInfo::guarteedLootTable);
    column("GuarteedLootType", &ResMiniBossInfo::guarteedLootType);
    column("GuarteedRollScale", &ResMiniBossInfo::guarteedRollSacale);
    column("Name", &ResMiniBossInfo::name);
    column("Desc", &ResMiniBossInfo::desc);
    column("SceneName", &ResMiniBossInfo::sceneName);
}

// The sheet "MiniEvent": the hero of each phase.
struct ResMiniEvent
{
    std::string id; // "MN1"
    int coolDown = 0;
    std::string heroIcon, storeName, heroId, locContent, locContentParam1, locContentParam2;
    std::vector<std::string> commanderHeroes;
};
inline void DescribeMiniEvent(Columns<ResMiniEvent>& column)
{
    column("ID", &ResMiniEvent::id).Key();
    column("Cooldown", &ResMiniEvent::coolDown);
    column("Icon", &ResMiniEvent::heroIcon);
    column("StoreName", &ResMiniEvent::storeName);
    column("Hero", &ResMiniEvent::heroId);
    column("Loc Content New", &ResMiniEvent::locContent);
    column("Loc Content Param1", &ResMiniEvent::locContentParam1);
    column("Loc Content Param2", &ResMiniEvent::locContentParam2);
    column("Commander Heroes", &ResMiniEvent::commanderHeroes, ';');
}

} // namespace kelmor
