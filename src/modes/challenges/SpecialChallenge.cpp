#include "modes/challenges/SpecialChallenge.h"

#include "battle/Battle.h"
#include "battle/Modes.h"
#include "battle/team/EditTeam.h"
#include "collection/items/ItemDef.h"
#include "collection/items/LootMgr.h"
#include "config/Configurations.h"
#include "config/Session.h"
#include "config/SheetTable.h"
#include "core/ChatLinks.h"
#include "core/Nodes.h"
#include "core/Refuse.h"
#include "core/WorldNotice.h"
#include "modes/challenges/DailyChallenge.h"
#include "modes/events/PromoCodeMgr.h"
#include "net/CombatMessage.h"
#include "net/Pending.h"
#include "player/Player.h"
#include "social/Rankings.h"
#include "social/chat/ChatReplays.h"
#include "social/chat/ChatSetting.h"
#include "ui/Entrances.h"
#include "ui/GameUI.h"
#include "ui/Prompts.h"
#include "ui/RewardTiers.h"
#include "ui/UIUtility.h"
#include "ui/Waiting.h"

namespace kelmor
{
using namespace proto;

namespace
{
SheetTable<ResSpecialChallengeTier> s_tiers{"SpecialChallengeTier", &DescribeSpecialTier, {.repeated = Repeated::First}};
SheetTable<ResSpecialChallenge> s_challenges{"SpecialChallenge", &DescribeSpecialChallenge, {.repeated = Repeated::First}};
SheetTable<ResSpecialChallengeRankReward> s_rankRewards{
    "SpecialChallengeRankReward", &DescribeSpecialRankReward, {.repeated = Repeated::Collect}};
const Setting<int> kScaleEnds{"DailyChallengeAbilityScaleLevelParam", 0},
    kUnbelievable{"SpecialChallengeUnbelievebleVictoryNormalTier", 7};
const Setting<bool> kInTopLeft{"SpecialChallengeShowInLeftTop", true};
const Setting<bool> kRefresh{"EnableSpecialChallengeRefresh", false}, kRank{"EnableSCRank", true},
    kRankReward{"EnableSpecialChallengeRankReward", false}, kShare{"EnableSpecialChallengeAutoShare", true};

struct State
{
    std::optional<SpecialChallengeNetwork> challenge;
    Deadline ends;
    Pending sweeping;
};
Session<State> s;

// A sweep doesn't tell the time left anew.
void Take(const SpecialChallengeNetwork& challenge, bool isSweep = false)
{
    s->challenge = challenge;
    if (!isSweep || !s->ends) s->ends = Deadline::After(challenge.leftTime);
    SpecialChallengeMgr::OnUpdate()();
    Player::OnPlayerDataChanged(Me()); // an open set-up shows the next tier
}

void ShowRankRewards()
{
    RewardTiers rewards{.title = "SPECIALCHALLENGE/RANK_REWARDS", .until = SpecialChallengeMgr::Until()};
    const SpecialChallengeNetwork* now = SpecialChallengeMgr::Challenge();
    std::string prize; // the first item that is a first reward
    int first = 1;     // of the places that a row is for
    for (const ResSpecialChallengeRankReward* row :
         MgrResSpecialChallengeRankReward::Of(now ? std::string_view(now->id) : "")) {
        const std::string last = std::to_string(row->rank);
        rewards.tiers.push_back(
            {first < row->rank ? Text("SPECIALCHALLENGE/PLACES", {std::to_string(first), last}) : Text::Plain(last),
             ThingsOf(InfosOf(row->rewards))});
        first = row->rank + 1;
        const ItemDef* item = prize.empty() && !row->rewards.empty() ? ItemMgr::GetInfo(row->rewards.front().id) : nullptr;
        if (item) prize = Text(item->name).Shown();
    }
    if (!prize.empty()) rewards.text = Text("SPECIAL_CHALLENGE_RANK_REWARD_DESC", {prize});
    Show(std::move(rewards));
}
} // namespace

const ResSpecialChallengeTier* MgrResSpecialChallenge::GetChallengeTier(std::string_view tier)
{
    return tier.empty() ? nullptr : s_tiers.Find(std::string(tier));
}
const ResSpecialChallenge* MgrResSpecialChallenge::GetChallenge(std::string_view id)
{
    return s_challenges.Find(std::string(id));
}
const ResSpecialChallengeTier* MgrResSpecialChallenge::GetChallengeTier(std::string_view challenge, int fights)
{
    const ResSpecialChallenge* row = GetChallenge(challenge);
    const auto isKnown = [](const std::string& tier) { return GetChallengeTier(tier) != nullptr; };
    return row ? GetChallengeTier(row->TierAfter(fights, isKnown)) : nullptr;
}
void MgrResSpecialChallengeRankReward::Init() { s_rankRewards.Load(); }
std::vector<const ResSpecialChallengeRankReward*> MgrResSpecialChallengeRankReward::Of(std::string_view challenge)
{
    return s_rankRewards.FindAll(std::string(challenge));
}

// ---- which one runs

const SpecialChallengeNetwork* SpecialChallengeMgr::Challenge() { return IsEnd() ? nullptr : &*s->challenge; }
bool SpecialChallengeMgr::IsEnd() { return !s->challenge || s->ends.Remaining() <= 0; }
bool SpecialChallengeMgr::IsRefreshed() { return kRefresh && Challenge() && !Challenge()->refreshLeftTime.Has(); }
bool SpecialChallengeMgr::ShowInTopLeft() { return kInTopLeft; }
Deadline SpecialChallengeMgr::Until() { return IsEnd() ? Deadline() : s->ends; }
kelmor::Event<>& SpecialChallengeMgr::OnUpdate()
{
    static kelmor::Event<> event;
    return event;
}
const ResSpecialChallengeTier* SpecialChallengeMgr::GetMySpecialChallengeTier()
{
    const SpecialChallengeNetwork* now = Challenge();
    return now ? MgrResSpecialChallenge::GetChallengeTier(std::string_view(now->id), now->normalFightCount) : nullptr;
}
bool SpecialChallengeMgr::CanRaid()
{
    const SpecialChallengeNetwork* now = Challenge();
    return now && now->canRaidTier != 0 && now->normalFightCount < now->canRaidTier && now->curRaidTier < now->canRaidTier;
}
int SpecialChallengeMgr::FoodCost()
{
    const SpecialChallengeNetwork* now = Challenge();
    return !now ? 0 : CanRaid() ? now->raidFoodCost.Get() : now->foodCostNormal.Get();
}
int SpecialChallengeMgr::GetCurrentTier()
{
    return s->challenge && s->challenge->normalVictoryCount.Has() ? s->challenge->normalVictoryCount + 1 : 0;
}
bool SpecialChallengeMgr::IsUnbelievebleVictory() { return s->challenge && GetCurrentTier() >= kUnbelievable; }

void SpecialChallengeMgr::OpenSpecialChallenge()
{
    const SpecialChallengeNetwork* now = Challenge();
    if (!now || GameUI::CurrentScreen() != "Manor") return LogWarning("The special challenge is entered from the city");
    if (!now->refreshLeftTime.Has() || !kRefresh) {
        SwitchIn(ContextNodeType::SpecialChallengeSetup, {key::BI = std::string("daily_challenge_help")});
        return;
    }
    const auto info = SpecialChallengeProvider().GetCampaignInfo();
    const auto boss = info ? FigureOf(info->armyHeros) : std::nullopt;
    Show(UISpecialChallengeRefresh{.model = boss ? boss->model : std::string()});
}

void SpecialChallengeMgr::OnSpecialChallengeRsp(const MsgSpecialChallengeRsp* answer)
{
    if (answer) return Take(*answer->challenge);
    s->challenge.reset();
    OnUpdate()();
}
void SpecialChallengeMgr::OnSpecialRefreshRsp(const MsgSpecialChallengeRsp& answer)
{
    Take(*answer.challenge);
    if (answer.challenge->refreshLeftTime.Has() || !GameUI::IsDialogOpened("SpecialChallengeRefresh")) return;
    GameUI::CloseDialog("SpecialChallengeRefresh");
    SwitchIn(ContextNodeType::SpecialChallengeSetup, {key::IgnoreIdle = true, key::BI = std::string("daily_challenge_help")});
}
void SpecialChallengeMgr::HandleSpecialChallengeRaidRsp(const MsgSpecialChallengeRaidRsp& answer)
{
    if (!answer.challenge.Has()) return;
    Take(*answer.challenge, true);
    PromoCodeMgr::GenerateFor(answer.challenge->raidRewards);
    ShowGains({.things = ThingsOf(answer.challenge->raidRewards), // equal ones are one line
               .title = "SPECIALCHALLENGE/RAID_REWARD_TITLE",
               .desc = "SPECIALCHALLENGE/RAID_REWARD_CONTENT"});
}

// ---- what waits there

namespace
{
// After a victory the report leads to the next tier, and from there back to the same team.
struct SpecialChallengeEditTeam : BattleEditTeamBasicSnapshot
{
    explicit SpecialChallengeEditTeam(BattlePlan plan)
        : BattleEditTeamBasicSnapshot(std::move(plan), LastTeam(BattleTeam_SpecialChallenge))
    {
        SpecialChallengeMgr::OnUpdate().Add(*this, &SpecialChallengeEditTeam::ShowTier);
    }
    void ShowTier()
    {
        if (const auto info = SpecialChallengeProvider().GetCampaignInfo()) enemiesPower = info->enemiesPower;
    }
};
} // namespace

SpecialChallengeProvider::SpecialChallengeProvider() { Make(); }

void SpecialChallengeProvider::Make()
{
    m_info.reset();
    const SpecialChallengeNetwork* now = SpecialChallengeMgr::Challenge();
    const ResSpecialChallengeTier* tier = SpecialChallengeMgr::GetMySpecialChallengeTier();
    if (!now || !tier) return;
    m_fights = now->normalFightCount;
    const ChallengePlace place =
        SplitDailyChallengeCampaignId(now->encounterIdNormal.Has() ? std::string(now->encounterIdNormal) : tier->campaignId);
    UICampaignBaseInfo info{
        .campaignName = tier->nameKey,
        .campaignDescription = Text(tier->descKey),
        .armyHeros =
            ArmyOf(place.encounter, now->heros, place.difficulty,
                   {.bossScale = tier->abilityLevelScale, .scaleEnds = kScaleEnds, .levelFactor = tier->abilityLevelAdjust}),
        .loots = LootMgr::GetCombatRewardsFromLoots(tier->lootTable, true),
        .rewards = ThingsOf(now->normalReward),
        .rule = {.title = "SPECIAL_CHALLENGE_INFO_TITLE", .content = "SPECIAL_CHALLENGE_INFO_CONTENT"}};
    info.enemiesPower = ArmyPower(info.armyHeros);
    if (ClientContext::CanEnter(ContextNodeType::Store))
        info.ways.push_back({"SPECIALCHALLENGE/STORE", [] {
                                 SwitchIn(ContextNodeType::Store, {key::Store = std::string("SpecialChallengeStore"),
                                                                   key::BI = std::string("screen_special_challenge_setup")});
                             }});
    if (kRank) info.ways.push_back({"PVP/RANKING", [] { ShowRanking("RankingSc"); }});
    if (kRankReward) info.ways.push_back({"SPECIALCHALLENGE/RANK_REWARDS", &ShowRankRewards});
    m_info = std::move(info);
}

std::optional<UICampaignBaseInfo> SpecialChallengeProvider::GetCampaignInfo() const
{
    const SpecialChallengeNetwork* now = SpecialChallengeMgr::Challenge();
    if (now && now->normalFightCount != m_fights) const_cast<SpecialChallengeProvider*>(this)->Make();
    if (!m_info || !now) return {};
    UICampaignBaseInfo info = *m_info;
    info.cost = {GameFoodCurrency, SpecialChallengeMgr::FoodCost()};
    info.until = SpecialChallengeMgr::Until();
    const std::string tier = std::to_string(now->normalFightCount + 1);
    if (SpecialChallengeMgr::CanRaid()) {
        info.enter = "SPECIALCHALLENGE/SWEEP";
        info.campaignDescription = Text("SPECIALCHALLENGE/RAID_TIER_DESCRIPTION", {tier, std::to_string(now->canRaidTier)});
    } else {
        info.campaignDescription = Text("SPECIALCHALLENGE/TIER_DESCRIPTION", {tier, info.campaignDescription.Shown()});
    }
    const ResSpecialChallengeTier* row = SpecialChallengeMgr::GetMySpecialChallengeTier();
    if (row && !row->hintKey.empty()) {
        const std::string& end = MgrResSpecialChallenge::GetChallenge(now->id)->endTime; // date and time
        const Text hint(row->hintKey, {end.substr(0, end.find(' '))});
        info.campaignDescription = Text::Ready(info.campaignDescription.Shown() + " " + hint.Shown());
    }
    return info;
}

bool SpecialChallengeProvider::EnterEdit()
{
    if (s->sweeping.IsBusy() || !Afford({GameFoodCurrency, SpecialChallengeMgr::FoodCost()})) return false;
    if (SpecialChallengeMgr::CanRaid()) {
        s->sweeping.Call<MSG_SPECIAL_CHALLENGE_RAID_REQ>();
        return true;
    }
    const SpecialChallengeNetwork* now = SpecialChallengeMgr::Challenge();
    if (!now) return false;
    const auto team = std::make_shared<SpecialChallengeEditTeam>(BattlePlan{
        .mode = BATTLE_MODE_SPECIAL_CHALLENGE,
        .team = BattleTeam_SpecialChallenge,
        .ifEmpty = "ERROR/CAMPAIGN_NO_COMMANDER",
        .back = "screen_specialchallenge_edit_team_btn_back",
        .cost = [] { return Price{GameFoodCurrency, SpecialChallengeMgr::FoodCost()}; },
        .until = SpecialChallengeMgr::Until(),
        .closed = ErrorText(DAILY_CHALLENGE_OUT_OF_TIME),
        .gone =
            [id = std::string(now->id)] {
                const SpecialChallengeNetwork* present = SpecialChallengeMgr::Challenge();
                return present && present->id == id ? Text() : ErrorText(DAILY_CHALLENGE_OUT_OF_TIME);
            },
        .mayRepeat = [] { return !SpecialChallengeMgr::IsEnd(); },
        .send = [id = std::string(now->id)](
                    std::string_view commander) { CombatMessage::SendSpecialChallengeInitReq(id, false, commander); }});
    return SwitchIn(ContextNodeType::SpecialChallengeEditTeam,
                    {key::Snapshot = Passby(team), key::BI = std::string("screen_battle_special_challenge_setup")});
}

// ---- it waits to be renewed

void GameDialogSpecialChallengeRefresh::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::content, &Self::previewTexture, &Self::labelPrice>();
    type.Text<&Self::labelTitle>("SPECIALCHALLENGE_REFRESH_TITLE");
    type.Text<&Self::content>("SPECIALCHALLENGE_REFRESH_CONTENT");
    type.Button<&Self::btnAgain>(&Self::Again);
    type.Text<&Self::btnAgain>("SPECIALCHALLENGE/AGAIN");
    type.Button<&Self::btnClose>(&Self::Leave);
    type.On(OnTapOutside_, &Self::Leave);
}

void GameDialogSpecialChallengeRefresh::Fill(const UISpecialChallengeRefresh& info)
{
    const Price price{GameGemCurrency, info.gems};
    labelPrice->Show(price);
    btnAgain->SetClickable(price.IsHeld());
    if (!info.model.empty()) previewTexture->Show({.name = info.model});
}

Process GameDialogSpecialChallengeRefresh::Again()
{
    const Price price{GameGemCurrency, Info().gems};
    if (co_await AskToPay(price, "SPECIALCHALLENGE_REFRESH_TITLE", "SPECIALCHALLENGE_REFRESH_CONTENT"))
        Covered(Send<MSG_SPECIAL_CHALLENGE_REFRESH_REQ>());
}

// ---- in the chat, and in the fight

namespace
{
const Setting<int> kNewsStays{"SpecialChallengeReplayDisappearTime", 60};
const Setting<float> kNewsFades{"DailyChallengeCompleteDisappearAnimTime", 1};

// Values: battle, mode, player's name and level, number of the tier, power of the enemies, difficulty, tier.
Text NewsWords(const ChatLine& line)
{
    const auto* tier = line.values.size() > 7 ? MgrResSpecialChallenge::GetChallengeTier(line.values[7]) : nullptr;
    return Text("SPECIALCHALLENGE/SHARE_CONTENT",
                {Text("DAILYCHALLENGE/SHARE_CONTEXT_PREFEX_1").Shown(), line.values[2], line.values[3], line.values[4],
                 Text(tier ? tier->nameKey : "EVENT/SC_NAME").Shown(), UIUtility::StatsFormat(line.Number(5))});
}
const ChatLink news{"special_challenge",
                    {.least = 5,
                     .words = &NewsWords,
                     .tapped = [](const ChatLine& line) { WatchFromChat(line.values[0]); },
                     .stays = [](const ChatLine&) { return *kNewsStays; },
                     .fades = [] { return *kNewsFades; },
                     .isHidden = [](const ChatLine&) { return !ChatSetting::IsVictoryMessageEnabled(); },
                     .isNotice = true}};
const BattleModeFeature fights{
    BATTLE_MODE_SPECIAL_CHALLENGE,
    {.title =
         [](const Battle& battle) {
             const ResSpecialChallengeTier* tier = MgrResSpecialChallenge::GetChallengeTier(battle.challenge);
             return tier ? Text(tier->nameKey).Shown() : std::string();
         },
     .enemyId =
         [](const Battle&) {
             const SpecialChallengeNetwork* now = SpecialChallengeMgr::Challenge();
             return now ? std::string(now->id) : std::string();
         },
     .begin =
         [](Battle& battle) {
             const ResSpecialChallengeTier* tier = MgrResSpecialChallenge::GetChallengeTier(battle.challenge);
             if (!tier) tier = SpecialChallengeMgr::GetMySpecialChallengeTier(); // the server may leave it out
             if (tier) battle.enemyCooldown = static_cast<float>(tier->abilityCD);
         },
     .apply =
         [](const Battle& battle, const MsgCombatEndRsp& end) {
             const bool isHard = end.difficulty.Has() && end.difficulty == CHALLENGE_NORMAL; // the only one that is shared
             if (end.result != CombatResult_Victory || !isHard || !kShare || !SpecialChallengeMgr::IsUnbelievebleVictory())
                 return;
             const auto info = SpecialChallengeProvider().GetCampaignInfo();
             SendWorldNotify("special_challenge",
                             {std::to_string(battle.id), std::to_string(BATTLE_MODE_SPECIAL_CHALLENGE), Me().Name(),
                              std::to_string(Me().Level()), std::to_string(SpecialChallengeMgr::GetCurrentTier()),
                              std::to_string(info ? info->enemiesPower / 1000 * 1000 : 0), std::to_string(CHALLENGE_NORMAL),
                              std::string(end.challengeId)});
         }}};
} // namespace

} // namespace kelmor
