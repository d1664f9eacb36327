#pragma once

#include "engine/Singleton.h"
#include "social/chat/ChatMessage.h"

#include <map>

namespace kelmor
{

// Names of the red marks for unread messages.
constexpr const char *kPrivateChatNotice = "PrivateChat", *kWorldChatNotice = "ChatWorld",
                     *kAllianceChatNotice = "ChatAlliance";

// The number of unread messages in the world, in the alliance, and in each private chat.
//     ChatMessageMonitor::Instance().SetCurrentContainer(GetPrivateContainerName(userId));      the player is reading it
class ChatMessageMonitor : public Singleton<ChatMessageMonitor>
{
    PLAIN_COMPONENT(ChatMessageMonitor)
public:
    static constexpr const char *CONTAINER_WORLD = "world", *CONTAINER_PRIVATE = "private", *CONTAINER_ALLIANCE = "alliance",
                                *CONTAINER_PRIVATE_PREFIX = "private_";
    static std::string GetPrivateContainerName(const std::string& from) { return CONTAINER_PRIVATE_PREFIX + from; }

    const std::string& CurrentContainer() const { return m_currentContainer; }
    void SetCurrentContainer(const std::string& container); // empty: no chat is open
    void MarkAsRead(const std::string& container);
    bool HasUnread(const std::string& container) const;
    bool HasUnread() const;
    bool HasUnreadPrivate() const; // from players that aren't blocked

protected:
    void Created() override;

private:
    void Hear(const MsgInfoPtr& message);
    void Forget(MessageSource source);
    std::map<std::string, int> m_containers; // how many
    std::string m_currentContainer;
};

} // namespace kelmor
