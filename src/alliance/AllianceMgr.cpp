#include "alliance/AllianceMgr.h"

#include "config/Configurations.h"
#include "config/Friendly.h"
#include "config/ServerTime.h"
#include "config/SheetTable.h"
#include "core/Ask.h"
#include "core/Nodes.h"
#include "core/WorldNotice.h"
#include "engine/Find.h"
#include "engine/Text.h"
#include "player/Player.h"
#include "player/Price.h"
#include "ui/GameUI.h"
#include "ui/Prompts.h"
#include "ui/UIUtility.h"

#include <algorithm>

// Data of alliances and the player's requests. AllianceAnswers.cpp handles the answers.
namespace kelmor
{

using namespace proto;

namespace
{
const Setting<int> kMaxMember{"Alliance Max Member", 0}, kCreateCost{"Alliance Create Cost", 0},
    kActiveMinutes{"AllianceMemberActiveTime", 4320}, kRecruitInterval{"RecruitIntervalTime", 300},
    kCommunityLimit{"AllianceCommuniyLimit", 0};
const Setting<std::string> kLocalOverride{"LocalOverride", ""};

SheetTable<AllianceLogoInfo> s_logos{"AllianceLogoInfo", &DescribeLogo};
SheetTable<CountryInfo> s_countries{"CountryInfo", &DescribeCountry, {.repeated = Repeated::Collect}};

void ExplainMembership() { Notice("ALLIANCE/ALREADY_IN_TITLE", "ALLIANCE/ALREADY_IN", {.yes = "TRANSFER/CONFIRM"}); }

int SecondsSince(std::int64_t milliseconds) { return static_cast<int>((KUtility::NowMilliSec() - milliseconds) / 1000); }
} // namespace

// ---- the player's own

bool AllianceMgr::isInAlliance() { return Me().allianceId > 0; }
int AllianceMgr::maxMember() { return kMaxMember; }
int AllianceMgr::createCost() { return kCreateCost; }

AllianceMember* AllianceMgr::Find(std::string_view userId)
{
    if (!m_alliance) return nullptr;
    return FindIn(m_alliance->members, userId, &AllianceMember::userId);
}
const AllianceMember* AllianceMgr::GetMember(std::string_view userId) const
{
    return const_cast<AllianceMgr*>(this)->Find(userId);
}
const AllianceMember* AllianceMgr::OwnMember() const { return GetMember(Me().UserId()); }

int AllianceMgr::GetActiveMemberCount() const
{
    if (!m_alliance) return 0;
    return static_cast<int>(std::ranges::count_if(m_alliance->members, [](const AllianceMember& member) {
        return member.activeTime.Has() && SecondsSince(member.activeTime) / 60 < kActiveMinutes;
    }));
}

bool AllianceMgr::May(AllianceDeed deed) const
{
    const AllianceMember* me = OwnMember();
    return me && kelmor::May(me->position, deed);
}
bool AllianceMgr::May(AllianceDeed deed, std::string_view userId) const
{
    const AllianceMember *me = OwnMember(), *other = GetMember(userId);
    return me && other && me != other && kelmor::May(me->position, deed, other->position);
}

std::vector<UIAllianceMemberItemInfo> AllianceMgr::GetAllMembers(Order order) const
{
    std::vector<UIAllianceMemberItemInfo> members;
    if (!m_alliance) return members;
    const AllianceMember* me = OwnMember();
    for (const AllianceMember& member : m_alliance->members)
        members.push_back({member, SecondsSince(member.activeTime), &member == me});
    std::ranges::stable_sort(members, [&](const UIAllianceMemberItemInfo& one, const UIAllianceMemberItemInfo& other) {
        const auto place = [&](const UIAllianceMemberItemInfo& info) {
            return order == Order::Hall
                       ? std::tuple(!info.isOwner, !info.isOnline(), info.isOnline() ? 0 : info.lastLoginTime, 0, 0)
                       : std::tuple(false, !info.isOnline(), -info.lastLoginTime, int(info.member.position),
                                    -info.member.level);
        };
        return place(one) < place(other);
    });
    return members;
}

Outcome<Answer> AllianceMgr::ReqAllianceData() { return m_asking.Join<MSG_ALLIANCE_DETAIL_REQ>(); }
Outcome<Answer> AllianceMgr::ConfirmMembership() { return m_asking.Join<MSG_ALLIANCE_INFO_REQ>(); }

void AllianceMgr::Close()
{
    m_alliance.reset();
    m_allianceList.clear();
    m_applicationList.clear();
    m_leaderBoard.clear();
}

// ---- looking for one

Outcome<Answer> AllianceMgr::JoinViewOpened()
{
    const bool isExact = !InitialSearchWord.empty();
    return Search(std::exchange(InitialSearchWord, {}), isExact);
}

Outcome<Answer> AllianceMgr::Search(const std::string& name, bool exact)
{
    if (name.empty() && isInAlliance()) return {}; // the server would lead the player to the own hall
    if (name.empty()) return m_list.Join<MSG_ALLIANCE_LIST_REQ>();
    return m_list.Join<MSG_ALLIANCE_FIND_REQ>({.name = name, .exact = exact});
}

Outcome<Answer> AllianceMgr::JoinAlliance(std::int64_t id)
{
    if (isInAlliance())
        ExplainMembership();
    else if (std::ranges::any_of(m_allianceList, [](const AllianceBrief& one) { return one.applied.Get(); }))
        Notice({}, "ALLIANCE/ALREADY_APPLIED");
    else
        return m_deed.Call<MSG_ALLIANCE_JOIN_REQ>({.allianceId = id});
    return {};
}

void AllianceMgr::WithdrawAlliance(std::int64_t id)
{
    if (!isInAlliance()) m_deed.Call<MSG_ALLIANCE_WITHDRAW_REQ>({.allianceId = id});
}

bool AllianceMgr::CreateAlliance(const AllianceBrief& wish)
{
    if (Length16(wish.name) > MAX_ALLIANCE_NAME_LENGTH || Length16(wish.declaration) > MAX_ALLIANCE_DECLARATION_LENGTH ||
        Length16(wish.country) > MAX_ALLIANCE_COUNTRY_LENGTH)
        return false;
    if (!Afford({GameGemCurrency, createCost()})) return false;
    m_deed.Call<MSG_ALLIANCE_CREATE_REQ>(
        {.name = wish.name, .logo = wish.logo, .country = wish.country, .type = wish.type, .declaration = wish.declaration});
    return true;
}

void AllianceMgr::OpenAllianceJoinWithSearch(const std::string& name)
{
    Instance().InitialSearchWord = name;
    SwitchIn(ContextNodeType::AllianceJoin, {key::Snapshot = Passby(Instance())}); // members may look at other alliances
}

// ---- what members do

Process AllianceMgr::KickMember(std::string userId)
{
    const AllianceMember* member = GetMember(userId);
    const auto turn = m_farewell.Take();
    if (!turn || !member) co_return;
    const std::string name(member->name);
    if (!co_await Ask({"ALLIANCE/KICK_TITLE", {name}}, {"ALLIANCE/TURNED_AWAY", {name}})) co_return;
    if (GetMember(userId)) co_await m_deed.Join<MSG_ALLIANCE_KICK_REQ>({.userId = userId});
}
Outcome<Answer> AllianceMgr::PromoteMember(std::string_view userId)
{
    return m_deed.Join<MSG_ALLIANCE_REPOSITION_REQ>({.userId = userId, .promote = true});
}
Outcome<Answer> AllianceMgr::DemoteMember(std::string_view userId)
{
    return m_deed.Join<MSG_ALLIANCE_REPOSITION_REQ>({.userId = userId, .promote = false});
}

Process AllianceMgr::PassLeader(std::string userId)
{
    const auto turn = m_deed.Take();
    const AllianceMember* heir = GetMember(userId);
    if (!turn || !heir) co_return;
    if (!co_await Ask("ALLIANCE/PASS_LEADER_TITLE", {"ALLIANCE/PASS_LEADER_CONTENT", {std::string(heir->name)}})) co_return;
    if (GetMember(userId))
        co_await m_deed.Call<MSG_ALLIANCE_REPOSITION_REQ>({.userId = userId, .promote = true, .position = AlliancePosLeader});
}

Process AllianceMgr::Leave()
{
    const AllianceMember* me = OwnMember();
    const auto turn = m_deed.Take();
    if (!me || !turn) co_return;
    if (me->position == AlliancePosLeader) {
        Notice("ALLIANCE/LEADER_LEAVE_TITLE", "ALLIANCE/LEADER_LEAVE_CONTENT");
        co_return;
    }
    if (co_await Ask("ALLIANCE/LEAVE_TITLE", "ALLIANCE/LEAVE_CONTENT")) co_await m_deed.Call<MSG_ALLIANCE_QUIT_REQ>();
}

Process AllianceMgr::Disband()
{
    const auto turn = m_deed.Take();
    if (turn && co_await Ask("ALLIANCE/DISBAND_TITLE", "ALLIANCE/DISBAND_CONTENT", {.redYes = true}))
        co_await m_deed.Call<MSG_ALLIANCE_DISMISS_REQ>();
}

void AllianceMgr::ModifySettingReq(const AllianceDetail& wish)
{
    m_deed.Call<MSG_ALLIANCE_CHANGE_SETTING_REQ>({.type = wish.type,
                                                  .logo = wish.logo,
                                                  .country = wish.country,
                                                  .levelReq = wish.levelReq,
                                                  .ratingReq = wish.ratingReq,
                                                  .declaration = wish.declaration,
                                                  .notice = wish.notice,
                                                  .name = wish.name});
}

Outcome<Answer> AllianceMgr::ReqApplicationData() { return m_list.Join<MSG_ALLIANCE_APPLICATIONS_REQ>(); }

Process AllianceMgr::Decide(std::string userId, bool accept)
{
    const auto* applicant = FindIn(m_applicationList, userId, &AllianceApplicationInfo::userId);
    if (!applicant) co_return;
    if (!accept) {
        const std::string name(applicant->name);
        const auto turn = m_farewell.Take();
        if (!turn || !co_await Ask({"ALLIANCE/REFUSE_TITLE", {name}}, {"ALLIANCE/TURNED_AWAY", {name}})) co_return;
    }
    co_await m_deed.Join<MSG_ALLIANCE_APPLICATION_OP_REQ>({.userId = userId, .accepted = accept});
}

// ---- its standing, its log, its cries

Outcome<Answer> AllianceMgr::SendAllianceRankReq()
{
    if (m_leaderBoard.empty()) return m_rank.Join<MSG_ALLIANCE_LEADER_BOARD_REQ>();
    OnAllianceRankDataReady();
    return {};
}

void AllianceMgr::ShowAllianceRankRuleInfo() const
{
    Text power = m_alliancePower > 0 ? Text("RULE/ALLIANCE_EXTRA_CONTENT", {UIUtility::NumFormat(m_alliancePower)}) : Text();
    ShowRule({.title = "RULE/ALLIANCE_RANK_TITLE", .content = "RULE/ALLIANCE_RANK_CONTENT", .extra = std::move(power)});
}

Outcome<Answer> AllianceMgr::SendAllianceTransactionReq() { return m_rank.Join<MSG_ALLIANCE_TRANSACTION_RECORD_REQ>(); }

void AllianceMgr::RecruitAllies()
{
    if (m_alliance && m_alliance->type == AT_CLOSE)
        return static_cast<void>(Notice("INVITE/ALLIANCE_TYPE_CLOSE_TITLE", "INVITE/ALLIANCE_TYPE_CLOSE_CONTENT"));
    const int left = Me().lastRecruitTime + kRecruitInterval - KUtility::NowSecond();
    if (left <= 0) return static_cast<void>(GameUI::OpenDialog("RecruitNewAllies"));
    MessageBoxTop({.title = "ALLIANCE/ALREADY_RECRUIT_TITLE",
                   .content = {"ALLIANCE/ALREADY_RECRUIT_CONTENT", {KUtility::GetFriendlyTimeString(left)}},
                   .confirmText = "CONFIRM"});
}

// The waiting time for the next advertisement only begins if the message could be sent.
bool AllianceMgr::Recruit(const std::string& cry)
{
    if (!m_alliance) return false;
    if (!WorldChat::s_current) {
        Toast("ALLIANCE/NOBODY_HEARS", MessageType::Warning);
        return false;
    }
    const char* const door = m_alliance->type == AT_OPEN ? "J" : m_alliance->type == AT_APPLICATION ? "A" : "";
    if (!WorldChat::s_current->Share(ContructData("recruit", {cry, door, std::string(m_alliance->name)}), false)) return false;
    Me().lastRecruitTime = KUtility::NowSecond();
    Send<MSG_ALLIANCE_RECRUIT_REQ>({.lastRecruitTime = Me().lastRecruitTime});
    return true;
}

bool AllianceMgr::MayHaveCommunity() const
{
    return m_alliance && GetMemberCount() >= kCommunityLimit && m_alliance->rankTop100;
}
void AllianceMgr::RequestCommunity()
{
    if (!m_alliance) return;
    if (!MayHaveCommunity()) return Toast("ALLIANCE_COMMUNITY", MessageType::Warning);
    m_deed.Call<MSG_ALLIANCE_COMMUNITY_REQ>({.allienceId = m_alliance->allianceId});
}

// ---- pictures and lands

const AllianceLogoInfo* AllianceMgr::GetLogoStr(int index) { return s_logos.Find(index); }
std::string AllianceMgr::GetLogoIcon(int index)
{
    const AllianceLogoInfo* logo = GetLogoStr(index);
    return logo ? logo->icon : "";
}

std::vector<int> AllianceMgr::GetLogoList(std::string_view tag)
{
    std::vector<const AllianceLogoInfo*> logos;
    for (const AllianceLogoInfo& logo : s_logos)
        if (!tag.empty() && logo.tag.find(tag) != logo.tag.npos) logos.push_back(&logo);
    if (!kLocalOverride->empty())
        std::ranges::stable_sort(
            logos, {}, [](const AllianceLogoInfo* logo) { return std::pair(logo->FifaWorldCup == 0, logo->FifaWorldCup); });
    std::vector<int> indices;
    for (const AllianceLogoInfo* logo : logos) indices.push_back(logo->index);
    return indices;
}

std::vector<std::string> AllianceMgr::GetCountryList()
{
    std::vector<std::string> countries;
    for (const CountryInfo& row : s_countries) countries.push_back(row.country);
    return countries;
}

} // namespace kelmor
