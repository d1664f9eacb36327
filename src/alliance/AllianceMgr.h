#pragma once

#include "alliance/AllianceRights.h"
#include "alliance/AllianceRows.h"
#include "engine/Singleton.h"
#include "net/Pending.h"

#include <optional>

namespace kelmor
{

namespace proto
{
struct PushEvent;
}

// A member in a list.
struct UIAllianceMemberItemInfo
{
    proto::AllianceMember member;
    int lastLoginTime = 0; // seconds since the member was last active
    bool isOwner = false;  // the local player
    bool isOnline() const { return isOwner || lastLoginTime <= 60; }
    std::string Key() const { return std::string(member.userId); }
};

// The player's alliance, and joining one. Changes are requested from the server and shown after its answer.
//     AllianceMgr& alliances = AllianceMgr::Instance();
//     if (const proto::AllianceDetail* own = alliances.Own()) ...      null until the data has arrived
//     kick->SetClickable(alliances.May(AllianceDeed::Kick, member.userId));
class AllianceMgr : public Singleton<AllianceMgr>
{
    PLAIN_COMPONENT(AllianceMgr)
public:
    static bool isInAlliance();
    static int maxMember();
    static int createCost(); // gems

    // ---- the player's own
    const proto::AllianceDetail* Own() const { return m_alliance ? &*m_alliance : nullptr; }
    const proto::AllianceMember* GetMember(std::string_view userId) const; // null: not a member
    const proto::AllianceMember* OwnMember() const;
    int GetMemberCount() const { return m_alliance ? static_cast<int>(m_alliance->members.size()) : 0; }
    int GetActiveMemberCount() const;
    int Applications() const { return m_alliance ? m_alliance->applications.Get() : 0; }
    bool May(AllianceDeed deed) const;
    bool May(AllianceDeed deed, std::string_view userId) const; // never for the player's own id
    // Both orders begin with members that are online. Hall: the local player first, then those active most recently. For
    // managing members: those absent for the longest time.
    enum class Order
    {
        Hall,
        Managed
    };
    std::vector<UIAllianceMemberItemInfo> GetAllMembers(Order order) const;
    Outcome<Answer> ReqAllianceData();
    Outcome<Answer> ConfirmMembership(); // leads out of the alliance's screens if the player isn't a member any more
    void UpdateAllianceDetails(proto::AllianceDetail detail);
    inline static Event<> OnAllianceUpdate; // also raised when the player joins or leaves an alliance

    // ---- looking for one
    const std::vector<proto::AllianceBrief>& GetJoinList() const { return m_allianceList; }
    Outcome<Answer> JoinViewOpened();                                    // asks for what is to be shown first
    Outcome<Answer> Search(const std::string& name, bool exact = false); // without a name: all
    Outcome<Answer> JoinAlliance(std::int64_t id);
    void WithdrawAlliance(std::int64_t id);
    bool CreateAlliance(const proto::AllianceBrief& wish); // name, declaration, country, logo and type
    static void OpenAllianceJoinWithSearch(const std::string& name);
    inline static Event<> OnAllianceJoinUpdate;
    std::string InitialSearchWord; // search word with which the list opens next

    // ---- what members do
    Process KickMember(std::string userId); // asks first
    Outcome<Answer> PromoteMember(std::string_view userId);
    Outcome<Answer> DemoteMember(std::string_view userId);
    Process PassLeader(std::string userId); // asks first
    Process Leave();
    Process Disband();
    void ModifySettingReq(const proto::AllianceDetail& wish);
    inline static Event<> OnSettingRsp;

    const std::vector<proto::AllianceApplicationInfo>& GetApplicationList() const { return m_applicationList; }
    Outcome<Answer> ReqApplicationData();
    Process Decide(std::string userId, bool accept); // asks before it refuses
    inline static Event<> OnApplicationDataReady;

    // ---- its standing, its log, its cries
    Outcome<Answer> SendAllianceRankReq();
    const std::vector<proto::AllianceLeaderBoardEntry>& GetRankList() const { return m_leaderBoard; }
    void ForgetRanking() { m_leaderBoard.clear(); } // the next request asks the server again
    void ShowAllianceRankRuleInfo() const;
    inline static Event<> OnAllianceRankDataReady;
    Outcome<Answer> SendAllianceTransactionReq();
    const std::vector<proto::AllianceRecordInfo>& GetTransactionRecordList() const { return m_deeds; }
    inline static Event<> OnTransactionRecords;
    void RecruitAllies(); // opens the dialog, or says how long to wait
    bool Recruit(const std::string& cry);
    bool MayHaveCommunity() const; // whether it has enough members and is one of the best hundred
    void RequestCommunity();

    // ---- pictures and lands to choose from
    static const AllianceLogoInfo* GetLogoStr(int index);
    static std::string GetLogoIcon(int index);                 // empty for an unknown one
    static std::vector<int> GetLogoList(std::string_view tag); // "ICON" or "FLAG"
    static std::vector<std::string> GetCountryList();

    void Close();           // forgets what it knows
    static void BeKicked(); // leaves the alliance's screens for the city
    void Changed(const proto::PushEvent& push);

    // ---- answers of the server
    void HandleAllianceListRsp(const proto::MsgAllianceListRsp* answer, proto::ErrorCode error);
    void HandleAllianceFindRsp(const proto::MsgAllianceFindRsp& answer);
    void HandleAllianceCreateRsp(const proto::MsgAllianceCreateRsp& answer);
    void HandleAllianceJoinRsp(const proto::MsgAllianceJoinRsp& answer);
    void HandleAllianceWithdrawRsp(const proto::MsgAllianceWithdrawRsp& answer);
    void HandleAllianceQuitRsp();
    void HandleAllianceDismissRsp();
    void HandleAllianceDetailRsp(const proto::MsgAllianceDetailRsp* answer, proto::ErrorCode error);
    void HandleAllianceInfoRsp(const proto::MsgAllianceDetailRsp* answer, proto::ErrorCode error);
    void HandleAllianceKickRsp(const proto::MsgAllianceKickRsp& answer);
    void HandleAllianceRepositionRsp(const proto::MsgAllianceRepositionRsp& answer);
    void HandleAllianceApplicationsRsp(const proto::MsgAllianceApplicationsRsp& answer);
    void HandleAllianceApplicationOpRsp(const proto::MsgAllianceApplicationOpRsp& answer);
    void HandleAllianceChangeSettingRsp(const proto::MsgAllianceChangeSettingRsp& answer);
    void HandleAllianceLeaderBoardRsp(const proto::MsgAllianceLeaderBoardRsp& answer);
    void HandleAllianceCommunityRsp(const proto::MsgAlliaceCommunityRsp& answer);
    void HandleAllianceTransactionRsp(const proto::MsgAllianceTransactionRecordRsp& answer);

private:
    proto::AllianceMember* Find(std::string_view userId);
    void SetApplied(std::int64_t id, bool applied);
    void Left();

    std::optional<proto::AllianceDetail> m_alliance;
    std::vector<proto::AllianceBrief> m_allianceList;
    std::vector<proto::AllianceApplicationInfo> m_applicationList;
    std::vector<proto::AllianceLeaderBoardEntry> m_leaderBoard;
    std::vector<proto::AllianceRecordInfo> m_deeds;
    int m_alliancePower = -1;
    Pending m_asking, m_list, m_deed, m_rank, m_farewell;
};

} // namespace kelmor
