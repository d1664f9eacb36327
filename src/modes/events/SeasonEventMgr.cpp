#include "modes/events/SeasonEventMgr.h"

#include "collection/items/Received.h"
#include "config/SheetTable.h"
#include "engine/Find.h"
#include "modes/events/SeasonCounting.h"
#include "platform/Trace.h"
#include "player/PlayerMgr.h"
#include "social/quests/OwnProgress.h"
#include "social/quests/Ways.h"
#include "ui/GameUI.h"
#include "ui/Notices.h"

#include <nlohmann/json.hpp>

namespace kelmor
{
using namespace proto;

namespace
{
SheetTable<ResSeasonEventInfo> s_nodes{"SeasonEvent", &DescribeSeasonNode, kSeasonNodes},
    s_milestones{"SeasonEvent", &DescribeSeasonEvent, kSeasonMilestones};
SheetTable<resEventMission> s_missions{"SeasonEventMission", &DescribeSeasonMission, {.repeated = Repeated::First}};

void ShowRewards(const std::vector<GameThingInfo>& rewards)
{
    if (rewards.empty()) return;
    ReceivedThings::TriggerChestReceived(rewards);
    ShowGains({.things = ThingsOf(rewards), .title = "ALLIANCE/LOOT/REWARD_TITLE", .desc = "ALLIANCE/LOOT/REWARD_CONTENT"});
}

void TraceCompletion(const ResSeasonEventInfo& info)
{
    const auto sum = [&](GameThing thing) {
        int count = 0;
        for (const SheetThing& reward : info.rewards) count += reward.thing == thing ? reward.count : 0;
        return std::to_string(count);
    };
    nlohmann::json others = nlohmann::json::array();
    for (const SheetThing& reward : info.rewards)
        if (reward.thing != GameGemCurrency && reward.thing != GameGoldCurrency && reward.thing != GameAbilityCurrency)
            others.push_back({{"resource_type", EnumName(reward.thing)},
                              {"resource_subtype", reward.id},
                              {"resource_quantity", std::to_string(reward.count)},
                              {"source_type", "task_completes"}});
    Trace("task_completes", {{"task_id", info.id},
                             {"task_type", EnumName(info.condition)},
                             {"task_description", info.claimDesc},
                             {"hard_currency_change", sum(GameGemCurrency)},
                             {"soft_currency_change", sum(GameGoldCurrency)},
                             {"soft_currency_2_change", sum(GameAbilityCurrency)},
                             {"resources_change", others.dump()}});
}
} // namespace

// ---- the sheets

void SeasonEventMgr::Initialize() { Instance(); }
const std::vector<ResSeasonEventInfo>& SeasonEventMgr::Milestones() { return s_milestones.Rows(); }
const std::vector<resEventMission>& SeasonEventMgr::Missions() { return s_missions.Rows(); }

std::vector<const ResSeasonEventInfo*> SeasonEventMgr::NodesOf(int mission)
{
    std::vector<const ResSeasonEventInfo*> nodes;
    for (const ResSeasonEventInfo& node : s_nodes.Rows())
        if (node.missionId == mission) nodes.push_back(&node);
    return nodes;
}

const ResSeasonEventInfo* SeasonEventMgr::GetResSeasonEventInfo(std::string_view id)
{
    const ResSeasonEventInfo* node = s_nodes.Find(id);
    return node ? node : s_milestones.Find(id);
}

void SeasonEventMgr::Created()
{
    On(OnHappened(), &Self::HandleGameEvent);
    On(KUtility::OnRealTimeUpdate, &Self::HandleRealTimeUpdate);
}

void SeasonEventMgr::HandleRealTimeUpdate()
{
    if (GameUI::CurrentScreen() == "SyntheticalEvent") SendUpdateSeasonEventReq();
}

// ---- data from the server

void SeasonEventMgr::InitQuest(std::vector<SeasonNode> nodes, std::vector<QuestHistoryNode> history,
                               const Opt<SeasonEventData>& season)
{
    m_history.clear();
    for (const QuestHistoryNode& node : history) m_history.emplace(std::string(node.baseId), node);
    UpdateCurrentEvent(std::move(nodes));
    if (season.Has()) UpdateInfo(season);
}

void SeasonEventMgr::UpdateInfo(const SeasonEventData& season)
{
    m_season = season;
    m_end = season.remainingTime > 0 ? Deadline::After(static_cast<double>(season.remainingTime) / 1000) : Deadline();
    m_history.clear();
    for (const QuestHistoryNode& node : season.historyEventNode) m_history.emplace(std::string(node.baseId), node);
    UpdateCurrentEvent(std::move(m_season.currentEventNode));
    m_season.currentEventNode.clear();
    m_season.historyEventNode.clear();
}

void SeasonEventMgr::UpdateCurrentEvent(std::vector<SeasonNode> nodes)
{
    m_checkDay = UserDays().Today();
    m_nodes.clear();
    m_byKind.clear();
    for (SeasonNode& node : nodes) {
        const ResSeasonEventInfo* info = GetResSeasonEventInfo(node.baseId);
        if (info) m_byKind[info->condition].push_back(m_nodes.size());
        m_nodes.push_back({std::move(node), info});
    }
    SeasonRedDotUpdate();
    Notices::Touch("Events");
}

void SeasonEventMgr::HandleUpdateSeasonEventRsp(const MsgUpdateSeasonRsp& answer)
{
    if (answer.info.Has()) Instance().UpdateInfo(answer.info);
    Instance().OnCurrenEventUpdate();
}

// Removes the finished task. The others keep the day for which they were sent, so that RenewIfOver still notices a new day.
void SeasonEventMgr::HandleClaimDailyActivenessRewardRsp(const MsgClaimDailyActivenessRewardRsp& answer)
{
    if (!answer.info.Has()) return;
    SeasonEventMgr& season = Instance();
    season.m_season.playerActiveness = answer.info->playerActiveness;
    season.m_season.season = answer.info->season;
    const std::string id(answer.removeKey.Get());
    std::vector<SeasonNode> left;
    for (NodeInfo& node : season.m_nodes)
        if (node.node.baseId != id) left.push_back(std::move(node.node));
    const int day = season.m_checkDay;
    season.UpdateCurrentEvent(std::move(left));
    season.m_checkDay = day;
    if (answer.addHistory.Has()) season.m_history.try_emplace(std::string(answer.addHistory->baseId), *answer.addHistory);
    season.OnCurrenEventUpdate();
    season.RenewIfOver();
}

void SeasonEventMgr::HandleOnClaimTotalPackageRsp(const MsgClaimTotalActivenessRewardRsp& answer)
{
    if (answer.info.Has()) Instance().UpdateInfo(answer.info);
    ShowRewards(answer.rewards);
    Instance().OnCurrenEventUpdate();
}

void SeasonEventMgr::HandleOnClaimFinalRewardRsp(const MsgSendClaimFinalRewardRsp& answer)
{
    if (answer.info.Has())
        Instance().UpdateInfo(answer.info);
    else
        Instance().m_season.claimedReward = true;
    ShowRewards(answer.reward);
    Instance().OnCurrenEventUpdate();
}

// ---- what is shown

const SeasonNode* SeasonEventMgr::FindNode(std::string_view id) const
{
    const auto* node = FindIn(m_nodes, [&](const NodeInfo& one) { return one.node.baseId == id; });
    return node ? &node->node : nullptr;
}

bool SeasonEventMgr::CheckPredecessorNode(std::string_view id) const
{
    const ResSeasonEventInfo* info = GetResSeasonEventInfo(id);
    return !info || !GetResSeasonEventInfo(info->predecessorNode) || InRecord(info->predecessorNode);
}

bool SeasonEventMgr::RedDot() const
{
    return IsOn() && std::ranges::any_of(Milestones(), [&](const ResSeasonEventInfo& milestone) {
               return milestone.type == SET_TOTAL && GetCurrentActiveness() >= milestone.requirementCount &&
                      FindNode(milestone.id) && !InRecord(milestone.id);
           });
}

// ---- what the player does

bool SeasonEventMgr::EventQuicklyStart(std::string_view id)
{
    const ResSeasonEventInfo* info = GetResSeasonEventInfo(id);
    return info && GoToGoal(GoalOf(*info));
}

Outcome<Answer> SeasonEventMgr::ClaimMilestone(const std::string& id)
{
    return m_claim.Join<MSG_CLAIM_TOTAL_ACTIVENESS_REWARD_REQ>({.id = id});
}
Outcome<Answer> SeasonEventMgr::ClaimFinalReward(const std::string& id)
{
    return m_claim.Join<MSG_CLAIM_FINAL_REWARD_REQ>({.id = id});
}

// ---- counting

void SeasonEventMgr::HandleGameEvent(const Happening& deed)
{
    const SeasonRule* rule = m_season.state == SES_START ? FindSeasonRule(deed.kind) : nullptr;
    const auto concerned = m_byKind.find(deed.kind);
    if (!rule || concerned == m_byKind.end()) return;
    for (const std::size_t place : std::vector(concerned->second)) {
        NodeInfo& one = m_nodes[place];
        if (one.node.state != QUEST_STATE_TYPE_INPROGRESS) continue;
        const auto now = CountForSeason(*rule, GoalOf(*one.info), one.node.progress, deed, OwnProgress());
        if (!now) continue;
        one.node.progress = now->progress;
        const bool isSurvey = rule->kind == GAME_EVENT_TYPE_QUESTIONNAIRE;
        if (now->isReached) SetSeasonEventComplete(one.node, *one.info, isSurvey ? now->progress : one.info->conditionCount);
        if (rule->onlyFirst) break;
    }
    if (*rule->trace)
        Trace(rule->kind == GAME_EVENT_TYPE_DUNGEON_END_BATTLE ? rule->trace + deed.id : std::string(rule->trace));
}

bool SeasonEventMgr::RenewIfOver()
{
    if (m_nodes.empty() || m_checkDay == UserDays().Today()) return false;
    SendUpdateSeasonEventReq();
    return true;
}

void SeasonEventMgr::SetSeasonEventComplete(SeasonNode& node, const ResSeasonEventInfo& info, int progress)
{
    if ((info.type == SET_DAILY || info.type == SET_TOTAL) && RenewIfOver()) return;
    TraceCompletion(info);
    node.state = QUEST_STATE_TYPE_COMPLETE;
    node.updateTime = KUtility::NowSecond();
    node.progress = progress;
}

} // namespace kelmor
