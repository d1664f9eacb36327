#include "alliance/AlliancePanels.h"

#include "config/Configurations.h"
#include "core/Ask.h"
#include "core/WorldNotice.h"
#include "engine/Preferences.h"
#include "engine/draw/Markup.h"
#include "modes/arena/PvpMgr.h"
#include "player/PlayerMgr.h"
#include "social/PeekMgr.h"
#include "ui/GameUI.h"
#include "ui/Shortcuts.h"
#include "ui/TextInput.h"
#include "ui/hud/GameUICommon.h"

#include <fmt/format.h>

namespace kelmor
{

using namespace proto;

namespace
{
constexpr const char* kMailEditor = "MailEdit";

// Where the device keeps the alliance's last call for members.
std::string CryKey() { return "RecruitNotice" + std::to_string(Me().allianceId); }

Text CountOf(const AllianceMgr& alliances)
{
    return Text::Ready(fmt::format("{}/{}", alliances.GetMemberCount(), AllianceMgr::maxMember()));
}

void Write(const AllianceMember& member, const std::string& context)
{
    OpenMailEdit({.toUserId = std::string(member.userId), .receiverStr = std::string(member.name)}, context);
}
} // namespace

// ---- what may be done

void UIAllianceManageMenu::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle>();
    type.Text<&Self::labelTitle>("ALLIANCE/MANAGE");
    type.Button<&Self::btnApplications>(&Self::ShowApplications);
    type.Button<&Self::btnMembers>(&Self::ShowMembers);
    type.Text<&Self::btnMembers>("ALLIANCE/MEMBERS");
    type.Button<&Self::btnSettings>(&Self::ShowSettings);
    type.Text<&Self::btnSettings>("ALLIANCE/SETTINGS");
    type.Button<&Self::btnMail>(&Self::WriteToAll);
    type.Text<&Self::btnMail>("ALLIANCE/WRITE_TO_ALL");
    type.Button<&Self::btnRecord>(&Self::ShowRecords);
    type.Text<&Self::btnRecord>("ALLIANCE/RECORD_TITLE");
    type.Button<&Self::btnLeave>(&Self::Part);
    type.Text<&Self::btnLeave>("ALLIANCE/LEAVE");
    type.Button<&Self::btnDisband>(&Self::Disband);
    type.Text<&Self::btnDisband>("ALLIANCE/DISBAND");
    type.Button<&Self::btnClose>(&Self::Leave);
}

void UIAllianceManageMenu::Fill(AllianceMgr& alliances)
{
    const int waiting = alliances.Applications();
    btnApplications->SetText(waiting > 0 ? Text("ALLIANCE/APPLICATIONS_COUNT", {std::to_string(waiting)})
                                         : Text("ALLIANCE/APPLICATIONS"));
    btnApplications->SetClickable(waiting > 0 && alliances.May(AllianceDeed::Accept));
    btnMembers->SetClickable(alliances.May(AllianceDeed::Manage));
    btnSettings->SetClickable(alliances.May(AllianceDeed::Change));
    btnMail->SetClickable(alliances.May(AllianceDeed::WriteToAll));
    btnMail->GetObject().SetActive(Dialogs::Has(kMailEditor));
    static const Setting<bool> kHasRecords{"AllianceRecordEnable", false};
    btnRecord->SetClickable(kHasRecords && alliances.May(AllianceDeed::ReadDeeds));
    const bool isAlone = alliances.GetMemberCount() <= 1 && alliances.May(AllianceDeed::Disband);
    btnDisband->GetObject().SetActive(isAlone);
    btnLeave->GetObject().SetActive(!isAlone);
}

void UIAllianceManageMenu::Open(const std::string& dialog)
{
    Leave();
    GameUI::OpenDialog(dialog);
}

void UIAllianceManageMenu::WriteToAll()
{
    Leave();
    OpenMailEdit({.receiverStr = Text("ALLIANCE/MAIL_TO_ALL").Shown(), .ToGroup = true}, "alliance_manage_menu_message");
}

void UIAllianceManageMenu::Part()
{
    Leave();
    AllianceMgr::Instance().Leave();
}

void UIAllianceManageMenu::Disband()
{
    Leave();
    AllianceMgr::Instance().Disband();
}

// ---- members

void UIAllianceManageMemberPanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::memberCount, &Self::memberRoot>();
    type.Text<&Self::labelTitle>("ALLIANCE/MEMBERS");
    type.Button<&Self::btnClose>(&Self::Leave);
    type.On(ShowMemberMenu_, &Self::HandleMemberItemClick);
}

void UIAllianceManageMemberPanel::Fill(AllianceMgr& alliances)
{
    memberCount->SetText(CountOf(alliances));
    memberRoot.Show(alliances.GetAllMembers(AllianceMgr::Order::Managed), {.keepPlace = true});
}

void UIAllianceManageMemberPanel::HandleMemberItemClick(const std::string& userId)
{
    Show(UIAllianceManageMemberMenuInfo{userId});
}

void UIAllianceMemberMenu::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::portrait, &Self::memberTypeValue>();
    type.Button<&Self::btnPromote>(&Self::Promote);
    type.Text<&Self::btnPromote>("ALLIANCE/PROMOTE");
    type.Button<&Self::btnDemote>(&Self::Demote);
    type.Text<&Self::btnDemote>("ALLIANCE/DEMOTE");
    type.Button<&Self::btnPassLeader>(&Self::PassLeader);
    type.Text<&Self::btnPassLeader>("ALLIANCE/PASS_LEADER");
    type.Button<&Self::btnMessage>(&Self::Message);
    type.Text<&Self::btnMessage>("ALLIANCE/MESSAGE");
    type.Button<&Self::btnKick>(&Self::Kick);
    type.Text<&Self::btnKick>("ALLIANCE/KICK");
    type.Button<&Self::btnClose>(&Self::Leave);
}

void UIAllianceMemberMenu::Fill(const UIAllianceManageMemberMenuInfo& info)
{
    const AllianceMgr& alliances = AllianceMgr::Instance();
    const AllianceMember* member = alliances.GetMember(info.userId);
    if (!member) return Reply(false);
    labelTitle->SetText(Text::Plain(std::string(member->name)));
    portrait->Show(std::string(member->portrait), std::string(member->portraitFrame), member->level);
    memberTypeValue->SetText(PositionName(member->position));
    btnPromote->SetClickable(alliances.May(AllianceDeed::Promote, info.userId));
    btnDemote->SetClickable(alliances.May(AllianceDeed::Demote, info.userId));
    btnPassLeader->SetClickable(alliances.May(AllianceDeed::PassLead, info.userId));
    btnMessage->SetClickable(alliances.May(AllianceDeed::WriteTo, info.userId) && Dialogs::Has(kMailEditor));
    btnKick->SetClickable(alliances.May(AllianceDeed::Kick, info.userId));
}

void UIAllianceMemberMenu::Promote()
{
    AllianceMgr::Instance().PromoteMember(Info().userId);
    Reply(true);
}

void UIAllianceMemberMenu::Demote()
{
    AllianceMgr::Instance().DemoteMember(Info().userId);
    Reply(true);
}

void UIAllianceMemberMenu::PassLeader()
{
    AllianceMgr::Instance().PassLeader(Info().userId);
    Reply(true);
}

void UIAllianceMemberMenu::Message()
{
    if (const AllianceMember* member = AllianceMgr::Instance().GetMember(Info().userId))
        Write(*member, RemoteAllianceMenuInfo{}.MailPanel);
    Reply(true);
}

void UIAllianceMemberMenu::Kick()
{
    AllianceMgr::Instance().KickMember(Info().userId);
    Reply(true);
}

// ---- applications

void UIAllianceApplicationsPanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::memberCount, &Self::itemRoot, &Self::labelEmpty>();
    type.Text<&Self::labelTitle>("ALLIANCE/APPLICATIONS");
    type.Button<&Self::btnClose>(&Self::Leave);
    type.On(HandleApplicationOn_, &Self::Accept);
    type.On(HandleApplicationOff_, &Self::Refuse);
}

void UIAllianceApplicationsPanel::Attach(AllianceMgr& alliances)
{
    m_isKnown = false;
    Follow(alliances.OnApplicationDataReady, &Self::Known);
    Await(alliances.ReqApplicationData());
}

void UIAllianceApplicationsPanel::Known()
{
    m_isKnown = true;
    Changed();
}

void UIAllianceApplicationsPanel::Fill(AllianceMgr& alliances)
{
    const auto& applications = alliances.GetApplicationList();
    memberCount->SetText(CountOf(alliances));
    itemRoot.Show(applications, {.keepPlace = true});
    if (m_isKnown && applications.empty()) Leave(); // no applications are left
}

// ---- what has been done

void GameDialogAllianceRecords::Describe(Type<Self>& type)
{
    type.Parts<&Self::title, &Self::recordsGrid, &Self::labelEmpty>();
    type.Text<&Self::title>("ALLIANCE/RECORD_TITLE");
    type.Button<&Self::closeBtn>(&Self::Leave);
}

void GameDialogAllianceRecords::Attach(AllianceMgr& alliances)
{
    Follow(alliances.OnTransactionRecords, &Self::Changed);
    Await(alliances.SendAllianceTransactionReq());
}

void GameDialogAllianceRecords::Fill(AllianceMgr& alliances)
{
    const auto& records = alliances.GetTransactionRecordList();
    recordsGrid.Show(records);
    labelEmpty->SetText(records.empty() && !m_isWaiting ? Text("ALLIANCE/NO_RECORDS") : Text());
}

// ---- a cry

void RecruitNewAllies::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::labelContent, &Self::allianceChat>();
    type.Text<&Self::labelTitle>("ALLIANCE/RECRUIT_TITLE");
    type.Text<&Self::labelContent>("ALLIANCE/RECRUIT_CONTENT");
    type.Button<&Self::btnBroadCast>(&Self::HandleSendAllianceMessage);
    type.Text<&Self::btnBroadCast>("ALLIANCE/BROADCAST");
    type.Button<&Self::btnSave>(&Self::HandleSaveMessage);
    type.Text<&Self::btnSave>("ALLIANCE/SAVE");
    type.Button<&Self::btnClose>(&Self::HandleCloseDialog);
}

void RecruitNewAllies::Created()
{
    allianceChat->validator = &CharacterValidator::OnInputValidateCommon;
    allianceChat->limit = MAX_ALLIANCE_DECLARATION_LENGTH;
    allianceChat->SetSize({880, allianceChat->Height()}); // a sentence
    On(allianceChat->onChanged, &Self::HandleBtnDisabled);
}

void RecruitNewAllies::Fill(AllianceMgr& alliances)
{
    if (!alliances.Own() || std::exchange(m_isFilled, true)) return;
    const std::string own(alliances.Own()->declaration);
    allianceChat->SetSilently(Preferences::GetText(CryKey(), own));
    HandleBtnDisabled();
}

void RecruitNewAllies::HandleBtnDisabled()
{
    btnSave->SetClickable(!allianceChat->Value().empty() && allianceChat->Value() != Preferences::GetText(CryKey()));
    btnBroadCast->SetClickable(!allianceChat->Value().empty());
}

void RecruitNewAllies::HandleSaveMessage()
{
    Preferences::SetText(CryKey(), allianceChat->Value());
    Preferences::Save();
    HandleBtnDisabled();
}

void RecruitNewAllies::HandleSendAllianceMessage()
{
    HandleSaveMessage();
    if (AllianceMgr::Instance().Recruit(allianceChat->Value())) HandleCloseDialog();
}

// ---- the notice

void GameDialogAllianceNotice::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::labelTips, &Self::messageInput>();
    type.Text<&Self::labelTitle>("ALLIANCE/NOTICE");
    type.Button<&Self::btnEditOk>(&Self::Confirm);
    type.Text<&Self::btnEditOk>("ALLIANCE/SAVE");
    type.Button<&Self::btnEditCancel>(&Self::Leave);
    type.Text<&Self::btnEditCancel>("CANCEL");
}

void GameDialogAllianceNotice::Created()
{
    messageInput->validator = &CharacterValidator::OnInputValidateCommon;
    messageInput->limit = MAX_ALLIANCE_NOTICE_LENGTH;
    messageInput->SetSize({880, messageInput->Height()});
    labelTips->SetText(Text("INPUT/MAX_CHAR_TIPS", {std::to_string(int(MAX_ALLIANCE_NOTICE_LENGTH))}));
}

void GameDialogAllianceNotice::Attach(AllianceMgr& alliances)
{
    m_isFilled = false;
    Follow(alliances.OnSettingRsp, &Self::Leave);
}

void GameDialogAllianceNotice::Fill(AllianceMgr& alliances)
{
    if (alliances.Own() && !std::exchange(m_isFilled, true)) messageInput->SetSilently(std::string(alliances.Own()->notice));
}

void GameDialogAllianceNotice::Confirm()
{
    AllianceMgr* alliances = GetProvider();
    if (!alliances || !alliances->Own()) return;
    AllianceDetail wish = *alliances->Own();
    wish.notice = StripMarkup(messageInput->Value());
    alliances->ModifySettingReq(wish);
}

// ---- an ally

void GameDialogRemoteAllianceUserMenu::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelUserName, &Self::portrait, &Self::labelUserInfo>();
    type.Button<&Self::buttonChat>(&Self::Chat);
    type.Text<&Self::buttonChat>("ALLIANCE/CHAT");
    type.Button<&Self::buttonMail>(&Self::Mail);
    type.Text<&Self::buttonMail>("ALLIANCE/MESSAGE");
    type.Button<&Self::buttonInspect>(&Self::Inspect);
    type.Text<&Self::buttonInspect>("ALLIANCE/INSPECT");
    type.Button<&Self::buttonChallenge>(&Self::Challenge);
    type.Text<&Self::buttonChallenge>("ALLIANCE/CHALLENGE");
    type.Button<&Self::buttonClose>(&Self::Leave);
}

void GameDialogRemoteAllianceUserMenu::Fill(const RemoteAllianceMenuInfo& info)
{
    labelUserName->SetText(Text::Plain(info.UserName));
    labelUserInfo->SetText(Text::Plain(info.UserInfo));
    portrait->Show(info.UserPortrait, info.UserFrame, info.UserLevel);
    const bool isAtPeace = GameModes::Current() == GAMEMODE_MANOR || GameModes::Current() == GAMEMODE_CAMPAIGN ||
                           GameModes::Current() == GAMEMODE_CRUSADER;
    buttonInspect->SetClickable(isAtPeace);
    buttonMail->SetClickable(isAtPeace);
    buttonChat->SetClickable(!info.IsChatting);
    buttonMail->GetObject().SetActive(Dialogs::Has(kMailEditor));
    buttonChat->GetObject().SetActive(WorldChat::s_current != nullptr);
    buttonChallenge->GetObject().SetActive(Screens::Has("BattlePvpTestAllEditTeam"));
}

void GameDialogRemoteAllianceUserMenu::Chat()
{
    const RemoteAllianceMenuInfo info = Info();
    Reply(true);
    if (GameUICommon* hud = GameUICommon::Current())
        hud->ChatToSomeone({.userId = info.UserId, .userName = info.UserName, .level = info.UserLevel});
}

void GameDialogRemoteAllianceUserMenu::Mail()
{
    const RemoteAllianceMenuInfo info = Info();
    Reply(true);
    OpenMailEdit({.toUserId = info.UserId, .receiverStr = info.UserName}, info.MailPanel);
}

void GameDialogRemoteAllianceUserMenu::Inspect()
{
    const RemoteAllianceMenuInfo info = Info();
    Reply(true);
    PeekMgr::Peek(info.UserId, info.UserName, info.UserInfo);
}

void GameDialogRemoteAllianceUserMenu::Challenge()
{
    const std::string userId = Info().UserId;
    Reply(true);
    if (!userId.empty()) PvpMgr::Instance().AskToTest(userId);
}

} // namespace kelmor
