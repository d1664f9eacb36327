#pragma once

#include "config/Days.h"
#include "config/Deadline.h"
#include "config/TextMap.h"
#include "engine/Singleton.h"
#include "modes/events/SeasonRows.h"
#include "net/Pending.h"

#include <map>

namespace kelmor
{

// The running season: what is under way, how many points there are, and what they have brought. The server counts for itself;
// what is done is counted here as well, so that it shows at once.
class SeasonEventMgr : public Singleton<SeasonEventMgr>
{
    PLAIN_COMPONENT(SeasonEventMgr)
public:
    // ---- the sheets
    static void Initialize();
    static const std::vector<ResSeasonEventInfo>& Milestones();
    static const std::vector<resEventMission>& Missions();
    static std::vector<const ResSeasonEventInfo*> NodesOf(int mission); // in the sheet's order
    static const ResSeasonEventInfo* GetResSeasonEventInfo(std::string_view id);

    // ---- data from the server
    void InitQuest(std::vector<proto::SeasonNode> nodes, std::vector<proto::QuestHistoryNode> history,
                   const proto::Opt<proto::SeasonEventData>& season);
    void UpdateInfo(const proto::SeasonEventData& season);
    static void HandleUpdateSeasonEventRsp(const proto::MsgUpdateSeasonRsp& answer);
    static void HandleClaimDailyActivenessRewardRsp(const proto::MsgClaimDailyActivenessRewardRsp& answer);
    static void HandleOnClaimTotalPackageRsp(const proto::MsgClaimTotalActivenessRewardRsp& answer);
    static void HandleOnClaimFinalRewardRsp(const proto::MsgSendClaimFinalRewardRsp& answer);
    Event<> OnCurrenEventUpdate, SeasonRedDotUpdate;

    // ---- what is shown
    int GetCurrentActiveness() const { return m_season.playerActiveness; }
    bool AlreadyClaimFinalReward() const { return m_season.claimedReward; }
    const Deadline& End() const { return m_end; }
    bool IsOn() const { return m_end && !m_end.HasPassed(); }
    const proto::SeasonNode* FindNode(std::string_view id) const; // null: it isn't under way
    bool InRecord(std::string_view id) const { return m_history.contains(id); }
    bool CheckPredecessorNode(std::string_view id) const;
    bool RedDot() const; // a milestone has been reached, and not taken

    // ---- what the player does
    bool EventQuicklyStart(std::string_view id);
    Outcome<Answer> ClaimMilestone(const std::string& id);
    Outcome<Answer> ClaimFinalReward(const std::string& id);
    Outcome<Answer> SendUpdateSeasonEventReq() { return m_update.Join<proto::MSG_UPDATE_SEASON_REQ>(); }
    bool RenewIfOver(); // true: it is another day, and the server is asked what that brings

protected:
    void Created() override;

private:
    void HandleGameEvent(const Happening& deed);
    void SetSeasonEventComplete(proto::SeasonNode& node, const ResSeasonEventInfo& info, int progress);
    void UpdateCurrentEvent(std::vector<proto::SeasonNode> nodes);
    void HandleRealTimeUpdate();

    struct NodeInfo
    {
        proto::SeasonNode node;
        const ResSeasonEventInfo* info = nullptr; // null: the sheet doesn't know it
    };
    proto::SeasonEventData m_season; // without its nodes
    std::vector<NodeInfo> m_nodes;
    std::map<proto::GameEventType, std::vector<std::size_t>> m_byKind;
    TextMap<proto::QuestHistoryNode> m_history;
    Deadline m_end;
    int m_checkDay = 0; // of which the nodes are
    Pending m_update, m_claim;
};
using ISeasonEventProvider = SeasonEventMgr;

} // namespace kelmor
