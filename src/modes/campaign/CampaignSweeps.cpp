#include "collection/heroscreen/HeroDialogs.h"
#include "collection/items/ItemDef.h"
#include "collection/items/ItemDialogs.h"
#include "collection/items/Sources.h"
#include "config/Configurations.h"
#include "core/Ask.h"
#include "core/Happenings.h"
#include "modes/campaign/CampaignMgr.h"
#include "net/Send.h"
#include "platform/Sound.h"
#include "player/Player.h"
#include "player/PlayerDialogs.h"
#include "proto/event.pb.h"
#include "ui/Prompts.h"

#include <algorithm>

// The rewards of a node that was won with three stars, without another fight.
namespace kelmor
{
using namespace proto;

namespace
{
const Setting<std::string> kRaidTicket{"Raid Ticket Item", ""}, kChallengeTicket{"Challenge Ticket Item", ""};
const Setting<std::string> kUnlock{"PveRaidUnlock", ""};

int PlaysToday(const ResCampaignInfo& node)
{
    const CampaignRecord* record = CampaignRecords::GetRecord(node.uniqueName);
    return record ? record->playCount : 0;
}
bool NeedsChallengeTicket(const ResCampaignInfo& node) { return node.difficulty > CampaignDifficultyNormal; }
int TicketsHeld(const Setting<std::string>& item) { return !item.Get().empty() ? Me().ItemCount(item.Get()) : 0; }
// If not, the player sees where they come from.
bool HasTickets(const Setting<std::string>& item, int count, const char* otherwise)
{
    if (TicketsHeld(item) >= count) return true;
    Toast(otherwise);
    if (ItemMgr::GetInfo(*item)) ShowItemInfo(item);
    return false;
}
void ChangeTickets(int raid, int challenge)
{
    if (raid) Me().ModItem(kRaidTicket.Get(), raid);
    if (challenge) Me().ModItem(kChallengeTicket.Get(), challenge);
}
} // namespace

bool CampaignMgr::CanRaid() const
{
    const ResCampaignInfo* node = SelectedNode();
    return node && CampaignRecords::StarsAt(node->uniqueName) == 3 && CampaignRecords::IsCampaignFinished(kUnlock.Get());
}

int CampaignMgr::GetFootCost(const ResCampaignInfo& node, int count)
{
    int food = 0;
    for (int i = 0, plays = PlaysToday(node); i < count; ++i) food += node.GetFoodCost(plays + i);
    return food;
}

Price CampaignMgr::GetRaidTicket(int count) { return {GameItem, kRaidTicket->empty() ? 0 : count, kRaidTicket}; }
Price CampaignMgr::GetChallengeTicket(int count) { return {GameItem, count, kChallengeTicket}; }

int CampaignMgr::GetMaxRaidCount(const ResCampaignInfo& node)
{
    int most = std::min(kMostSweeps, TicketsHeld(kRaidTicket));
    if (NeedsChallengeTicket(node)) most = std::min(most, TicketsHeld(kChallengeTicket));
    while (most > 0 && GetFootCost(node, most) > Me().GetResource(ResFoodCurrency)) --most;
    return most;
}

bool CampaignMgr::RaidCampaignWithName(const std::string& name, int count, bool canDialogManaFull)
{
    const ResCampaignInfo* node = Nodes().Find(name);
    if (!node || count < 1) return false;
    if (CampaignRecords::StarsAt(name) < 3) return Toast("CAMPAIGN/STARS_LIMIT_FOR_RAID", MessageType::Error), false;
    const int tickets = NeedsChallengeTicket(*node) ? count : 0;
    if (!HasTickets(kRaidTicket, count, "MSG_NOT_ENOUGH_RAID_TOKENS") ||
        !HasTickets(kChallengeTicket, tickets, "MSG_NOT_ENOUGH_CHALLANGETICKETS_TOKENS"))
        return false;
    if (!node->rechallenge) return false;
    if (!Afford({GameFoodCurrency, GetFootCost(*node, count)})) return false;
    m_sweep = {name, count};
    if (!ManaFullWarning(canDialogManaFull, {*this, &CampaignMgr::SweepAnyway})) return false;
    Sweep(name, count, tickets);
    return true;
}

void CampaignMgr::SweepAnyway() { RaidCampaignWithName(std::string(m_sweep.first), m_sweep.second, false); }

Process CampaignMgr::Sweep(std::string node, int count, int tickets)
{
    ChangeTickets(-count, -tickets);
    const int level = Me().Level();
    const Answer answer =
        co_await Send<MSG_CAMPAIGN_RAID_REQ>({.raidCount = count, .raidCampaign = node, .challangeTicketsCount = tickets});
    if (!answer) {
        ChangeTickets(count, tickets); // nothing came of it
        co_return;
    }
    Happened({.kind = GAME_EVENT_TYPE_CAMPAIGN_RAID, .id = node, .count = 1});
    const std::vector<GameThingInfo> rewards = answer.Get<MSG_CAMPAIGN_RAID_RSP>().rewards;
    std::vector<Thing> things = ThingsOf(rewards);
    std::erase_if(things, [](const Thing& thing) { return thing.thing == GameExp; });
    PlayUISound("notice_celebration");
    co_await ShowGains({.things = std::move(things), .title = "CAMPAIGN/SWEEP_DONE"});
    if (const int now = Me().Level(); now > level) co_await TellOfLevels(level, now, "pve_raid_level_up");
    ShowHeroRelicGains(rewards, "pve_raid_reward");
    OnRainComplete();
    ItemSources::OnRaided(node);
}

} // namespace kelmor
