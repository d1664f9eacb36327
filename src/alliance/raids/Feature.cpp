#include "alliance/raids/RaidView.h"
#include "battle/team/GameScreenCombatSetup.h"
#include "battle/team/GameScreenEditTeam.h"
#include "core/ChatCommands.h"
#include "core/ChatLinks.h"
#include "core/Game.h"
#include "core/NodeTable.h"
#include "core/Nodes.h"
#include "core/Starts.h"
#include "net/Answers.h"
#include "ui/Notices.h"

namespace kelmor
{

using namespace proto;

namespace
{
void HearOfRaids(const ChatCommand& command)
{
    if (command == ReloadAC) AllianceCampaignMgr::Instance().ReloadRaidsUI();
}

// A chapter has been opened, or a boss has fallen: "<alliance_campaign:ALLIANCE/MSG_CAMPAIGN_UNLOCK:RAID/HUNT:ReloadAC>". A
// tap leads there.
Text NewsOf(const ChatLine& line)
{
    const bool isNews = line.values[0] == "ALLIANCE/MSG_CAMPAIGN_UNLOCK" || line.values[0] == "ALLIANCE/MSG_CAMPAIGN_COMPLETE";
    return isNews ? Text(line.values[0], {Text(line.values[1]).Shown()}) : Text();
}
const ChatLink news{"alliance_campaign",
                    {.least = 2,
                     .words = &NewsOf,
                     .arrived = [](const ChatLine&) { AllianceCampaignMgr::Instance().ReloadRaidsUI(); },
                     .tapped = [](const ChatLine&) { AllianceCampaignMgr::Instance().EnterAllianceCampaignView(); }}};

// Uses the chapter that is open for a player with everything unlocked.
void Sample(std::function<void()> show) { AllianceCampaignMgr::Instance().LookInto(11, std::move(show)); }

UIRaidDamageDetailInfo SampleDamage()
{
    UIRaidDamageDetailInfo info{.title = "RAID/HUNT_RASK"};
    int damage = 90'000;
    for (const UIAllianceMemberItemInfo& one : AllianceMgr::Instance().GetAllMembers(AllianceMgr::Order::Hall)) {
        const int place = static_cast<int>(info.totalDamageList.size()) + 1;
        info.totalDamageList.push_back({one.member, place, damage, static_cast<float>(damage) / 90'000, place == 1 ? 1 : 0});
        damage = damage * 2 / 3;
    }
    return info;
}
} // namespace

const Feature allianceRaids = [](Game& game) {
    game.answers.On(MSG_ALLIANCE_RAIDS_BRIEF_RSP, &AllianceCampaignMgr::HandleBrief);
    game.answers.On(MSG_ALLIANCE_RAIDS_CHAPTER_DETAIL_RSP, &AllianceCampaignMgr::HandleDetail);
    game.answers.On(MSG_ALLIANCE_RAIDS_CHAPTER_RESET_RSP, &AllianceCampaignMgr::HandleReset);
    game.answers.On(MSG_ALLIANCE_RAIDS_LOOT_REQUEST_RSP, &AllianceCampaignMgr::HandleQueue);
    OnChatCommand().Add(&HearOfRaids);
    game.notices.Add("RaidLoot", [] {
        const AllianceCampaignMgr& raids = AllianceCampaignMgr::Instance();
        return raids.Boss() && raids.GetLootRequest() == 0;
    });
    game.starts.Add("AllianceCampaignMgr", &AllianceCampaignMgr::Init);
    game.screens
        .Add<GameScreenCombatSetupBase>("AllianceRaidSetup",
                                        {.prefab = "Game/screen_combatsetup", .indoors = true, .place = "field"})
        .sample = [] { Sample([] { AllianceCampaignMgr::Instance().Attack(); }); };
    game.screens
        .Add<GameScreenBasicEditTeam>("AllianceRaidEditTeam",
                                      {.prefab = "Game/screen_editteam", .indoors = true, .place = "field"})
        .sample = [] { Sample([] { AllianceCampaignMgr::Instance().EnterEdit(); }); };
    game.nodes.Add(ContextNodeType::AllianceRaidSetup, {.passby = &AllianceCampaignMgr::Instance});
    game.nodes.Add(ContextNodeType::AllianceRaidEditTeam, {.passby = &AllianceCampaignMgr::Team});
    game.dialogs
        .Add<UIAllianceRaidRequestLootPopPanel>(
            "AllianceRaidsRequestLoot",
            {.prefab = "Game/dialog_raidloot", .ofScreen = true, .indoors = true, .place = "alliance"})
        .sample = [] {
        UIAllianceRaidView::Loot();
        Sample([] {});
    };
    game.dialogs
        .Add<DialogAllianceRaidDamageDetail>(
            "AllianceRaidsDamageDealt",
            {.prefab = "Game/dialog_raiddamage", .ofScreen = true, .indoors = true, .place = "alliance"})
        .sample = [] { ShowDialog("AllianceRaidsDamageDealt", SampleDamage()); };
    // Opens in front of the list of loot.
    game.dialogs
        .Add<UIAllianceRaidRequestQueuePopPanel>(
            "AllianceRaidsLootRequestDetail",
            {.priority = 80, .prefab = "Game/dialog_raidqueue", .ofScreen = true, .indoors = true, .place = "alliance"})
        .sample = [] {
        UIRaidDamageDetailInfo info = SampleDamage();
        info.inStock = info.priority = 2;
        ShowDialog("AllianceRaidsLootRequestDetail", std::move(info));
    };
};

} // namespace kelmor
