#pragma once

#include "config/Days.h"
#include "config/TextMap.h"
#include "engine/Singleton.h"
#include "net/Pending.h"
#include "player/CampaignRecords.h"
#include "social/quests/Goals.h"
#include "social/quests/QuestRecords.h"
#include "social/quests/QuestRows.h"

#include <map>
#include <memory>

namespace kelmor
{

class Player;

// The player's quests and missions. The server selects them, counts the progress and grants the rewards. The client counts as
// well, to show progress at once.
//     if (const auto quest = QuestMgr::Instance().Find("Mill"); quest && quest->IsComplete()) …
class QuestMgr : public Singleton<QuestMgr>
{
    PLAIN_COMPONENT(QuestMgr)
public:
    static void Init(); // reads the sheets
    static const ResQuestInfo* GetResQuestInfo(std::string_view id);
    static const ResMissionInfo* GetResMissionInfo(std::string_view id);

    struct Quest
    {
        proto::QuestNode node;
        const ResQuestInfo* info = nullptr; // never null
        DateTime start{}, end{};            // by the user's clock, of the day that they were read on; never: no such limit
        DateTime until{};                   // of a condition that holds until a day
        bool IsRunning() const { return node.state == proto::QUEST_STATE_TYPE_INPROGRESS; }
        bool IsComplete() const { return node.state == proto::QUEST_STATE_TYPE_COMPLETE; }
    };
    const Quest* Find(std::string_view id) const; // null: it isn't one of the current ones
    bool IsInCurQuest(std::string_view id) const { return Find(id) != nullptr; }
    bool IsInHistoryQuest(std::string_view id) const { return m_history.contains(id); }

    // ---- data from the server
    void InitQuest(std::vector<proto::QuestNode> quests, std::vector<proto::QuestHistoryNode> history,
                   std::vector<proto::MissionNode> missions);
    static void HandleQuestUpdateRsp(proto::MsgQuestUpdateRsp& answer);
    void HandleMissionOpRsp(const proto::MsgMissionOperationRsp& answer);
    Outcome<Answer> SendQuestDataReq(); // shares a running request

    Event<> OnQuestUpdate;       // other quests, or one was claimed
    Event<> OnCurrenQuestUpdate; // a quest's state has changed

    // ---- what is shown
    std::vector<UIQuestItemInfo> GetQuestItems(proto::QuestType type) const;
    std::vector<UIMissionItemInfo> GetMissionItems();
    bool IsQuestTypeClear(proto::QuestType type) const; // whether no quest of this type is left
    bool IsNotice(proto::QuestType type);               // something waits to be claimed
    bool GetCommonNotice();
    static bool IsLockDaily();
    static bool IsLockMission();
    static bool IsMissionTutorialCompleted();

    // ---- what the player does
    bool FinishQuest(const std::string& id);
    bool IsQuestRewardOverCapacity(std::string_view id) const;
    bool QuestQuicklyStart(std::string_view id); // leads to where it is done; false: there is no such place
    static void TurnBack();

    // ---- missions (Missions.cpp)
    std::vector<UIMissionHeroInfo> GetAllMisisonHeroes(std::string_view mission) const;
    void MissionStart(std::string_view mission, const std::vector<std::string>& heroes);
    void MissionClaim(std::string_view mission);
    void MissionClaimByGem(std::string_view mission);
    void MissionAbandon(std::string_view mission);
    static void MissionRule(std::string_view mission);
    static int GetGemCost(const Deadline& end);
    bool IsInMissionProgress(std::string_view hero) const;

    // ---- surveys
    bool IsQuestionnaireMissionActive(std::string_view survey) const;

protected:
    void Created() override;

private:
    using Quests = std::vector<std::unique_ptr<Quest>>; // in the server's order

    // QuestProgress.cpp
    void HandleGameEvent(const Happening& deed);
    void HandleAcquireHero(const std::string& id) const;
    void HandleQuestComplete(const std::string& claimed);
    void HandleQuestionnaireResult(const std::string& survey);
    bool SetQuestComplete(Quest& quest, int progress); // false: it is another day, and the server is asked
    bool CheckQuestCondition(const Quest& quest) const;
    bool CheckDailyAllComplete() const;
    void MarkPresent();

    bool IsShown(const Quest& quest) const; // open, its condition met, its time not over
    bool IsDay() const { return m_checkDay == UserDays().Today(); }
    void ReadTimes(Quest& quest) const;
    void Index();
    void HandleRealTimeUpdate();
    void AskOnNewDay(); // the daily quests and their hours are those of one day
    void TellWhatOpens(const CampaignRecords::Change* const& change);
    void HandleQuestCommit(const std::string& id);
    UIQuestItemInfo CreatUIQuestItemInfo(const Quest& quest) const;

    proto::MissionNode* GetMissionNode(std::string_view id);
    static void CheckMissionState(proto::MissionNode& mission);
    Process Operate(std::string_view mission, proto::MissionOperationType operation, std::vector<std::string> heroes = {});
    Process DoClaimMission(proto::MissionNode mission);

    Quests m_quests;
    std::map<proto::GameEventType, std::vector<Quest*>> m_byKind;
    TextMap<proto::QuestHistoryNode> m_history;
    std::vector<proto::MissionNode> m_missions;
    bool m_isKnown = false;
    int m_checkDay = 0; // on which the quests arrived
    Pending m_request;
    Outcome<Answer> m_claim; // of the latest quest
};
using IQuestInfoProvider = QuestMgr;

// The additional reward of a mission, by the heroes' power and the number of heroes with its tag.
Text MissionBonusText(int power, int bearers, int slots);

} // namespace kelmor
