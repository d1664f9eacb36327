#include "server/features/Offers.h"

#include "proto/event.pb.h"
#include "proto/player.pb.h"
#include "server/Deeds.h"
#include "server/Sheet.h"
#include "server/Time.h"
#include "shop/OfferRows.h"

#include <algorithm>

// Packages that are sold for a while: after a first victory, and at the end of the month.
namespace kelmor::practice
{

namespace
{
struct TriggerRow
{
    int id = 0;
    std::string first, second, node;
    float hours = 0;
};
const ServerSheet<TriggerRow> triggers{"CampaignFinishTrigger", [](Columns<TriggerRow>& column) {
                                           column("Id", &TriggerRow::id).Key();
                                           column("Active Package Id 1", &TriggerRow::first);
                                           column("Active Package Id 2", &TriggerRow::second);
                                           column("Package Life Time Hour", &TriggerRow::hours);
                                           column("Node", &TriggerRow::node);
                                       }};
const ServerSheet<ResTimelyTrigger> timely{"TimelyTrigger", &DescribeTimelyTrigger};

const Counter victories{[](Player& player, const Happening& deed) {
    if (deed.kind != GAME_EVENT_TYPE_CAMPAIGN) return;
    const auto row = std::ranges::find(triggers.Rows(), deed.id, &TriggerRow::node);
    auto& fired = player.Change<MSG_PLAYER_DATA_RSP>().campaignFinishTriggers;
    if (row == triggers.Rows().end() || std::ranges::find(fired, row->id, &CampaignTriggerRecord::id) != fired.end()) return;
    fired.push_back({.id = row->id, .time = NowMilliseconds()});
    player.Send<MSG_EVENT_CAMPAIGN_TRIGGER>({.record = fired.back()});
}};
} // namespace

bool IsOffered(const Player& player, std::string_view package)
{
    for (const CampaignTriggerRecord& record : player.Get<MSG_PLAYER_DATA_RSP>().campaignFinishTriggers) {
        const TriggerRow& row = triggers.Get(record.id);
        const auto end = record.time / 1000 + static_cast<std::int64_t>(row.hours * 3600);
        if ((row.first == package || row.second == package) && Now() < end) return true;
    }
    return std::ranges::any_of(timely.Rows(), [&](const ResTimelyTrigger& row) {
        return row.activePackage == package && row.DaysLeft(DaysOf(player));
    });
}

} // namespace kelmor::practice
