#include "alliance/AllianceGuardians.h"
#include "alliance/AllianceMgr.h"
#include "alliance/war/AllianceWarMgr.h"

#include "battle/team/HireableGuardians.h"
#include "core/Ask.h"
#include "core/Nodes.h"
#include "core/Refuse.h"
#include "core/WorldNotice.h"
#include "engine/Find.h"
#include "platform/Trace.h"
#include "player/PlayerMgr.h"
#include "proto/player.pb.h"
#include "ui/GameUI.h"

// Handles the server's messages about alliances.
namespace kelmor
{

using namespace proto;

namespace
{
constexpr const char *kMain = "Alliance", *kJoin = "AllianceJoin";

// Opens the place directly from the city, so that going back doesn't lead to outdated screens.
void GoTo(ContextNodeType place, const std::string& context = "")
{
    SwitchTo(ContextNodeType::Manor, {key::IgnoreIdle = true, key::Ignore = true});
    SwitchIn(place, {key::IgnoreIdle = true, key::BI = context});
}

void SetMembership(std::int64_t id, std::string_view name)
{
    Player& me = Me();
    if (me.allianceId == id && me.AllianceName() == name) return;
    me.allianceId = id;
    me.SetAllianceName(name);
    Player::OnPlayerDataChanged(me);
}

void TellTheOthers(const std::string& key, std::string_view name, int level)
{
    if (WorldChat::s_current)
        WorldChat::s_current->SendToAlliance("#LOC_" + key + "#" + PlainField(name) + "$" + std::to_string(level));
}
void TellTheOthers(const std::string& key) { TellTheOthers(key, Me().Name(), Me().Level()); }

void CountJoined(std::int64_t id) { Trace("player_alliance_joined", {{"alliance_id", std::to_string(id)}}); }
} // namespace

void AllianceMgr::UpdateAllianceDetails(AllianceDetail detail)
{
    const std::int64_t before = m_alliance ? m_alliance->allianceId : 0;
    if (before != detail.allianceId) Close();
    m_alliance = std::move(detail);
    const std::string own = Me().UserId();
    for (const AllianceMember& member : m_alliance->members) {
        if (member.userId == own) continue;
        IdNameMapping card{.userId = member.userId,
                           .userName = member.name,
                           .level = member.level,
                           .allianceName = m_alliance->name,
                           .portrait = member.portrait,
                           .portraitFrame = member.portraitFrame,
                           .beLikedTwice = member.beLikedTwice};
        PlayerMgr::Instance().UpdateIdNameCache(card);
    }
    SetMembership(m_alliance->allianceId, m_alliance->name);
    AllianceWarMgr& wars = AllianceWarMgr::Instance();
    if (m_alliance->warInfo->state == AllianceWarInProcess && wars.Info().state != AllianceWarInProcess) wars.RequestWarInfo();
    OnAllianceUpdate();
}

void AllianceMgr::Left()
{
    Close();
    HireableGuardians::Clear();
    AllianceGuardians::Instance().Clear();
    Me().allianceWarStart = false;
    SetMembership(0, "");
    OnAllianceUpdate();
}

// ---- joining

void AllianceMgr::HandleAllianceListRsp(const MsgAllianceListRsp* answer, ErrorCode error)
{
    if (error == ALLIANCE_ALREADY_IN) {
        Close();
        if (!isInAlliance()) return static_cast<void>(Send<MSG_ALLIANCE_INFO_REQ>()); // the answer opens the hall
        if (GameUI::CurrentScreen() == kJoin) GoTo(ContextNodeType::AllianceMain);
        return;
    }
    if (answer) {
        m_allianceList = answer->alliances;
        OnAllianceJoinUpdate();
    }
    if (error != NONE) Toast(ErrorText(error), MessageType::Error);
}

void AllianceMgr::HandleAllianceFindRsp(const MsgAllianceFindRsp& answer)
{
    if (answer.alliances.empty()) {
        Toast("ALLIANCE/NOBODY_FOUND", MessageType::Warning);
        if (m_allianceList.empty()) Search({}); // nothing else would ever be shown
        return;
    }
    m_allianceList = answer.alliances;
    OnAllianceJoinUpdate();
}

void AllianceMgr::HandleAllianceCreateRsp(const MsgAllianceCreateRsp& answer)
{
    UpdateAllianceDetails(answer.alliance);
    CountJoined(answer.alliance->allianceId);
    if (GameUI::CurrentScreen() == kJoin) GoTo(ContextNodeType::AllianceMain, "alliance_create_rsp");
}

void AllianceMgr::HandleAllianceJoinRsp(const MsgAllianceJoinRsp& answer)
{
    if (!answer.alliance.Has()) return SetApplied(answer.allianceId, true);
    UpdateAllianceDetails(answer.alliance);
    TellTheOthers("ALLIANCE/MSG_JOIN");
    CountJoined(answer.alliance->allianceId);
    if (GameUI::CurrentScreen() == kJoin) GoTo(ContextNodeType::AllianceMain);
}

void AllianceMgr::HandleAllianceWithdrawRsp(const MsgAllianceWithdrawRsp& answer) { SetApplied(answer.allianceId, false); }

void AllianceMgr::SetApplied(std::int64_t id, bool applied)
{
    for (AllianceBrief& brief : m_allianceList)
        if (brief.allianceId == id) brief.applied = applied;
    OnAllianceJoinUpdate();
}

// ---- leaving

void AllianceMgr::HandleAllianceQuitRsp()
{
    TellTheOthers("ALLIANCE/MSG_LEAVE");
    Left();
    if (GameUI::CurrentScreen() == kMain) GoTo(ContextNodeType::AllianceJoin, "leave success");
}

void AllianceMgr::HandleAllianceDismissRsp()
{
    Trace("player_alliance_quit", {{"alliance_id", std::to_string(Me().allianceId)}});
    Left();
    if (GameUI::CurrentScreen() == kMain) SwitchOut();
}

void AllianceMgr::BeKicked()
{
    static constexpr std::array kScreens{kMain,
                                         "AllianceWarMap",
                                         "AllianceWarNodeOverView",
                                         "BattleAllianceWarEditTeam",
                                         "AllianceRaidSetup",
                                         "AllianceRaidEditTeam"};
    if (!Contains(kScreens, GameUI::CurrentScreen())) return;
    SwitchTo(ContextNodeType::Manor, {key::IgnoreIdle = true});
}

// The player was accepted or removed; the message has already been shown.
void AllianceMgr::Changed(const PushEvent& push)
{
    if (!push.allianceId.Has()) return;
    if (push.allianceId > 0) return static_cast<void>(Send<MSG_ALLIANCE_INFO_REQ>());
    Left();
    BeKicked();
}

// ---- the player's own

void AllianceMgr::HandleAllianceDetailRsp(const MsgAllianceDetailRsp* answer, ErrorCode error)
{
    if (error == ALLIANCE_NOT_MEMBER) {
        const bool isNews = isInAlliance(); // otherwise the player has already been informed
        Left();
        if (isNews && GameModes::Current() == GAMEMODE_MANOR) GoTo(ContextNodeType::AllianceJoin);
        return;
    }
    if (answer && answer->alliance.Has()) UpdateAllianceDetails(answer->alliance);
    if (error != NONE) Toast(ErrorText(error), MessageType::Error);
}

void AllianceMgr::HandleAllianceInfoRsp(const MsgAllianceDetailRsp* answer, ErrorCode error)
{
    const bool isNews = !m_alliance; // an application was accepted
    if (answer && answer->alliance.Has()) UpdateAllianceDetails(answer->alliance);
    if (isNews && m_alliance && GameUI::CurrentScreen() == kJoin) GoTo(ContextNodeType::AllianceMain);
    if (error == ALLIANCE_NOT_MEMBER && isInAlliance()) {
        Left();
        BeKicked();
    }
    if (error != NONE && error != ALLIANCE_NOT_MEMBER) Toast(ErrorText(error), MessageType::Error);
}

void AllianceMgr::HandleAllianceKickRsp(const MsgAllianceKickRsp& answer)
{
    const std::string id(answer.userId);
    TellTheOthers("ALLIANCE/MSG_LEAVE", PlayerMgr::Instance().GetNameById(id), PlayerMgr::Instance().GetLevelById(id));
    if (WorldChat::s_current) WorldChat::s_current->SendTo(id, "QuitAlliance#LOC_ALLIANCE/MSG_KICK");
    if (m_alliance) std::erase_if(m_alliance->members, [&](const AllianceMember& member) { return member.userId == id; });
    OnAllianceUpdate();
}

void AllianceMgr::HandleAllianceRepositionRsp(const MsgAllianceRepositionRsp& answer)
{
    AllianceMember* member = Find(answer.userId);
    if (!member) return;
    member->position = answer.newPosition;
    AllianceMember* me = Find(Me().UserId());
    if (me && me != member && answer.newPosition == AlliancePosLeader) me->position = AlliancePosOfficer;
    OnAllianceUpdate();
}

void AllianceMgr::HandleAllianceApplicationsRsp(const MsgAllianceApplicationsRsp& answer)
{
    m_applicationList = answer.applications;
    if (m_alliance) m_alliance->applications = static_cast<int>(m_applicationList.size());
    OnApplicationDataReady();
}

void AllianceMgr::HandleAllianceApplicationOpRsp(const MsgAllianceApplicationOpRsp& answer)
{
    if (answer.accepted && answer.member.Has()) {
        if (m_alliance && !GetMember(answer.member->userId)) m_alliance->members.push_back(answer.member);
        TellTheOthers("ALLIANCE/MSG_JOIN", answer.member->name, answer.member->level);
    }
    const auto decided = std::erase_if(m_applicationList, [&](const AllianceApplicationInfo& application) {
        return application.userId == answer.userId.Get();
    });
    if (m_alliance) m_alliance->applications -= static_cast<int>(decided);
    OnApplicationDataReady();
    OnAllianceUpdate();
}

void AllianceMgr::HandleAllianceChangeSettingRsp(const MsgAllianceChangeSettingRsp& answer)
{
    if (!m_alliance) return;
    const auto take = [](auto& own, const auto& told) {
        if (told.Has()) own = told;
    };
    take(m_alliance->type, answer.type);
    take(m_alliance->logo, answer.logo);
    take(m_alliance->country, answer.country);
    take(m_alliance->levelReq, answer.levelReq);
    take(m_alliance->ratingReq, answer.ratingReq);
    take(m_alliance->declaration, answer.declaration);
    take(m_alliance->notice, answer.notice);
    take(m_alliance->name, answer.name);
    take(m_alliance->nameResetCount, answer.nameResetCount);
    SetMembership(m_alliance->allianceId, m_alliance->name);
    if (!m_leaderBoard.empty()) m_rank.Join<MSG_ALLIANCE_LEADER_BOARD_REQ>(); // shows the name and the sign
    OnSettingRsp();
    OnAllianceUpdate();
}

// ---- its standing and its log

void AllianceMgr::HandleAllianceLeaderBoardRsp(const MsgAllianceLeaderBoardRsp& answer)
{
    m_leaderBoard = answer.allianceLeaderBoard;
    m_alliancePower = answer.conquerPower;
    OnAllianceRankDataReady();
}

void AllianceMgr::HandleAllianceCommunityRsp(const MsgAlliaceCommunityRsp& answer)
{
    if (!m_alliance || answer.allienceId != m_alliance->allianceId) return; // the player has changed the alliance meanwhile
    m_alliance->bCommunityRequested = answer.bRequested;
    Notice("ALLIANCE_COMMUNITY_REQ_TITLE", "ALLIANCE_COMMUNITY_REQ_CONTENT");
    OnAllianceUpdate();
}

void AllianceMgr::HandleAllianceTransactionRsp(const MsgAllianceTransactionRecordRsp& answer)
{
    m_deeds = answer.transactions;
    OnTransactionRecords();
}

} // namespace kelmor
