#include "modes/campaign/RandomChallenge.h"

#include "battle/team/EditTeam.h"
#include "collection/items/LootMgr.h"
#include "config/Configurations.h"
#include "config/ServerTime.h"
#include "config/Session.h"
#include "core/LevelMgr.h"
#include "core/Nodes.h"
#include "modes/campaign/CampaignMgr.h"
#include "net/CombatMessage.h"
#include "player/PlayerMgr.h"
#include "ui/GameUI.h"
#include "ui/Prompts.h"

namespace kelmor
{
using namespace proto;

namespace
{
Session<std::optional<RandomChallengeInfo>> s_challenge;
const Setting<bool> kPrompts{"EnableRandomChallengePrompt", true};

// One notice after the other, and whoever taps it may go there.
struct Announcer : Singleton<Announcer>
{
    PLAIN_COMPONENT(Announcer)
    Process Announce(std::string icon, int chapter)
    {
        co_await Until([] { // the battle's report comes first
            return GameModes::Current() != GAMEMODE_BATTLE && GameUI::IsIdle() && LevelMgr::Instance().IsFinished();
        });
        const bool isTapped =
            co_await CenterMessage({.title = "RANDOMCHALLENGE/RANDOMCHALLENGE_MSG_TITLE",
                                    .content = Text("RANDOMCHALLENGE/RANDOMCHALLENGE_MSG_CONTENT", {std::to_string(chapter)}),
                                    .icon = icon});
        const CampaignMgr& campaign = CampaignMgr::Instance();
        const bool isThere = GameModes::Current() == GAMEMODE_CAMPAIGN && campaign.RegionNo() == chapter;
        if (!isTapped || !kPrompts || isThere) co_return;
        const CallbackDetail answer =
            co_await Prompt({.title = "RANDOMCHALLENGE/RANDOM_CHALLENGE_TRIGGER_TITLE",
                             .content = "RANDOMCHALLENGE/RANDOMCHALLENGE_TRIGGER_IN_CAMPAIGN_CONTENT"});
        co_await Until([] { return GameUI::IsIdle(); }); // nobody leaves while the question fades
        if (answer != CallbackDetail::Yes || !SwitchTo(ContextNodeType::Campaign, {key::IgnoreOnce = true})) co_return;
        SwitchIn(ContextNodeType::CampaignRegion,
                 {key::EnterRegion = chapter, key::Instant = false, key::OverrideLoader = true, key::IgnoreIdle = true});
    }
};
} // namespace

kelmor::Event<>& RandomChallengeMgr::onRandomChallengeUpdate()
{
    static kelmor::Event<> event;
    return event;
}

const RandomChallengeInfo* RandomChallengeMgr::ChallengeInfo() { return *s_challenge ? &**s_challenge : nullptr; }

void RandomChallengeMgr::Initialize(const MsgRandomChallengeRsp& news)
{
    if (news.info.Has()) *s_challenge = *news.info;
    if (news.sendMessage && news.info.Has() && !std::string_view(news.info->challengeId).empty() &&
        news.info->remainingTime > 0)
        Announcer::Instance().Announce(news.info->icon, news.info->chapter);
    onRandomChallengeUpdate()();
}

float RandomChallengeMgr::remainingTime()
{
    const RandomChallengeInfo* info = ChallengeInfo();
    return info ? static_cast<float>(info->endTime / 1000.0 - KUtility::NowSecond()) : 0;
}

bool RandomChallengeMgr::IsTriggered(int chapter)
{
    return remainingTime() > 0 && ChallengeInfo()->chapter.Has() && ChallengeInfo()->chapter == chapter;
}

void RandomChallengeMgr::OpenMiniBossSetup() { SwitchIn(ContextNodeType::RandomChallengeSetup); }

std::shared_ptr<BattleRandomChallengeInfoProvider> RandomChallengeMgr::Setup()
{
    return ChallengeInfo() ? std::make_shared<BattleRandomChallengeInfoProvider>(*ChallengeInfo()) : nullptr;
}

std::optional<UIBattlePveHeroInfo> RandomChallengeMgr::GetRandomChallengeUIInfo(bool)
{
    if (!ChallengeInfo()) return std::nullopt;
    for (UIBattlePveHeroInfo& hero : BattleRandomChallengeInfoProvider(*ChallengeInfo()).GetArmyHeros())
        if (hero.isBoss) return std::move(hero);
    return std::nullopt;
}

std::shared_ptr<BattleEditTeamBasicSnapshot> RandomChallengeMgr::Team()
{
    const RandomChallengeInfo* info = ChallengeInfo();
    if (!info || !PlayerMgr::GetLocalPlayer()) return nullptr;
    return BattleEditTeamBasicSnapshot::Make({.mode = BATTLE_MODE_RANDOM_CHALLENGE,
                                              .team = BattleTeam_RandomChallenge,
                                              .ifEmpty = "ERROR/CAMPAIGN_NO_COMMANDER",
                                              .send = [id = std::string(info->challengeId)](std::string_view commander) {
                                                  CombatMessage::SendRandomChallengeInitReq(id, commander);
                                              }});
}

// ---- what waits there

std::vector<UIBattlePveHeroInfo> BattleRandomChallengeInfoProvider::GetArmyHeros() const
{
    return ArmyOf("RandomChallenge_" + std::string(m_challengeInfo.challengeId), m_challengeInfo.heroes);
}

std::optional<UICampaignBaseInfo> BattleRandomChallengeInfoProvider::GetCampaignInfo() const
{
    const std::string text = "RANDOMCHALLENGE/" + ToUpper(std::string(m_challengeInfo.challengeId));
    UICampaignBaseInfo info{.campaignName = text + "_NAME",
                            .campaignDescription = text + "_DESCRIPTION",
                            .foodCost = m_challengeInfo.foodCost,
                            .enemiesPower = m_challengeInfo.power,
                            .armyHeros = GetArmyHeros()};
    for (const std::string& table : {std::string(m_challengeInfo.normalLoot), std::string(m_challengeInfo.loot)})
        std::ranges::move(LootMgr::GetCombatRewardsFromLoots(table, true), std::back_inserter(info.loots));
    if (m_challengeInfo.goldReward > 0) info.loots.push_back(ThingOf(GameGoldCurrency, m_challengeInfo.goldReward));
    return info;
}

bool BattleRandomChallengeInfoProvider::Back()
{
    SwitchOut(ContextNodeType::None);
    return true;
}

bool BattleRandomChallengeInfoProvider::EnterEdit()
{
    const Player* player = PlayerMgr::GetLocalPlayer();
    if (!player) return false;
    if (player->GetResource(ResFoodCurrency) < m_challengeInfo.foodCost) {
        ResourceRecharge({.desc = Text("RECHANGE_DESC", {Text("GAMETHING/FOOD").Shown()}), .thing = GameFoodCurrency});
        return false;
    }
    return SwitchIn(ContextNodeType::RandomChallengeEditTeam, {key::BI = "screen_battle_random_challenge_setup"});
}

} // namespace kelmor
