#pragma once

#include "engine/Event.h"
#include "proto/account.pb.h"
#include "social/chat/ChatMessage.h"

#include <deque>

namespace kelmor
{

// A private chat: the partner and the messages.
struct ChatSession
{
    std::string userId, name, allianceName, portrait, portraitFrame;
    int level = 0;
    std::deque<MsgInfoPtr> lines; // the latest last
    double time = 0;              // of the latest, by the clock of KUtility::realtimeSinceStartup
};

// The private chats, the latest first. Loaded from this device at first use.
//     ChatSessions::Open(card);                              starts a chat
//     ChatSessions::Say(userId, "<P>Good fight.");
class ChatSessions
{
public:
    static const std::vector<std::unique_ptr<ChatSession>>& All();
    static ChatSession* Find(std::string_view userId);
    static ChatSession& Open(const proto::IdNameMapping& partner);
    static void Say(const std::string& userId, const std::string& text);
    static void Remove(const std::string& userId); // with all that was said

    // The partner in the chat that was opened last; empty in the list of chats. This chat is never removed to make room.
    static const std::string& Current();
    static void SetCurrent(const std::string& userId);

    static void Hear(const MsgInfoPtr& message);
    static void HearFate(const std::string& uid, MsgInfo::Fate fate);
    inline static Event<> onChanged;
};

} // namespace kelmor
