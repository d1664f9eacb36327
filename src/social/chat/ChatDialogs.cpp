#include "social/chat/ChatDialogs.h"

#include "alliance/AllianceMgr.h"
#include "config/Configurations.h"
#include "core/Ask.h"
#include "core/GameModes.h"
#include "core/WorldNotice.h"
#include "engine/Localisation.h"
#include "net/Send.h"
#include "player/PlayerMgr.h"
#include "proto/alliance.pb.h"
#include "social/PeekMgr.h"
#include "social/PlayerCenterDialogs.h"
#include "social/chat/ChatMessageMonitor.h"
#include "social/chat/ChatMgr.h"
#include "social/chat/ChatSessions.h"
#include "social/chat/ChatSetting.h"
#include "social/chat/PrivateChatHistory.h"
#include "ui/Notices.h"
#include "ui/Shortcuts.h"
#include "ui/hud/GameUICommon.h"

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<int> kBusy{"ChatChannelBusyPlayer", 0}, kFull{"ChatChannelMaxPlayers", 0};
constexpr const char *kMenu = "RemoteUserMenu", *kOptions = "ChatOptions";

void CloseIfOpen(const char* dialog)
{
    if (GameUI::IsDialogOpened(dialog)) GameUI::CloseDialog(dialog);
}
} // namespace

// ---- another player

void GameDialogRemoteUserMenu::Describe(Type<Self>& type)
{
    type.Part<&Self::portrait>(ShowsTip(&Self::ExplainFrame));
    type.Parts<&Self::labelUserName, &Self::labelUserInfo, &Self::likeTwiceLabel>();
    type.Button<&Self::buttonChat>(&Self::OnBtnChat, "UserMenuChat");
    type.Button<&Self::buttonMail>(&Self::OnBtnMail, "UserMenuMail");
    type.Button<&Self::buttonInspect>(&Self::OnBtnInspect, "UserMenuInspect");
    type.Button<&Self::buttonInvite>(&Self::OnBtnInviteClick, "UserMenuInvite");
    type.Button<&Self::buttonLike>(&Self::OnBtnLike, "UserMenuLike");
    type.Button<&Self::buttonBlock>(&Self::OnBtnBlock, "UserMenuBlock");
    type.Button<&Self::buttonClose>(&Self::Leave);
    type.Text<&Self::buttonChat>("CHAT_MENU/CHAT");
    type.Text<&Self::buttonMail>("CHAT_MENU/MAIL");
    type.Text<&Self::buttonInspect>("CHAT_MENU/INSPECT");
    type.Text<&Self::buttonInvite>("CHAT_MENU/INVITE");
}

void GameDialogRemoteUserMenu::Open(const std::string& userId, bool isChatting, bool showLike)
{
    const IdNameMapping* card = PlayerMgr::Instance().GetInfoById(userId);
    if (!card) return;
    Close();
    Show(RemoteUserMenuInfo{.UserId = userId,
                            .UserName = card->userName,
                            .UserPortrait = card->portrait,
                            .UserFrame = card->portraitFrame,
                            .UserLevel = card->level,
                            .UserBeLiked = card->beLikedTwice,
                            .IsChatting = isChatting,
                            .ShowsLike = showLike});
}
void GameDialogRemoteUserMenu::Close() { CloseIfOpen(kMenu); }

Tip GameDialogRemoteUserMenu::ExplainFrame() { return TipOfFrame(Info().UserFrame); }

void GameDialogRemoteUserMenu::Fill(const RemoteUserMenuInfo& info)
{
    const PlayerMgr& players = PlayerMgr::Instance();
    portrait->Show(info.UserPortrait, info.UserFrame);
    labelUserName->SetText(Text::Plain(info.UserName));
    labelUserInfo->SetText(Text::Plain(Text("LEVEL_WITH_COLON").Shown() + " " + std::to_string(info.UserLevel)));
    likeTwiceLabel->SetText(Text("CHAT_MENU/LIKES", {std::to_string(info.UserBeLiked)}));
    likeTwiceLabel->GetObject().SetActive(info.ShowsLike);
    buttonLike->GetObject().SetActive(info.ShowsLike);
    const bool isLiked = players.HasLiked(info.UserId), isBlocked = players.HasBlocked(info.UserId);
    buttonLike->SetText(Text(isLiked ? "CHAT_MENU/LIKED" : "CHAT_MENU/LIKE"));
    buttonBlock->SetText(Text(isBlocked ? "CHAT_MENU/BLOCKED" : "CHAT_MENU/BLOCK"));
    buttonLike->SetClickable(!isLiked);
    buttonBlock->SetClickable(!isBlocked);
    buttonChat->SetClickable(!info.IsChatting);
    const GameMode mode = GameModes::Current(); // letters and visits lead out of a fight
    const bool isAtHome =
        mode == GAMEMODE_NONE || mode == GAMEMODE_MANOR || mode == GAMEMODE_CAMPAIGN || mode == GAMEMODE_CRUSADER;
    buttonMail->SetClickable(isAtHome && Dialogs::Has("MailEdit"));
    buttonInspect->SetClickable(isAtHome);
    buttonInvite->SetClickable(Me().allianceId > 0 && mode != GAMEMODE_TV);
}

void GameDialogRemoteUserMenu::OnBtnChat()
{
    const RemoteUserMenuInfo info = Info();
    Leave();
    if (GameUICommon* hud = GameUICommon::Current())
        hud->ChatToSomeone({.userId = info.UserId,
                            .userName = info.UserName,
                            .level = info.UserLevel,
                            .portrait = info.UserPortrait,
                            .portraitFrame = info.UserFrame});
}

void GameDialogRemoteUserMenu::OnBtnMail()
{
    const RemoteUserMenuInfo info = Info();
    Leave();
    OpenMailEdit({.toUserId = info.UserId, .receiverStr = info.UserName}, info.MailPanel);
}

void GameDialogRemoteUserMenu::OnBtnInspect()
{
    const RemoteUserMenuInfo info = Info();
    Leave();
    PeekMgr::Peek(info.UserId, info.UserName, Text("LEVEL_WITH_COLON").Shown() + " " + std::to_string(info.UserLevel));
}

void GameDialogRemoteUserMenu::OnBtnLike()
{
    RemoteUserMenuInfo info = Info();
    PlayerMgr& players = PlayerMgr::Instance();
    if (info.UserId.empty() || !players.UpdateLoaclDailyLikeList(info.UserId)) return;
    Send<MSG_LIKE_PLAYER_REQ>({.likeUserId = info.UserId});
    players.UpdateLocalLikeTwice(info.UserId, ++info.UserBeLiked);
    MgrLikeTwice::SaveLikeUser(info.UserId);
    likeTwiceLabel->SetText(Text("CHAT_MENU/LIKES", {std::to_string(info.UserBeLiked)}));
    buttonLike->SetText(Text("CHAT_MENU/LIKED"));
    buttonLike->SetClickable(false);
}

Process GameDialogRemoteUserMenu::OnBtnBlock()
{
    const std::string user = Info().UserId;
    if (!co_await Ask("CHAT_BLOCK_TITLE", "CHAT_BLOCK_CONTEXT")) co_return;
    if (user.empty() || !PlayerMgr::Instance().UpdateLoaclBlackList(user)) co_return;
    Send<MSG_BLACK_BLOCK_PLAYER_REQ>({.blockUserId = user});
    if (ChatSessions::Current() == user) ChatSessions::SetCurrent("");
    ChatMgr::NotifyChatSettingChanged(); // hides the player's messages
    Notices::Touch(kPrivateChatNotice);
    Leave();
}

void GameDialogRemoteUserMenu::OnBtnInviteClick()
{
    const AllianceDetail* alliance = AllianceMgr::Instance().Own();
    if (Me().allianceId < 1) return static_cast<void>(Notice("INVITE/NO_ALLIANCE_TITLE", "INVITE/NO_ALLIANCE_CONTENT"));
    if (!alliance)
        return static_cast<void>(Notice("INVITE/GET_ALLIANCE_INFO_FAILED_TITLE", "INVITE/GET_ALLIANCE_INFO_FAILED_CONTENT"));
    if (alliance->type == AT_CLOSE)
        return static_cast<void>(Notice("INVITE/ALLIANCE_TYPE_CLOSE_TITLE", "INVITE/ALLIANCE_TYPE_CLOSE_CONTENT"));
    ChatSessions::Say(Info().UserId, ContructData("alliance_invite",
                                                  {Me().Name(), Localisation::Get("INVITE/INVITE_CONTENT"),
                                                   std::string(alliance->name), alliance->type == AT_APPLICATION ? "A" : "J"}));
    if (ChatMgr::Instance().IsWorking())
        Notice("INVITE/INVITE_SUCCESS_TITLE", "INVITE/INVITE_SUCCESS_CONTENT");
    else
        Notice("INVITE/INVITE_SUCCESS_TITLE", "CHAT_NOT_CONNECTED");
}

// ---- options

void UIChatChannelItem::Describe(Type<Self>&) {}
void UIChatChannelItem::Tapped() { SendUp(OnChatChannelChosen_, m_channel); }
bool UIChatChannelItem::Show(const ChatChannelInfo& info)
{
    m_channel = info.channel;
    const char* load = info.players >= kFull   ? "CHAT_CHANNEL_FULL"
                       : info.players >= kBusy ? "CHAT_CHANNEL_BUSY"
                                               : "CHAT_CHANNEL_IDLE";
    SetText(Text("CHAT_CHANNEL_SYMBOL", {std::to_string(info.channel), Localisation::Get(load)}));
    SetRole(info.channel == ChatMgr::WorldChannel() ? ButtonRole::Chosen : ButtonRole::Usual);
    return true;
}

void UIChatSwitchItem::Describe(Type<Self>& type) { type.Parts<&Self::label, &Self::toggle>(); }
void UIChatSwitchItem::Created() { On(toggle->onChanged, &Self::OnToggleChange); }
bool UIChatSwitchItem::Show(const ChatSwitchInfo& info)
{
    m_key = info.key;
    label->SetText(Text(std::string("CHAT_SETTING/") + info.key));
    toggle->SetSilently(ChatSetting::IsOn(info.key));
    return true;
}
void UIChatSwitchItem::OnToggleChange(bool on) { ChatSetting::Set(m_key, on); }

void UIBlackListItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::playerPortrait, &Self::UserName>();
    type.Button<&Self::btnRemove>(&Self::HandleOnRemoveClick);
    type.Text<&Self::btnRemove>("CHAT_UNBLOCK");
}
bool UIBlackListItem::Show(const BlackUserInfo& info)
{
    m_userId = info.userId;
    playerPortrait->Show(info.icon, info.frameIcon);
    const std::string name = PlayerMgr::Instance().GetNameById(info.userId);
    UserName->SetText(Text::Plain(!name.empty() ? name : !info.userName.empty() ? info.userName : info.userId));
    return true;
}
void UIBlackListItem::HandleOnRemoveClick()
{
    if (PlayerMgr::Instance().RemoveUserFromLoaclBlackList(m_userId)) {
        Send<MSG_BLACK_REMOVE_PLAYER_REQ>({.removeBlockUserId = m_userId});
        ChatMgr::NotifyChatSettingChanged(); // shows the player's messages again
        Notices::Touch(kPrivateChatNotice);
    }
    SendUp(OnBlackListChanged_);
}

void GameDialogChatOptions::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::labelEmpty, &Self::channelItems, &Self::settingTrans, &Self::memberRoot>();
    type.Text<&Self::labelTitle>("CHAT_OPTIONS");
    type.Part<&Self::btnSetting>(IsTab("settings", &Self::settingTrans));
    type.Part<&Self::ChatChannels>(IsTab("channels", &Self::channelItems));
    type.Part<&Self::btnBlackList>(IsTab("blocked", &Self::memberRoot));
    type.Text<&Self::btnSetting>("CHAT_OPTIONS/SETTINGS");
    type.Text<&Self::ChatChannels>("CHAT_OPTIONS/CHANNELS");
    type.Text<&Self::btnBlackList>("CHAT_OPTIONS/BLOCKED");
    type.Button<&Self::menuClose>(&Self::Leave);
    type.On(OnTabFilterChanged_, &Self::ShowTab);
    type.On(OnChatChannelChosen_, &Self::ChangeChannel);
    type.On(OnBlackListChanged_, &Self::ShowBlackList);
}

void GameDialogChatOptions::Open()
{
    if (!GameUI::IsDialogOpened(kOptions)) GameUI::OpenDialog(kOptions);
}
void GameDialogChatOptions::Close() { CloseIfOpen(kOptions); }

void GameDialogChatOptions::OnOpen(const Passby&)
{
    ChatSetting::Begin();
    std::vector<ChatSwitchInfo> switches;
    for (const char* key : ChatSetting::kAll) switches.push_back({key});
    settingTrans.Show(std::move(switches));
    const bool works = ChatMgr::Instance().IsWorking();
    ChatChannels->SetClickable(works);
    labelEmpty->GetObject().SetActive(false);
    ShowBlackList();
}

void GameDialogChatOptions::ShowTab(const std::string& filter)
{
    if (filter == "blocked") return ShowBlackList();
    labelEmpty->GetObject().SetActive(false);
    if (filter == "channels") LoadChannels();
}

void GameDialogChatOptions::ShowBlackList()
{
    std::vector<BlackUserInfo> blocked;
    for (const auto& [id, info] : PlayerMgr::Instance().GetBlackInfo())
        blocked.push_back({std::string(info.userId), std::string(info.userName), std::string(info.portrait),
                           std::string(info.portraitFrame)});
    memberRoot.Show(std::move(blocked));
    if (!btnBlackList->IsOn()) return;
    labelEmpty->SetText(Text("CHAT_NOBODY_BLOCKED"));
    labelEmpty->GetObject().SetActive(memberRoot->Count() == 0);
    memberRoot->GetObject().SetActive(memberRoot->Count() > 0);
}

Process GameDialogChatOptions::LoadChannels()
{
    const int most = std::clamp<int>(Me().worldChannelMax, 0, MAX_WORLD_CHANNEL);
    labelEmpty->SetText(Text("PLAYER/UPDATING"));
    labelEmpty->GetObject().SetActive(channelItems->Count() == 0);
    const Answer answer = co_await Send<MSG_CHANGE_WORLD_CHANNEL_PLAYERNUM_REQ>({.startChannel = 1, .maxChannel = most});
    std::vector<ChatChannelInfo> channels;
    for (int channel = 1; channel <= most; ++channel) channels.push_back({channel});
    if (answer)
        for (const ChannelStates& state : answer.Get<MSG_CHANGE_WORLD_CHANNEL_PLAYERNUM_RSP>().states)
            if (state.channelId >= 1 && state.channelId <= most)
                channels[static_cast<std::size_t>(state.channelId - 1)].players = state.channelState;
    channelItems.Show(std::move(channels));
    if (channelItems->GetObject().IsActiveSelf()) labelEmpty->GetObject().SetActive(false);
}

Process GameDialogChatOptions::ChangeChannel(int channel)
{
    if (channel == ChatMgr::WorldChannel()) co_return;
    if (co_await m_changing.Call<MSG_CHANGE_WORLD_CHANNEL_REQ>({.channel = channel})) LoadChannels();
}

void GameDialogChatOptions::ChannelChanged(const MsgChangeWorldChannelRsp& answer)
{
    const int now = answer.channel;
    if (now == ChatMgr::WorldChannel() || !ChatMgr::Instance().ChangeWorldChannel(now))
        return Toast("CHAT_CHANNEL_SWITCH_SUCCESSL_FAILED", MessageType::Error);
    Toast(Text("CHAT_CHANNEL_SWITCH_SUCCESS", {std::to_string(now)}), MessageType::Success);
}

} // namespace kelmor
