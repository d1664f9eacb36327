#include "collection/heroes/HeroMgr.h"
#include "collection/units/Ordered.h"
#include "engine/Find.h"
#include "player/PlayerMgr.h"
#include "social/quests/QuestMgr.h"
#include "ui/InformationDialogs.h"
#include "ui/Notices.h"
#include "ui/UIUtility.h"
#include "ui/Waiting.h"

// Missions for heroes that aren't needed elsewhere.
namespace kelmor
{
using namespace proto;

namespace
{
constexpr const char* kSpecial = "From_Mission_Special"; // shown as a chest

const HeroMgr& Heroes() { return Me().Get<HeroMgr>(); }

Text TagText(MissionHeroTagType tag) { return "QUEST/MISSION_TAG_" + EnumName(tag); }

bool Bears(const HeroDef& hero, MissionHeroTagType tag) { return Contains(hero.TagTypeList, tag); }

// The context "mission" hides the amounts, because the server only draws them when the mission is claimed.
std::vector<Thing> PromisesOf(const ResMissionInfo& info)
{
    std::vector<Thing> things;
    for (const MissionReward& reward : info.rewards) things.push_back(ThingOf(reward.thing, reward.most, reward.id));
    if (!info.rewardSpecial.empty())
        things.push_back({.count = 1, .icon = "icon_chest", .itemType = UIItemType::Common, .isHideFrame = true});
    for (Thing& thing : things) thing.context = "mission";
    return things;
}

UIMissionItemInfo ItemOf(const MissionNode& mission, const ResMissionInfo& info)
{
    UIMissionItemInfo item;
    item.questID = info.questID;
    item.questType = info.questType;
    item.priority = info.priority;
    item.questIcon = info.Icon;
    item.colorRank = info.frameColorRank;
    item.questName = info.locTagName;
    item.description = info.locTagDesc;
    item.detailDesc = info.locTagRuleDesc;
    item.state = mission.state;
    item.claim = mission.state == MISSION_STATE_TYPE_COMPLETE;
    item.needHourTime = info.needHourTime;
    item.heroSlot = info.requireHeroSlot;
    item.specialbonus = !info.rewardSpecial.empty();
    item.heroTagType = TagText(info.requireType);
    if (mission.state == MISSION_STATE_TYPE_INPROGRESS) item.remainTime = Deadline::At((mission.endTime + 999) / 1000);
    if (!item.claim || mission.rewards.empty()) item.rewards = PromisesOf(info);
    int bearers = 0;
    std::vector<std::string> own;
    for (const std::string& id : mission.heroIds) {
        const HeroDef* def = HeroMgr::GetDef(id);
        bearers += def && Bears(*def, info.requireType);
        const HeroMgr::Entry hero = Heroes().Find(id);
        if (!def || !hero) continue;
        own.push_back(id);
        if (auto card = CreateUIBattlePvePlayerHeroInfo(HeroItemStatus::Common, hero->info, true))
            item.heroInfoList.push_back(std::move(*card));
    }
    if (info.requireHeroSlot > 0 && bearers > 0)
        item.bonusStr = MissionBonusText(CalcLocalTeamPower(own), bearers, info.requireHeroSlot);
    return item;
}
} // namespace

Text MissionBonusText(int power, int bearers, int slots)
{
    const int percent = slots < 1 ? 0 : (bearers * 100 + slots / 2) / slots;
    return {"QUEST/MISSION_BONUS_STR_NEW", {UIUtility::StatsFormat(power), std::to_string(percent) + "%"}};
}

MissionNode* QuestMgr::GetMissionNode(std::string_view id)
{
    const auto mission = std::ranges::find(m_missions, id, [](const MissionNode& one) { return std::string_view(one.id); });
    if (mission != m_missions.end()) return &*mission;
    LogError("QuestMgr.GetMissionNode() can not find mission inst by id={}", id);
    return nullptr;
}

void QuestMgr::CheckMissionState(MissionNode& mission)
{
    if (mission.state == MISSION_STATE_TYPE_INPROGRESS && mission.endTime <= KUtility::NowMilliSec())
        mission.state = MISSION_STATE_TYPE_COMPLETE;
}

std::vector<UIMissionItemInfo> QuestMgr::GetMissionItems()
{
    const auto group = [](const UIMissionItemInfo& item) {
        return item.claim ? 0 : item.state == MISSION_STATE_TYPE_INPROGRESS ? 1 : 2;
    };
    std::vector<UIMissionItemInfo> items;
    for (MissionNode& mission : m_missions) {
        const ResMissionInfo* info = GetResMissionInfo(mission.id);
        if (!info || mission.state == MISSION_STATE_TYPE_CLOSE) continue;
        CheckMissionState(mission);
        items.push_back(ItemOf(mission, *info));
    }
    return Ordered(std::move(items), [&](const UIMissionItemInfo& item) { return std::pair(group(item), item.priority); });
}

bool QuestMgr::IsInMissionProgress(std::string_view hero) const
{
    return std::ranges::any_of(m_missions, [&](const MissionNode& mission) {
        const bool isAway = mission.state == MISSION_STATE_TYPE_INPROGRESS || mission.state == MISSION_STATE_TYPE_COMPLETE;
        return isAway && Contains(mission.heroIds, hero);
    });
}

std::vector<UIMissionHeroInfo> QuestMgr::GetAllMisisonHeroes(std::string_view mission) const
{
    const ResMissionInfo* info = GetResMissionInfo(mission);
    std::vector<UIMissionHeroInfo> heroes;
    if (!info) return heroes;
    for (const HeroMgr::Entry& hero : Heroes().ReadyHeroes()) {
        const HeroDef* def = HeroMgr::GetDef(hero->Id());
        if (!def || !def->inCitadel) continue;
        auto card = CreateUIBattlePvePlayerHeroInfo(HeroItemStatus::Common, hero->info, true);
        if (!card) continue;
        UIMissionHeroInfo& item = heroes.emplace_back();
        static_cast<UIBattlePlayerHeroInfo&>(item) = std::move(*card);
        item.power = hero->info.power;
        item.inMissionProgress = IsInMissionProgress(hero->Id());
        item.bonusMark = !item.inMissionProgress && Bears(*def, info->requireType);
    }
    return Ordered(std::move(heroes), [](const UIMissionHeroInfo& hero) { return std::pair(!hero.bonusMark, -hero.power); });
}

// ---- deeds

Process QuestMgr::Operate(std::string_view mission, MissionOperationType operation, std::vector<std::string> heroes)
{
    co_await Covered(m_request.Join<MSG_MISSION_OPERATION_REQ>(
        {.missionId = std::string(mission), .op = operation, .heroIds = std::move(heroes)}));
    OnCurrenQuestUpdate(); // also after a refusal, to end the waiting state
}

void QuestMgr::MissionStart(std::string_view mission, const std::vector<std::string>& heroes)
{
    const MissionNode* node = GetMissionNode(mission);
    const ResMissionInfo* info = GetResMissionInfo(mission);
    if (!node || !info) return;
    if (node->state != MISSION_STATE_TYPE_OPEN)
        return LogError("QuestMgr.MissionStart() mission state error:{}", EnumName(node->state));
    if (static_cast<int>(heroes.size()) != info->requireHeroSlot)
        return LogError("QuestMgr.MissionStart() Hero slot error {} !={}", info->requireHeroSlot, heroes.size());
    Operate(mission, Mission_Operation_Start, heroes);
}

void QuestMgr::MissionClaim(std::string_view mission)
{
    MissionNode* node = GetMissionNode(mission);
    if (!node) return;
    CheckMissionState(*node);
    if (node->state != MISSION_STATE_TYPE_COMPLETE)
        return LogError("QuestMgr.MissionClaim() mission state error:{}", EnumName(node->state));
    Operate(mission, Mission_Operation_Claim);
}

int QuestMgr::GetGemCost(const Deadline& end) { return PlayerMgr::GetGemCurrencyCost(static_cast<int>(end.Remaining()), 0, 0); }

void QuestMgr::MissionClaimByGem(std::string_view mission)
{
    MissionNode* node = GetMissionNode(mission);
    if (!node) return;
    CheckMissionState(*node);
    if (node->state == MISSION_STATE_TYPE_COMPLETE) return OnCurrenQuestUpdate(); // it costs nothing any more
    if (node->state != MISSION_STATE_TYPE_INPROGRESS)
        return LogError("QuestMgr.MissionClaimByGem() mission state error:{}", EnumName(node->state));
    const auto seconds = static_cast<int>((node->endTime - KUtility::NowMilliSec()) / 1000);
    if (Afford({GameGemCurrency, PlayerMgr::GetGemCurrencyCost(seconds, 0, 0)}, "mission_claim_by_gem"))
        Operate(mission, Mission_Operation_Claim_By_Gem);
}

void QuestMgr::MissionAbandon(std::string_view mission)
{
    MissionNode* node = GetMissionNode(mission);
    if (!node) return;
    CheckMissionState(*node);
    if (node->state == MISSION_STATE_TYPE_COMPLETE) return OnCurrenQuestUpdate();
    if (node->state != MISSION_STATE_TYPE_INPROGRESS)
        return LogError("QuestMgr.MissionAbandon() mission state error:{}", EnumName(node->state));
    Operate(mission, Mission_Operation_Abandon);
}

void QuestMgr::MissionRule(std::string_view mission)
{
    const ResMissionInfo* info = GetResMissionInfo(mission);
    if (!info) return;
    const Text tag("QUEST/MISSION_DESCRIPTION", {TagText(info->requireType).Shown()});
    Show(UIRuleInfo{.title = "RULE/MISSION_TITLE",
                    .content = Text::Ready(Text(info->locTagRuleDesc).Shown() + "\n\n" + tag.Shown())});
}

// ---- what the server answers

void QuestMgr::HandleMissionOpRsp(const MsgMissionOperationRsp& answer)
{
    if (!answer.mission.Has()) return;
    const MissionNode& mission = *answer.mission;
    if (answer.op == Mission_Operation_Claim || answer.op == Mission_Operation_Claim_By_Gem) {
        DoClaimMission(mission);
        m_missions = answer.curList;
    } else if (const auto known = std::ranges::find(m_missions, mission.id, &MissionNode::id); known != m_missions.end()) {
        *known = mission;
    } else {
        m_missions.push_back(mission);
    }
    Notices::Touch("Quest");
}

Process QuestMgr::DoClaimMission(MissionNode mission)
{
    UIGameThingGainsSnapshot gains{.title = "QUEST/MISSION_COMPLETED"};
    if (const ResMissionInfo* info = GetResMissionInfo(mission.id)) {
        gains.descTitle = info->locTagName;
        gains.desc = info->locTagDesc;
    }
    HeroMgr& heroes = Me().Get<HeroMgr>();
    for (const GameThingInfo& reward : mission.rewards) {
        gains.things.push_back(ThingOf(reward));
        if (reward.note == kSpecial) gains.things.back().context = "Special";
        if (reward.thing != GameHeroExp) continue;
        if (std::ranges::all_of(mission.heroIds, [&](const std::string& hero) { return heroes.RoomForExp(hero) < 1; })) {
            gains.things.back().count = 0; // the heroes can't learn more before the player's level rises
            gains.things.back().context = "used up";
        }
        for (const std::string& hero : mission.heroIds) heroes.AddExp(hero, reward.count);
    }
    co_await ShowGains(std::move(gains));
}

} // namespace kelmor
