#include "battle/team/GameScreenEditTeam.h"
#include "collection/items/Sources.h"
#include "config/ServerTime.h"
#include "core/Game.h"
#include "core/NodeTable.h"
#include "core/Nodes.h"
#include "core/Starts.h"
#include "modes/campaign/DialogRaidCampain.h"
#include "modes/campaign/GameScreenBattlePveSetup.h"
#include "modes/campaign/GameScreenCampaign.h"
#include "modes/campaign/MapFeatures.h"
#include "modes/campaign/RandomChallenge.h"
#include "net/Answers.h"
#include "ui/Entrances.h"
#include "ui/Notices.h"

namespace kelmor
{

// Whether the chest of the road can be emptied in one of these chapters.
static bool HasChest(int first, int last)
{
    for (int chapter = first; MapFeatures::s_idle && chapter <= last; ++chapter)
        if (MapFeatures::s_idle->HasIdleInfo(chapter)) return true;
    return false;
}

const Feature campaign = [](Game& game) {
    game.screens.Add<GameScreenCampaign>(
        "Campaign", {.prefab = "Game/screen_campaign", .chatPos = ChatPosition::Bottom, .seeThrough = true});
    game.screens.Add<GameScreenBattlePveSetup>("BattlePveSetup",
                                               {.prefab = "Game/screen_battlesetup", .indoors = true, .place = "field"});
    game.screens.Add<GameScreenBasicEditTeam>("BattlePveEditTeam",
                                              {.prefab = "Game/screen_editteam", .indoors = true, .place = "field"});
    game.dialogs.Add<DialogRaidCampain>("RaidCampaign", {.priority = 90, .prefab = "Game/dialog_raidcampaign"}).sample = [] {
        UICampaignInfo info;
        info.campaignName = "CAMPAIGN/C1_E4_NAME";
        info.link = "C1_E4_Normal";
        ShowDialog("RaidCampaign", info);
    };
    game.screens
        .Add<GameScreenCombatSetupBase>("RandomChallengeSetup",
                                        {.prefab = "Game/screen_combatsetup", .indoors = true, .place = "field"})
        .sample = [] {
        GameUI::SwitchWhenIdle("RandomChallengeSetup",
                               std::make_shared<BattleRandomChallengeInfoProvider>(
                                   proto::RandomChallengeInfo{.challengeId = "Poachers",
                                                              .loot = "Stones_C2",
                                                              .foodCost = 6,
                                                              .power = 2100,
                                                              .endTime = (KUtility::NowSecond() + 5000) * 1000LL,
                                                              .goldReward = 600}));
    };
    game.screens.Add<GameScreenBasicEditTeam>("RandomChallengeEditTeam",
                                              {.prefab = "Game/screen_editteam", .indoors = true, .place = "field"});
    game.nodes.Add(ContextNodeType::RandomChallengeSetup, {.passby = &RandomChallengeMgr::Setup});
    game.nodes.Add(ContextNodeType::RandomChallengeEditTeam, {.passby = &RandomChallengeMgr::Team});
    game.answers.On(proto::MSG_RANDOM_CHALLENGE_RSP, &RandomChallengeMgr::Initialize);
    Entrances::Of("RandomChallenge") = {.until = [] { return Deadline::After(RandomChallengeMgr::remainingTime()); },
                                        .open = &RandomChallengeMgr::OpenMiniBossSetup,
                                        .onUpdate = &RandomChallengeMgr::onRandomChallengeUpdate,
                                        .chapter = &RandomChallengeMgr::Chapter,
                                        .figure = &RandomChallengeMgr::Figure};
    game.sources.Add({.places = &CampaignMgr::PlacesOf, .go = &CampaignMgr::GoTo, .raid = &CampaignMgr::OpenRaid});
    game.notices.Add("EarlierChapter", [] { return HasChest(1, CampaignMgr::Instance().RegionNo() - 1); });
    game.notices.Add("LaterChapter", [] {
        const CampaignMgr& campaign = CampaignMgr::Instance();
        return HasChest(campaign.RegionNo() + 1, campaign.ChapterFlag());
    });
    game.starts.Add("CampaignMgr", &CampaignMgr::Init);
    game.nodes.AddMode(proto::GAMEMODE_CAMPAIGN, &CampaignMgr::Instance);
    for (const ContextNodeType place :
         {ContextNodeType::Campaign, ContextNodeType::CampaignRegion, ContextNodeType::CampaignNode})
        game.nodes.Add(place, {.passby = &CampaignMgr::Instance});
    game.nodes.Add(ContextNodeType::CampaignEditTeam, {.passby = [] { return CampaignMgr::Instance().TeamForSelected(); }});
};

} // namespace kelmor
