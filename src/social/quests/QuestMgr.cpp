#include "social/quests/QuestMgr.h"

#include "config/Configurations.h"
#include "config/SheetTable.h"
#include "core/Lessons.h"
#include "core/Nodes.h"
#include "engine/Find.h"
#include "engine/RealLater.h"
#include "modes/campaign/CampaignMgr.h"
#include "modes/campaign/MapNews.h"
#include "player/PlayerMgr.h"
#include "social/quests/Ways.h"
#include "ui/GameUI.h"
#include "ui/Notices.h"

namespace kelmor
{
using namespace proto;

namespace
{
SheetTable<ResQuestInfo> s_quests{"QuestInfo", &DescribeQuest, {.repeated = Repeated::First}};
SheetTable<ResMissionInfo> s_missions{"QuestMissionInfo", &DescribeMission, {.repeated = Repeated::First}};
const Setting<std::string> kQuestUnlock{"QuestUnlock", ""}, kMissionUnlock{"QuestMissionUnlock", ""};
constexpr int kDailyChapter = 3;
constexpr const char* kMissionLesson = "MissionTutorial";

std::vector<Thing> RewardsOf(const ResQuestInfo& info) { return ThingsOf(InfosOf(info.rewards)); }

// Some quests have no progress to show, because their name is sufficient.
bool TellsProgress(const ResQuestInfo& info)
{
    switch (info.tempType) {
    case GAME_EVENT_TYPE_UPGRADEBUILDING:
        return false;
    case GAME_EVENT_TYPE_EQUIPRUNE:
        return info.requireID.empty();
    case GAME_EVENT_TYPE_UPGRADERUNE:
    case GAME_EVENT_TYPE_TOC:
        return info.requireLevel <= 0;
    default:
        return !info.IsExDaily();
    }
}

UIQuestItemInfo ItemOf(const ResQuestInfo& info)
{
    UIQuestItemInfo item;
    item.questID = info.questID;
    item.questType = info.questType;
    item.tempType = info.tempType;
    item.priority = info.priority;
    item.questIcon = info.Icon;
    item.colorRank = info.frameColorRank;
    item.questName = info.locTagName;
    item.description = info.locTagDesc;
    item.detailDesc = info.locTagDetailDesc;
    item.objectiveStr = info.locTagObjective;
    item.rewards = RewardsOf(info);
    for (Thing& reward : item.rewards) reward.context = "quest";
    return item;
}

template <class Item>
void Append(std::vector<Item>& all, std::vector<Item> more)
{
    std::ranges::stable_sort(more, {}, &Item::priority);
    std::ranges::move(more, std::back_inserter(all));
}
} // namespace

void QuestMgr::Init()
{
    s_quests.Load();
    s_missions.Load();
    Instance();
}

const ResQuestInfo* QuestMgr::GetResQuestInfo(std::string_view id) { return s_quests.Find(id); }
const ResMissionInfo* QuestMgr::GetResMissionInfo(std::string_view id) { return s_missions.Find(id); }

void QuestMgr::Created()
{
    On(CampaignRecords::OnCampaignRecordsChanged, &Self::TellWhatOpens);
    On(OnHappened(), &Self::HandleGameEvent);
    On(KUtility::OnRealTimeUpdate, &Self::HandleRealTimeUpdate);
}

// Shows a character that announces newly opened quests.
void QuestMgr::TellWhatOpens(const CampaignRecords::Change* const& change)
{
    if (!change || !change->isFirstFinish) return;
    if (change->record.name == *kQuestUnlock)
        TellFromTheRoad({.title = "QUEST/OPENS", .content = "QUEST/OPENS_TEXT", .icon = "portrait_harl"}, 0);
    if (change->record.name == *kMissionUnlock)
        TellFromTheRoad({.title = "QUEST/MISSIONS_OPEN", .content = "QUEST/MISSIONS_OPEN_TEXT", .icon = "portrait_wenna"}, 0);
}

const QuestMgr::Quest* QuestMgr::Find(std::string_view id) const
{
    const auto* quest = FindIn(m_quests, [&](const auto& one) { return one->node.id == id; });
    return quest ? quest->get() : nullptr;
}

// ---- data from the server

void QuestMgr::InitQuest(std::vector<QuestNode> quests, std::vector<QuestHistoryNode> history,
                         std::vector<MissionNode> missions)
{
    m_isKnown = true;
    m_checkDay = UserDays().Today();
    m_quests.clear();
    for (QuestNode& node : quests) {
        const ResQuestInfo* info = GetResQuestInfo(node.id);
        if (!info || Find(node.id)) continue;
        m_quests.push_back(std::make_unique<Quest>(std::move(node), info));
        ReadTimes(*m_quests.back());
    }
    Index();
    m_history.clear();
    for (QuestHistoryNode& node : history) m_history.insert_or_assign(std::string(node.baseId), node);
    m_missions = std::move(missions);
    MarkPresent();
    AskOnNewDay();
    OnQuestUpdate();
    Notices::Touch("Quest");
}

void QuestMgr::HandleQuestUpdateRsp(MsgQuestUpdateRsp& answer)
{
    QuestMgr& self = Instance();
    if (self.m_claim.IsDone())
        self.InitQuest(std::move(answer.quests), std::move(answer.questHistory), std::move(answer.missions));
    else
        Send<MSG_QUEST_UPDATE_REQ>(); // this answer is older than the claim, and still has the claimed quest
}

void QuestMgr::Index()
{
    m_byKind.clear();
    for (const auto& quest : m_quests) m_byKind[quest->info->tempType].push_back(quest.get());
}

// Dates are read when they arrive: the red points ask every three seconds.
void QuestMgr::ReadTimes(Quest& quest) const
{
    const ResQuestInfo& info = *quest.info;
    try {
        if (info.IsTimeLimit()) {
            quest.start = KUtility::GetDateTimeFromStr(info.startTime);
            quest.end = KUtility::GetDateTimeFromStr(info.endTime);
        }
        if (info.conditionType == QUEST_CONDITION_TIMELIMIT) { // "2026/12/31"
            int year = 0, month = 0, day = 0;
            if (std::sscanf(info.conditionID.c_str(), "%d/%d/%d", &year, &month, &day) != 3)
                throw std::invalid_argument(info.conditionID);
            const DateTime date = DateTime::Of(year, month, day, 0, 0, 0, TimeKind::Local);
            quest.until = KUtility::MsToUserLocalTime(KUtility::ToTimestamp(date) * 1000);
        }
    } catch (const std::exception& trouble) {
        LogError("The quest {} has a time that doesn't exist: {}", info.questID, trouble.what());
    }
}

Outcome<Answer> QuestMgr::SendQuestDataReq()
{
    return m_request.IsBusy() ? m_request.Latest() : m_request.Join<MSG_QUEST_UPDATE_REQ>();
}

void QuestMgr::HandleRealTimeUpdate()
{
    MarkPresent(); // the time may have come while the game was in the background
    if (GameUI::CurrentScreen() == "Quest") SendQuestDataReq();
    AskOnNewDay();
}

void QuestMgr::AskOnNewDay()
{
    Cancel(&Self::AskOnNewDay);
    RealLater(*this, UserDays().Left() + 1, &Self::AskOnNewDay);
    if (m_isKnown && !IsDay()) SendQuestDataReq();
}

// ---- what is shown

bool QuestMgr::IsShown(const Quest& quest) const
{
    return (quest.end.IsNever() || quest.end >= KUtility::UserNow()) &&
           (!quest.info->IsCampaignLock() || CampaignMgr::Instance().CanDoCampaign(quest.info->campaignLock)) &&
           CheckQuestCondition(quest);
}

UIQuestItemInfo QuestMgr::CreatUIQuestItemInfo(const Quest& quest) const
{
    const ResQuestInfo& info = *quest.info;
    UIQuestItemInfo item = ItemOf(info);
    const DateTime now = KUtility::UserNow();
    item.claim = quest.IsComplete() && quest.start <= now;
    item.keepTime = quest.start <= now;
    item.showRemainTime = info.showRemainTime;
    if (info.questType == QUEST_TYPE_DAILY && info.showRemainTime) {
        const DateTime end = item.keepTime ? quest.end : quest.start;
        item.remainTime = Deadline::After(info.IsTimeLimit() ? std::max((end - now).TotalSeconds(), 0.1) : UserDays().Left());
    }
    if (TellsProgress(info)) {
        const bool isLevel = info.tempType == GAME_EVENT_TYPE_PLAYERLEVEL;
        item.progress = std::to_string(isLevel ? Me().Level() : quest.node.progress.Get()) + "/" +
                        std::to_string(isLevel ? info.requireLevel : info.requireCount);
    }
    return item;
}

std::vector<UIQuestItemInfo> QuestMgr::GetQuestItems(QuestType type) const
{
    std::vector<UIQuestItemInfo> items, others, finished;
    for (const auto& quest : m_quests) {
        if (quest->info->questType != type || !IsShown(*quest)) continue;
        (quest->IsComplete() ? items : others).push_back(CreatUIQuestItemInfo(*quest));
    }
    std::ranges::stable_sort(items, {}, &UIQuestItemInfo::priority);
    Append(items, std::move(others));
    if (type == QUEST_TYPE_ACHIEVEMENT)
        for (const auto& [id, node] : m_history) {
            const ResQuestInfo* info = GetResQuestInfo(id);
            if (!info || info->questType != type) continue;
            finished.push_back(ItemOf(*info));
            finished.back().isFinished = true;
        }
    std::ranges::sort(finished, {}, &UIQuestItemInfo::questID); // for a stable order of equal ones
    Append(items, std::move(finished));
    return items;
}

bool QuestMgr::IsQuestTypeClear(QuestType type) const
{
    if (type == QUEST_TYPE_MISSION) return m_missions.empty();
    return std::ranges::none_of(m_quests, [&](const auto& quest) { return quest->info->questType == type; });
}

bool QuestMgr::IsNotice(QuestType type)
{
    if (type == QUEST_TYPE_DAILY && IsLockDaily()) return false; // the reward couldn't be claimed
    if (type == QUEST_TYPE_MISSION) {
        for (MissionNode& mission : m_missions) CheckMissionState(mission);
        return Contains(m_missions, MISSION_STATE_TYPE_COMPLETE, &MissionNode::state);
    }
    return std::ranges::any_of(m_quests, [&](const auto& quest) {
        return quest->IsComplete() && quest->info->questType == type && quest->start <= KUtility::UserNow() && IsShown(*quest);
    });
}

bool QuestMgr::GetCommonNotice()
{
    return (!IsLockMission() && !IsMissionTutorialCompleted()) || IsNotice(QUEST_TYPE_DAILY) || IsNotice(QUEST_TYPE_MISSION) ||
           IsNotice(QUEST_TYPE_ACHIEVEMENT);
}

bool QuestMgr::IsLockDaily() { return !CampaignMgr::Instance().CanDoChapter(CampaignDifficultyNormal, kDailyChapter); }
bool QuestMgr::IsLockMission() { return !CampaignRecords::IsCampaignFinished(*kMissionUnlock); }
bool QuestMgr::IsMissionTutorialCompleted() { return Lessons::IsDone(kMissionLesson); }

// ---- what the player does

bool QuestMgr::FinishQuest(const std::string& id)
{
    const Quest* quest = Find(id);
    if (!quest || !quest->IsComplete()) return false;
    if (quest->info->questType == QUEST_TYPE_DAILY && !IsDay()) { // there are others today
        SendQuestDataReq();
        return false;
    }
    HandleQuestCommit(id);
    m_claim = Send<MSG_QUEST_COMMIT_REQ>({.questId = id}, Ahead);
    return true;
}

void QuestMgr::HandleQuestCommit(const std::string& id)
{
    const auto quest = std::ranges::find_if(m_quests, [&](const auto& one) { return one->node.id == id; });
    const ResQuestInfo& info = *(*quest)->info;
    m_quests.erase(quest);
    Index();
    if (!m_history.try_emplace(id, QuestHistoryNode{.baseId = id, .completeTime = KUtility::NowSecond()}).second) return;
    Happened({.kind = GAME_EVENT_TYPE_QUESTCOMPLETE, .id = id});
    OnQuestUpdate();
    Notices::Touch("Quest");
    ShowGains({.things = RewardsOf(info), .title = "QUEST/COMPLETE", .descTitle = info.locTagName, .desc = info.locTagDesc});
}

// Food may go beyond its limit.
bool QuestMgr::IsQuestRewardOverCapacity(std::string_view id) const
{
    const ResQuestInfo* info = GetResQuestInfo(id);
    return info && std::ranges::any_of(info->rewards, [&](const SheetThing& reward) {
               const ResourceType type = GlobalConfig::TransResourceType(reward.thing);
               return type != ResNone && type != ResFoodCurrency &&
                      std::int64_t{Me().GetResource(type)} + reward.count > PlayerMgr::GetResourceLimit(type);
           });
}

bool QuestMgr::QuestQuicklyStart(std::string_view id)
{
    const ResQuestInfo* info = GetResQuestInfo(id);
    if (!info || !GoToGoal(GoalOf(*info))) return false;
    if (info->tempType != GAME_EVENT_TYPE_FACEBOOKLINK) return true;
    // Opening the page completes the quest, which the server can't notice itself.
    for (const auto& quest : m_quests) {
        if (quest->node.id != id || !quest->IsRunning() || !SetQuestComplete(*quest, quest->node.progress + 1)) continue;
        Send<MSG_QUEST_COMPLETE_REQ>({.questId = std::string(id)});
        OnCurrenQuestUpdate();
    }
    return true;
}

void QuestMgr::TurnBack()
{
    Lessons::Leave(TutorialEventCondition::In_Quest);
    const bool isFromRegion = ClientContext::Instance().HasNodeInStack(ContextNodeType::CampaignRegion);
    SwitchOut(isFromRegion ? ContextNodeType::Campaign : ContextNodeType::None);
}

} // namespace kelmor
