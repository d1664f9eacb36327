#include "modes/campaign/RandomChallenge.h"

#include "battle/Battle.h"
#include "battle/Modes.h"
#include "battle/team/EditTeam.h"
#include "collection/items/LootMgr.h"
#include "config/Configurations.h"
#include "config/ServerTime.h"
#include "config/Session.h"
#include "core/Nodes.h"
#include "engine/Localisation.h"
#include "modes/campaign/CampaignMgr.h"
#include "modes/campaign/MapNews.h"
#include "net/CombatMessage.h"
#include "player/PlayerMgr.h"
#include "ui/Entrances.h"

namespace kelmor
{
using namespace proto;

namespace
{
Deadline UntilOf(const RandomChallengeInfo& info) { return info.endTime > 0 ? Deadline::At(info.endTime / 1000) : Deadline(); }

Session<std::optional<RandomChallengeInfo>> s_challenge;
const Setting<bool> kPrompts{"EnableRandomChallengePrompt", true};

std::string TextOf(std::string_view challenge) { return "RANDOMCHALLENGE/" + ToUpper(std::string(challenge)); }
std::string TitleOf(const Battle& battle)
{
    const std::string* name = Localisation::Find(TextOf(battle.campaign) + "_NAME");
    return name ? *name : std::string();
}
const BattleModeFeature s_battles{BATTLE_MODE_RANDOM_CHALLENGE, {.title = &TitleOf}};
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
        TellFromTheRoad(
            {.title = "RANDOMCHALLENGE/RANDOMCHALLENGE_MSG_TITLE",
             .content = Text("RANDOMCHALLENGE/RANDOMCHALLENGE_MSG_CONTENT", {NumberOf(news.info->chapter)}),
             .icon = news.info->icon,
             .isCurrent = [end = news.info->endTime.Get()] { return Chapter() > 0 && ChallengeInfo()->endTime == end; }},
            news.info->chapter,
            kPrompts ? UIPromptInfo{.title = "RANDOMCHALLENGE/RANDOM_CHALLENGE_TRIGGER_TITLE",
                                    .content = "RANDOMCHALLENGE/RANDOMCHALLENGE_TRIGGER_IN_CAMPAIGN_CONTENT"}
                     : UIPromptInfo());
    onRandomChallengeUpdate()();
}

float RandomChallengeMgr::remainingTime()
{
    const RandomChallengeInfo* info = ChallengeInfo();
    return info ? static_cast<float>(info->endTime / 1000.0 - KUtility::NowSecond()) : 0;
}

int RandomChallengeMgr::Chapter() { return remainingTime() > 0 ? ChallengeInfo()->chapter.Get() : 0; }

std::optional<EntranceFigure> RandomChallengeMgr::Figure(bool)
{
    static const Setting<float> kScale{"RandomChallengeScaleParam", 1.5f};
    const auto boss = GetRandomChallengeUIInfo();
    return boss ? std::optional(EntranceFigure{.name = boss->name, .scale = kScale}) : std::nullopt;
}

void RandomChallengeMgr::OpenMiniBossSetup(const std::string&) { SwitchIn(ContextNodeType::RandomChallengeSetup); }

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
    if (!info) return nullptr;
    return BattleEditTeamBasicSnapshot::Make(
        {.mode = BATTLE_MODE_RANDOM_CHALLENGE,
         .team = BattleTeam_RandomChallenge,
         .ifEmpty = "ERROR/CAMPAIGN_NO_COMMANDER",
         .back = "screen_randomchallenge_edit_team_btn_back",
         .cost = [food = info->foodCost.Get()] { return Price{GameFoodCurrency, food}; },
         .until = UntilOf(*info),
         .send = [id = std::string(info->challengeId)](
                     std::string_view commander) { CombatMessage::SendRandomChallengeInitReq(id, commander); }});
}

// ---- what waits there

std::vector<UIBattlePveHeroInfo> BattleRandomChallengeInfoProvider::GetArmyHeros() const
{
    return ArmyOf("RandomChallenge_" + std::string(m_challengeInfo.challengeId), m_challengeInfo.heroes);
}

std::optional<UICampaignBaseInfo> BattleRandomChallengeInfoProvider::GetCampaignInfo() const
{
    const std::string text = TextOf(m_challengeInfo.challengeId);
    UICampaignBaseInfo info{.campaignName = text + "_NAME",
                            .campaignDescription = text + "_DESCRIPTION",
                            .cost = {GameFoodCurrency, m_challengeInfo.foodCost},
                            .enemiesPower = m_challengeInfo.power,
                            .armyHeros = GetArmyHeros(),
                            .until = UntilOf(m_challengeInfo)};
    if (info.enemiesPower < 1) info.enemiesPower = ArmyPower(info.armyHeros);
    for (const std::string& table : {std::string(m_challengeInfo.normalLoot), std::string(m_challengeInfo.loot)})
        LootMgr::AddPossible(info.loots, table);
    if (m_challengeInfo.goldReward > 0) {
        std::erase_if(info.loots, [](const Thing& thing) { return thing.thing == GameGoldCurrency; }); // it is sure
        info.rewards.push_back(ThingOf(GameGoldCurrency, m_challengeInfo.goldReward));
    }
    return info;
}

bool BattleRandomChallengeInfoProvider::EnterEdit()
{
    const auto team = RandomChallengeMgr::Team();
    return Afford({GameFoodCurrency, m_challengeInfo.foodCost}) && team &&
           SwitchIn(ContextNodeType::RandomChallengeEditTeam,
                    {key::Snapshot = Passby(team), key::BI = "screen_battle_random_challenge_setup"});
}

} // namespace kelmor
