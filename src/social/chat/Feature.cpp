#include "core/Game.h"
#include "core/Starts.h"
#include "engine/draw/Markup.h"
#include "net/Answers.h"
#include "platform/KAccount.h"
#include "proto/player.pb.h"
#include "social/chat/ChatDialogs.h"
#include "social/chat/ChatMessageMonitor.h"
#include "social/chat/ChatMgr.h"
#include "social/chat/ChatSessions.h"
#include "social/chat/GamePanelChat.h"
#include "social/chat/PrivateChatHistory.h"
#include "ui/Notices.h"
#include "ui/tools/DebugConsoleMgr.h"

namespace kelmor
{
using namespace proto;

// The history must listen before the first message arrives.
static void BeginChat()
{
    ChatMessageMonitor::Instance();
    GamePanelChat::Begin();
    ChatMgr::Instance().Initialize();
}

const Feature chat = [](Game& game) {
    game.starts.Add("PrivateChatHistory", +[] { PrivateChatHistory::Init(KAccount::Puid()); });
    game.starts.Add(
        "PrivateChatHistory.InitFriend", +[] {
            MgrLikeTwice::InitLikeList();
            return PrivateChatHistory::InitFriend();
        });
    game.starts.Add("ChatMgr", &BeginChat);
    ChatMgr::onMessageReceived.Add(&PrivateChatHistory::HandleOnMessageReceived);
    ChatMgr::onMessageReceived.Add(&ChatSessions::Hear);
    ChatMgr::OnFateKnown.Add(&ChatSessions::HearFate);
    game.notices.Add(kPrivateChatNotice, [] { return ChatMessageMonitor::Instance().HasUnreadPrivate(); });
    game.notices.Add(kWorldChatNotice,
                     [] { return ChatMessageMonitor::Instance().HasUnread(ChatMessageMonitor::CONTAINER_WORLD); });
    game.notices.Add(kAllianceChatNotice,
                     [] { return ChatMessageMonitor::Instance().HasUnread(ChatMessageMonitor::CONTAINER_ALLIANCE); });
    game.dialogs.Add<GameDialogRemoteUserMenu>("RemoteUserMenu", {.priority = 80, .ofScreen = true}).sample = [] {
        Show(RemoteUserMenuInfo{
            .UserId = "nobody", .UserName = "Ysolde", .UserPortrait = "icon_player_03", .UserLevel = 46, .UserBeLiked = 88});
    };
    game.dialogs.Add<GameDialogChatOptions>("ChatOptions").sample = [] { GameDialogChatOptions::Open(); };
    game.answers.OnError(MSG_ADD_REMOVE_FRIEND_RSP, [](ErrorCode) {}); // not requested by the player
    game.answers.On(MSG_CHANGE_WORLD_CHANNEL_RSP, &GameDialogChatOptions::ChannelChanged);
    game.answers.On(MSG_CHAT_INFO_RSP, [](const MsgChatInfoRsp& answer) { ChatMgr::Instance().Connect(answer.domain); });
};

const ConsoleCommand say{"chat", "WORDS: to everybody, in the world's chat", [](const ConsoleCommand::Words& words) {
                             if (!words) return;
                             ChatMgr::Instance().SendWorldMsg(*words);
                             DebugConsoleMgr::AppendText(EscapeMarkup(*words));
                         }};

} // namespace kelmor
