#include "collection/items/LootMgr.h"
#include "collection/items/Sources.h"
#include "core/Nodes.h"
#include "modes/campaign/CampaignMgr.h"
#include "ui/Dialog.h"

#include <algorithm>

// Finds the nodes at which an item can be won.
namespace kelmor
{
using namespace proto;

// The chance in ten-thousandths. The table that applies to each victory takes precedence.
static int RateAt(const ResCampaignInfo& node, std::string_view item)
{
    const int base = node.baseLootRolls > 0 ? LootMgr::GetLootDropRatio(node.baseLootTable, item) : 0;
    return base > 0 ? base : LootMgr::GetLootDropRatio(node.lootTable, item);
}

std::string CampaignMgr::GetNumber(const ResCampaignInfo& node)
{
    return node.numstr + ", " + Text("CAMPAIGN/DIFFICULTY_" + ToUpper(DifficultyWord(node.difficulty))).Shown();
}

std::string CampaignMgr::GetLocalizedFullName(const ResCampaignInfo& node)
{
    return Text("CAMPAIGN/DIFFICULTY_" + ToUpper(DifficultyWord(node.difficulty)) + "_FULL_LEVEL_NAME",
                {Text(node.DisplayName).Shown()})
        .Shown();
}

// Unlocked places come first, those with the best chance for the item at the top, then a chapter's last node.
std::vector<ItemPlace> CampaignMgr::PlacesOf(std::string_view item)
{
    const CampaignMgr& campaign = Instance();
    struct Place
    {
        const ResCampaignInfo* node;
        int rate;
        bool isOpen;
    };
    // Tickets aren't found where they are needed: Elite and Hell take a challenge ticket for each fight, sweeps a raid ticket.
    const bool isForHarder = item == GetChallengeTicket().item;
    const bool canSweep = item != GetRaidTicket().item || GetRaidTicket().IsHeld();
    std::vector<Place> places;
    for (const ResCampaignInfo& node : Nodes().All())
        if (const int rate = node.rechallenge ? RateAt(node, item) : 0;
            rate > 0 && !(isForHarder && node.difficulty != CampaignDifficultyNormal))
            places.push_back(
                {&node, rate, campaign.IsChapterLvLocked(node.chapter) < 0 && campaign.CanDoCampaign(node.uniqueName)});
    std::ranges::stable_sort(places, std::greater(), [](const Place& place) {
        const ResCampaignInfo& node = *place.node;
        return std::tuple(place.isOpen, place.rate, -node.chapter, std::string_view(node.name), -node.difficulty);
    });
    std::vector<ItemPlace> shown;
    for (const auto& [node, rate, isOpen] : places) {
        const ResChapterInfo* chapter = GetChapterInfo(node->chapter);
        shown.push_back({.link = node->uniqueName,
                         .icon = chapter ? chapter->icon : "",
                         .description = Text::Ready(GetLocalizedFullName(*node)),
                         .linkable = isOpen,
                         .dropRateDesc = GetCampaignDropRateLocTag(rate),
                         .campaignNo = node->numstr,
                         .raidable = isOpen && canSweep && node->difficulty == CampaignDifficultyNormal,
                         .raidUnlock = CampaignRecords::StarsAt(node->uniqueName) == 3,
                         .cost1 = {GameFoodCurrency, GetFootCost(*node, 1)},
                         .cost2 = GetRaidTicket()});
    }
    return shown;
}

bool CampaignMgr::GoTo(const std::string& link)
{
    const ResCampaignInfo* node = Nodes().Find(link);
    if (node)
        SwitchIn(ContextNodeType::CampaignNode, {key::EnterCampaign = node, key::IsThread = true, key::BI = "item_source"});
    return node != nullptr;
}

bool CampaignMgr::OpenRaid(const std::string& link)
{
    const ResCampaignInfo* node = Nodes().Find(link);
    if (!node) return false;
    UICampaignInfo info;
    info.campaignName = node->DisplayName;
    info.link = link;
    info.chapter = node->chapter;
    ShowDialog("RaidCampaign", info);
    return true;
}

} // namespace kelmor
