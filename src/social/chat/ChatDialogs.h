#pragma once

#include "engine/ui/UIRows.h"
#include "net/Pending.h"
#include "ui/Dialog.h"
#include "ui/Press.h"
#include "ui/Tabs.h"
#include "ui/UIPortrait.h"

namespace kelmor
{

// The menu for another player, opened from a chat message, a ranking or a past fight.
struct RemoteUserMenuInfo
{
    std::string UserId, UserName, UserPortrait, UserFrame;
    int UserLevel = 0, UserBeLiked = 0;
    bool IsChatting = false; // opened from the private chat with this player
    bool ShowsLike = true;
    std::string MailPanel = "chat_panel_menu_mail"; // for the analytics: from where a letter is written
};
class GameDialogRemoteUserMenu : public Dialog<RemoteUserMenuInfo>
{
    COMPONENT(GameDialogRemoteUserMenu)
    Ref<UIPortrait> portrait;
    Ref<UILabel> labelUserName, labelUserInfo, likeTwiceLabel;
    Ref<UIButton> buttonChat, buttonMail, buttonInspect, buttonInvite, buttonLike, buttonBlock, buttonClose;

    // Uses the cached data of the player. Does nothing if there is none.
    static void Open(const std::string& userId, bool isChatting = false, bool showLike = true);
    static void Close();

protected:
    void Fill(const RemoteUserMenuInfo& info) override;

private:
    void Leave() { Reply(true); }
    void OnBtnChat();
    void OnBtnMail();
    void OnBtnInspect();
    void OnBtnInviteClick();
    void OnBtnLike();
    Process OnBtnBlock();
    Tip ExplainFrame();
};

// ---- the chat's own options

struct ChatChannelInfo
{
    int channel = 0, players = 0;
};
class UIChatChannelItem : public UIButton
{
    COMPONENT(UIChatChannelItem)
    UIChatChannelItem() { SetSize({560, 84}); }
    bool Show(const ChatChannelInfo& info);

protected:
    void Tapped() override;

private:
    int m_channel = 0;
};
inline Message<int> OnChatChannelChosen_{"OnChatChannelChosen"};

struct ChatSwitchInfo
{
    const char* key = nullptr;
};
class UIChatSwitchItem : public UIWidget
{
    COMPONENT(UIChatSwitchItem)
    Ref<UILabel> label;
    Ref<UIToggle> toggle;
    bool Show(const ChatSwitchInfo& info);

protected:
    void Created() override;

private:
    void OnToggleChange(bool on);
    const char* m_key = nullptr;
};

struct BlackUserInfo
{
    std::string userId, userName, icon, frameIcon;
    const std::string& Key() const { return userId; }
};
class UIBlackListItem : public UIWidget
{
    COMPONENT(UIBlackListItem)
    Ref<UIPortrait> playerPortrait;
    Ref<UILabel> UserName;
    Ref<UIButton> btnRemove;
    bool Show(const BlackUserInfo& info);

private:
    void HandleOnRemoveClick();
    std::string m_userId;
};
inline Message<> OnBlackListChanged_{"OnBlackListChanged"};

// The options of the chat: world channel, visible messages, blocked players.
class GameDialogChatOptions : public Component, public IGameDialog
{
    COMPONENT(GameDialogChatOptions)
    Ref<UILabel> labelTitle, labelEmpty;
    Ref<UIToggle> ChatChannels, btnSetting, btnBlackList;
    Rows<UIChatChannelItem> channelItems;
    Rows<UIChatSwitchItem> settingTrans;
    Rows<UIBlackListItem> memberRoot;
    Ref<UIButton> menuClose;

    static void Open();
    static void Close();
    void OnOpen(const Passby&) override;
    static void ChannelChanged(const proto::MsgChangeWorldChannelRsp& answer); // the dialog may be closed by then

private:
    void ShowTab(const std::string& filter);
    void ShowBlackList();
    Process LoadChannels();
    Process ChangeChannel(int channel);
    void Leave() { IGameDialog::Close(); }
    Pending m_changing;
};

} // namespace kelmor
