#pragma once

#include "alliance/AllianceForm.h"

// The panels of the alliance hall: members, applications, history and recruitment.
namespace kelmor
{

// The menu of the alliance hall. Actions that the player isn't allowed to do are grey.
class UIAllianceManageMenu : public AlliancePanel
{
    COMPONENT(UIAllianceManageMenu)
    Ref<UILabel> labelTitle;
    Ref<UIButton> btnApplications, btnMembers, btnSettings, btnMail, btnRecord, btnLeave, btnDisband, btnClose;

protected:
    void Fill(AllianceMgr& alliances) override;

private:
    void ShowApplications() { Open("AllianceApplications"); }
    void ShowMembers() { Open("AllianceMembers"); }
    void ShowSettings() { Open("AllianceSettings"); }
    void ShowRecords() { Open("AllianceRecords"); }
    void Open(const std::string& dialog);
    void WriteToAll();
    void Part();
    void Disband();
};

class UIAllianceManageMemberPanel : public AlliancePanel
{
    COMPONENT(UIAllianceManageMemberPanel)
    Ref<UILabel> labelTitle, memberCount;
    Rows<UIAllianceMemberItem> memberRoot;
    Ref<UIButton> btnClose;

protected:
    void Fill(AllianceMgr& alliances) override;

private:
    void HandleMemberItemClick(const std::string& userId);
};

// The actions for a member of the alliance.
struct UIAllianceManageMemberMenuInfo
{
    std::string userId;
};
class UIAllianceMemberMenu : public Dialog<UIAllianceManageMemberMenuInfo>
{
    COMPONENT(UIAllianceMemberMenu)
    Ref<UIPortrait> portrait;
    Ref<UILabel> labelTitle, memberTypeValue;
    Ref<UIButton> btnPromote, btnDemote, btnPassLeader, btnMessage, btnKick, btnClose;

protected:
    void Fill(const UIAllianceManageMemberMenuInfo& info) override;

private:
    void Promote();
    void Demote();
    void PassLeader();
    void Message();
    void Kick();
    void Leave() { Reply(false); }
};

class UIAllianceApplicationsPanel : public AlliancePanel
{
    COMPONENT(UIAllianceApplicationsPanel)
    Ref<UILabel> labelTitle, memberCount, labelEmpty;
    Rows<UIAllianceApplicationItem> itemRoot;
    Ref<UIButton> btnClose;

protected:
    void Attach(AllianceMgr& alliances) override;
    void Fill(AllianceMgr& alliances) override;

private:
    void Accept(const std::string& userId) { AllianceMgr::Instance().Decide(userId, true); }
    void Refuse(const std::string& userId) { AllianceMgr::Instance().Decide(userId, false); }
    void Known();
    bool m_isKnown = false;
};

class GameDialogAllianceRecords : public AlliancePanel
{
    COMPONENT(GameDialogAllianceRecords)
    static constexpr const char* m_dialogName = "AllianceRecords";
    Ref<UILabel> title, labelEmpty;
    Rows<UIAllianceTransactionRecordItem> recordsGrid;
    Ref<UIButton> closeBtn;

protected:
    void Attach(AllianceMgr& alliances) override;
    void Fill(AllianceMgr& alliances) override;
    void Mask(bool isWaiting) override { m_isWaiting = isWaiting; }

private:
    bool m_isWaiting = false;
};

// A public advertisement for new members. Its text is stored on this device.
class RecruitNewAllies : public AlliancePanel
{
    COMPONENT(RecruitNewAllies)
    Ref<UILabel> labelTitle, labelContent;
    Ref<UIInput> allianceChat;
    Ref<UIButton> btnSave, btnBroadCast, btnClose;

protected:
    void Created() override;
    void Attach(AllianceMgr&) override { m_isFilled = false; }
    void Fill(AllianceMgr& alliances) override;

private:
    void HandleBtnDisabled();
    void HandleSaveMessage();
    void HandleSendAllianceMessage();
    void HandleCloseDialog() { Leave(); }
    bool m_isFilled = false;
};

// The notice for all members.
class GameDialogAllianceNotice : public AlliancePanel
{
    COMPONENT(GameDialogAllianceNotice)
    Ref<UILabel> labelTitle, labelTips;
    Ref<UIInput> messageInput;
    Ref<UIButton> btnEditOk, btnEditCancel;

protected:
    void Created() override;
    void Attach(AllianceMgr& alliances) override;
    void Fill(AllianceMgr& alliances) override;

private:
    void Confirm();
    bool m_isFilled = false;
};

// The menu for another member: chat, mail, profile and practice fights.
struct RemoteAllianceMenuInfo
{
    std::string UserId, UserName, UserInfo;
    std::string MailPanel = "alliance_member_menu_mail"; // context of a letter for the statistics
    std::string UserPortrait{}, UserFrame{};
    int UserLevel = 0;
    bool IsChatting = false; // opened from the chat with this player
};
class GameDialogRemoteAllianceUserMenu : public Dialog<RemoteAllianceMenuInfo>
{
    COMPONENT(GameDialogRemoteAllianceUserMenu)
    static constexpr const char* dialogName = "RemoteAllianceUserMenu";
    Ref<UIPortrait> portrait;
    Ref<UILabel> labelUserName, labelUserInfo;
    Ref<UIButton> buttonChat, buttonMail, buttonInspect, buttonChallenge, buttonClose;

protected:
    void Fill(const RemoteAllianceMenuInfo& info) override;

private:
    void Chat();
    void Mail();
    void Inspect();
    void Challenge();
    void Leave() { Reply(false); }
};

} // namespace kelmor
