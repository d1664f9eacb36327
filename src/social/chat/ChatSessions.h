#pragma once

#include "engine/Event.h"
#include "proto/account.pb.h"
#include "social/chat/ChatMessage.h"

#include <deque>

namespace kelmor
{

// One whom the player talks with in private, and what was said.
struct ChatSession
{
    std::string userId, name, allianceName, portrait, portraitFrame;
    int level = 0;
    std::deque<MsgInfoPtr> lines; // the latest last
    double time = 0;              // of the latest, by the clock of KUtility::realtimeSinceStartup
};

// The private talks, the latest first. They are read from this device when somebody first looks at them.
//     ChatSessions::Open(card);                              a talk to begin
//     ChatSessions::Say(userId, "<P>Good fight.");
class ChatSessions
{
public:
    static const std::vector<std::unique_ptr<ChatSession>>& All();
    static ChatSession* Find(std::string_view userId);
    static ChatSession& Open(const proto::IdNameMapping& partner);
    static void Say(const std::string& userId, const std::string& text);
    static void Remove(const std::string& userId); // with all that was said

    // The one that is being looked at; it is never dropped to make room.
    static const std::string& Current();
    static void SetCurrent(const std::string& userId);

    static void Hear(const MsgInfoPtr& message);
    static void HearFate(const std::string& uid, MsgInfo::Fate fate);
    inline static Event<> onChanged;
};

} // namespace kelmor
