#pragma once

#include "config/Series.h"
#include "config/SheetColumns.h"
#include "engine/Find.h"
#include "proto/alliance.pb.h"

#include <algorithm>
#include <span>

namespace kelmor
{

// The sheet "AllianceCampaign": the bosses that an alliance fights together, ordered within a chapter.
struct ResAllianceCampaignInfo
{
    std::string name, preCampaign;
    int chapter = 0;
    bool isFinal = false;
    std::string sceneName, icon;
    std::string displayName, description; // keys
    std::string lootTable;
    bool specialCampaign = false;
    std::vector<int> foodCost, raidFoodCost; // of each try; the last one repeats
    std::string EncounterId() const { return "Alliance_" + name; }
};

inline void DescribeRaid(Columns<ResAllianceCampaignInfo>& column)
{
    column("Name", &ResAllianceCampaignInfo::name).Key();
    column("Pre Campaign", &ResAllianceCampaignInfo::preCampaign);
    column("Chapter", &ResAllianceCampaignInfo::chapter);
    column("Is Final", &ResAllianceCampaignInfo::isFinal);
    column("Scene Name", &ResAllianceCampaignInfo::sceneName);
    column("Icon", &ResAllianceCampaignInfo::icon);
    column("LocTagName", &ResAllianceCampaignInfo::displayName);
    column("LocTagDesc", &ResAllianceCampaignInfo::description);
    column("Loot Table", &ResAllianceCampaignInfo::lootTable);
    column("Special Campaign", &ResAllianceCampaignInfo::specialCampaign);
    column("Food Cost", &ResAllianceCampaignInfo::foodCost, ';');
    column("Raid Food Cost", &ResAllianceCampaignInfo::raidFoodCost, ';');
}

// How much a player can donate now. `given` and `sum` are the donations so far, of this player and of all. Never
// below 0.
struct RaidGift
{
    int whole = 0, step = 0, most = 0; // the chapter's "Reset Cost", "Min Reset Cost" and "Max Reset Cost"
    int Left(int given, int sum, int owned) const
    {
        if (owned < step) return 0;
        int mine = most - given;
        if (owned < mine) mine = step > 0 ? owned / step * step : owned;
        return std::max(std::min(mine, whole - sum), 0); // the rest of a chapter may be less than a step
    }
};

// The mana that members have given to a raid, in total or by one of them.
inline int SumOf(std::span<const proto::AllianceRaidsContribution> gifts)
{
    int sum = 0;
    for (const proto::AllianceRaidsContribution& gift : gifts) sum += gift.contribution;
    return sum;
}
inline int GivenBy(std::span<const proto::AllianceRaidsContribution> gifts, std::string_view userId)
{
    const auto* gift = FindIn(gifts, userId, &proto::AllianceRaidsContribution::userId);
    return gift ? gift->contribution : 0;
}

} // namespace kelmor
