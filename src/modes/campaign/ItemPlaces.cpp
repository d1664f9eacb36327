#include "collection/items/LootMgr.h"
#include "collection/items/Sources.h"
#include "core/Game.h"
#include "core/Nodes.h"
#include "modes/campaign/CampaignMgr.h"

#include <algorithm>

// Where on the road an item is found.
namespace kelmor
{

namespace
{
constexpr std::size_t kMost = 12;

int ChanceAt(const ResCampaignInfo& node, std::string_view item)
{
    const int chance = node.lootTable.empty() ? 0 : LootMgr::GetLootDropRatio(node.lootTable, item);
    return std::max(chance, node.baseLootRolls > 0 ? LootMgr::GetLootDropRatio(node.baseLootTable, item) : 0);
}

// What can be played now comes first, and there the best chance.
std::vector<ItemPlace> PlacesOf(std::string_view item)
{
    struct Found
    {
        const ResCampaignInfo* node;
        int chance;
        bool isOpen;
    };
    std::vector<Found> found;
    for (const ResCampaignInfo& node : CampaignMgr::Nodes().All())
        if (const int chance = node.rechallenge ? ChanceAt(node, item) : 0; chance > 0)
            found.push_back({&node, chance, CampaignMgr::Instance().CanDoCampaign(node.uniqueName)});
    std::ranges::stable_sort(found, {},
                             [](const Found& one) { return std::tuple(!one.isOpen, -one.chance, one.node->chapter); });
    if (found.size() > kMost) found.resize(kMost);
    std::vector<ItemPlace> places;
    for (const auto& [node, chance, isOpen] : found)
        places.push_back({.link = node->uniqueName,
                          .icon = "icon_campaign",
                          .description = node->DisplayName,
                          .linkable = isOpen,
                          .dropRateDesc = GetCampaignDropRateLocTag(chance)});
    return places;
}

bool GoTo(const std::string& link)
{
    const ResCampaignInfo* node = CampaignMgr::Nodes().Find(link);
    if (!node) return false;
    CampaignMgr::Instance().Select(*node);
    SwitchIn(ContextNodeType::CampaignNode);
    return true;
}
} // namespace

const Feature campaignItems = [](Game& game) { game.sources.Add({.places = &PlacesOf, .go = &GoTo}); };

} // namespace kelmor
