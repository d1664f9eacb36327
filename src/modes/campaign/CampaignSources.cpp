#include "collection/items/Sources.h"
#include "config/Session.h"
#include "core/Nodes.h"
#include "modes/campaign/CampaignMgr.h"

#include <algorithm>
#include <map>

// At which nodes an item can be won.
namespace kelmor
{
using namespace proto;

namespace
{
struct Link
{
    const ResCampaignInfo* node;
    int rate; // in ten-thousandths
};
using Links = std::map<std::string, std::vector<Link>, std::less<>>;
Session<std::optional<Links>> s_links; // by item

const Links& AllLinks()
{
    if (*s_links) return **s_links;
    Links& links = s_links->emplace();
    std::map<std::string, std::vector<Thing>, std::less<>> tables; // each is worked out once
    for (const ResCampaignInfo& node : CampaignMgr::Nodes().All()) {
        const std::string* base = node.baseLootRolls > 0 ? &node.baseLootTable : nullptr;
        for (const std::string* table : {&node.lootTable, base}) {
            if (!table || table->empty()) continue;
            const auto [known, isNew] = tables.try_emplace(*table);
            if (isNew) known->second = CampaignMgr::PossibleLoot(*table);
            for (const Thing& thing : known->second) {
                if (thing.id.empty()) continue;
                std::vector<Link>& places = links[thing.id];
                if (!places.empty() && places.back().node == &node)
                    places.back().rate = thing.dropRate; // what always drops there counts
                else
                    places.push_back({&node, thing.dropRate});
            }
        }
    }
    return links;
}
} // namespace

std::string CampaignMgr::GetLocalizedFullName(const ResCampaignInfo& node)
{
    return Text("CAMPAIGN/" + ToUpper(DifficultyWord(node.difficulty)) + "_FULL_LEVEL_NAME", {Text(node.DisplayName).Shown()})
        .Shown();
}

// Where the player may fight now stand first, and of those the ones where it drops most often.
std::vector<ItemPlace> CampaignMgr::PlacesOf(std::string_view item)
{
    const auto found = AllLinks().find(item);
    if (found == AllLinks().end()) return {};
    const CampaignMgr& campaign = Instance();
    struct Place
    {
        Link link;
        bool isOpen;
    };
    std::vector<Place> places;
    for (const Link& link : found->second)
        places.push_back(
            {link, campaign.IsChapterLvLocked(link.node->chapter) < 0 && campaign.CanDoCampaign(link.node->uniqueName)});
    std::ranges::stable_sort(places, {}, [](const Place& place) {
        return std::tuple(!place.isOpen, -place.link.rate, place.link.node->chapter, place.link.node->difficulty);
    });
    std::vector<ItemPlace> shown;
    for (const auto& [link, isOpen] : places)
        shown.push_back({.link = link.node->uniqueName,
                         .icon = GetChapterInfo(link.node->chapter) ? GetChapterInfo(link.node->chapter)->icon : "",
                         .description = Text::Ready(GetLocalizedFullName(*link.node)),
                         .linkable = isOpen,
                         .dropRateDesc = GetCampaignDropRateLocTag(link.rate),
                         .campaignNo = link.node->numstr});
    return shown;
}

bool CampaignMgr::GoTo(const std::string& link)
{
    const ResCampaignInfo* node = Nodes().Find(link);
    if (node)
        SwitchIn(ContextNodeType::CampaignNode, {key::EnterCampaign = node, key::IsThread = true, key::BI = "item_source"});
    return node != nullptr;
}

} // namespace kelmor
