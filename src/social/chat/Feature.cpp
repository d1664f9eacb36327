#include "core/Game.h"
#include "core/Starts.h"
#include "net/Answers.h"
#include "proto/player.pb.h"
#include "social/chat/ChatMessageMonitor.h"
#include "social/chat/ChatMgr.h"
#include "social/chat/PrivateChatHistory.h"
#include "ui/Notices.h"

namespace kelmor
{
using namespace proto;

// The history listens before the first word is heard.
static void BeginChat()
{
    ChatMessageMonitor::Instance();
    ChatMgr::Instance().Initialize();
}

const Feature chat = [](Game& game) {
    game.starts.Add("PrivateChatHistory", &PrivateChatHistory::Init);
    game.starts.Add("MgrLikeTwice", &MgrLikeTwice::Init);
    game.starts.Add("PrivateChatHistory.InitFriend", &PrivateChatHistory::InitFriend);
    game.starts.Add("ChatMgr", &BeginChat);
    ChatMgr::onMessageReceived.Add(&PrivateChatHistory::HandleOnMessageReceived);
    game.notices.Add(kPrivateChatNotice, [] { return ChatMessageMonitor::Instance().HasUnreadPrivate(); });
    game.answers.On(MSG_CHAT_INFO_RSP, [](const MsgChatInfoRsp& answer) { ChatMgr::Instance().Connect(answer.domain); });
};

} // namespace kelmor
