#include "alliance/AllianceGuardians.h"
#include "alliance/AllianceMgr.h"
#include "support/PlayerTest.h"

// Rules that the client applies without the server.
namespace kelmor
{
namespace
{

class AllianceRulesTest : public PlayerTest
{
protected:
    static AllianceMember Member(std::string name, AlliancePosition position, int secondsAgo, int level = 10)
    {
        return {.userId = name,
                .name = name,
                .level = level,
                .position = position,
                .activeTime = KUtility::NowMilliSec() - secondsAgo * 1000LL};
    }
    static std::vector<std::string> Names(AllianceMgr::Order order)
    {
        std::vector<std::string> names;
        for (const UIAllianceMemberItemInfo& info : AllianceMgr::Instance().GetAllMembers(order)) names.push_back(info.Key());
        return names;
    }
};

TEST_F(AllianceRulesTest, WhoIsThereStandsFirstAndTheOrdersTurnRound)
{
    AllianceMgr::Instance().UpdateAllianceDetails(
        {.allianceId = 7,
         .name = "Night Watch",
         .members = {Member("old", AlliancePosMember, 9 * 86'400), Member("here", AlliancePosMember, 60),
                     Member("late", AlliancePosLeader, 61), Member("me", AlliancePosOfficer, 4000)}});
    EXPECT_THAT(Names(AllianceMgr::Order::Hall), ElementsAre("me", "here", "late", "old"));
    EXPECT_THAT(Names(AllianceMgr::Order::Managed), ElementsAre("me", "here", "old", "late"));
    EXPECT_EQ(Me().allianceId, 7);
    EXPECT_EQ(Me().AllianceName(), "Night Watch");
}

TEST_F(AllianceRulesTest, ARankMayDoWhatItsRowSays)
{
    using enum AllianceDeed;
    struct Case
    {
        AlliancePosition me, other;
        std::vector<AllianceDeed> allowed;
    };
    const std::vector<AllianceDeed> all{Kick, Promote, Demote, PassLead, WriteTo};
    for (const Case& row : {Case{AlliancePosLeader, AlliancePosMember, {Kick, Promote, PassLead, WriteTo}},
                            Case{AlliancePosLeader, AlliancePosOfficer, {Kick, Demote, PassLead, WriteTo}},
                            Case{AlliancePosOfficer, AlliancePosMember, {Kick}},
                            Case{AlliancePosOfficer, AlliancePosOfficer, {}}, Case{AlliancePosMember, AlliancePosMember, {}}})
        for (const AllianceDeed deed : all)
            EXPECT_EQ(May(row.me, deed, row.other), std::ranges::count(row.allowed, deed) == 1) << int(row.me) << int(deed);
    AllianceMgr::Instance().UpdateAllianceDetails({.allianceId = 7, .members = {Member("me", AlliancePosLeader, 0)}});
    EXPECT_FALSE(AllianceMgr::Instance().May(Kick, "me")) << "nobody does it to himself";
}

TEST_F(AllianceRulesTest, GuardiansEarnByTheHour)
{
    Configure({{"AllianceGuardianIncomePerHour", "10"}});
    const auto earned = [](int seconds) {
        return AllianceGuardians::GuardIncome({.time = KUtility::NowMilliSec() - seconds * 1000LL});
    };
    EXPECT_EQ(earned(3599), 0);
    EXPECT_EQ(earned(7199), 10);
}

TEST_F(AllianceRulesTest, OneApplicationAtATime)
{
    AllianceMgr& alliances = AllianceMgr::Instance();
    Hear<MSG_ALLIANCE_LIST_RSP>({.alliances = {{.allianceId = 1, .applied = true}, {.allianceId = 2}}});
    alliances.JoinAlliance(2);
    EXPECT_THAT(voice.Boxes(), ElementsAre("ALLIANCE/ALREADY_APPLIED"));
    Hear<MSG_ALLIANCE_WITHDRAW_RSP>({.allianceId = 1});
    EXPECT_FALSE(alliances.GetJoinList().front().applied);
}

} // namespace
} // namespace kelmor
