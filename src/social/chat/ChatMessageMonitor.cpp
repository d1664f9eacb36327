#include "social/chat/ChatMessageMonitor.h"

#include "platform/Sound.h"
#include "player/PlayerMgr.h"
#include "social/chat/ChatMgr.h"
#include "social/chat/ChatWords.h"
#include "ui/Notices.h"

#include <algorithm>

namespace kelmor
{

static void TouchAll()
{
    for (const char* notice : {kPrivateChatNotice, kWorldChatNotice, kAllianceChatNotice}) Notices::Touch(notice);
}

void ChatMessageMonitor::Created()
{
    On(ChatMgr::onMessageReceived, &Self::Hear);
    On(ChatMgr::OnMessagesCleared, &Self::Forget);
}

// The player has left the alliance or the channel.
void ChatMessageMonitor::Forget(MessageSource source)
{
    if (source == MessageSource::Alliance) MarkAsRead(CONTAINER_ALLIANCE);
    if (source == MessageSource::World) MarkAsRead(CONTAINER_WORLD);
}

void ChatMessageMonitor::Hear(const MsgInfoPtr& message)
{
    if (message->source == MessageSource::TV || message->isKnown || message->IsOwn() || !IsShown(*message)) return;
    const bool isPrivate = message->source == MessageSource::Player;
    const std::string container = message->source == MessageSource::Alliance ? CONTAINER_ALLIANCE
                                  : isPrivate && !message->special           ? GetPrivateContainerName(message->from)
                                                                             : CONTAINER_WORLD;
    const bool isRead = container == m_currentContainer;
    if (isPrivate) PlayUISound(isRead ? "chat_message_received_current_window" : "chat_message_received_another_window");
    if (isRead) return;
    if (m_containers[container]++ == 0) TouchAll();
}

void ChatMessageMonitor::SetCurrentContainer(const std::string& container)
{
    if (container == m_currentContainer) return;
    m_currentContainer = container;
    if (!container.empty()) MarkAsRead(container);
}

void ChatMessageMonitor::MarkAsRead(const std::string& container)
{
    m_containers.erase(container);
    TouchAll();
}

bool ChatMessageMonitor::HasUnread(const std::string& container) const
{
    return container == CONTAINER_PRIVATE ? HasUnreadPrivate() : m_containers.contains(container);
}
bool ChatMessageMonitor::HasUnread() const { return !m_containers.empty(); }

bool ChatMessageMonitor::HasUnreadPrivate() const
{
    const std::string_view start = CONTAINER_PRIVATE_PREFIX;
    return std::ranges::any_of(m_containers, [&](const auto& one) {
        return one.first.starts_with(start) &&
               !PlayerMgr::Instance().HasBlocked(std::string_view(one.first).substr(start.size()));
    });
}

} // namespace kelmor
