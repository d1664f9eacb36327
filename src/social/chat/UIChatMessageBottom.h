#pragma once

#include "engine/ui/UIPictures.h"
#include "social/chat/ChatMessage.h"
#include "ui/ScreenAdapter.h"
#include "ui/Screens.h"

namespace kelmor
{

// The newest message of another player, in one line at the edge of the screen. It slides in, scrolls if it is too long, and
// disappears after a while; a tap opens the chat. If messages arrive too fast, only the last one is shown.
class UIChatMessageBottom : public FollowsScreen
{
    COMPONENT(UIChatMessageBottom)
    void SetPosition(ChatPosition position);

protected:
    void Created() override;

private:
    void Fit() override;
    void Hear(const MsgInfoPtr& message);
    void HandleBtnViewClick();
    Process Move();
    void Vanish();

    ChatPosition m_position = ChatPosition::None;
    Ref<UIWidget> m_ground;
    Ref<Object> m_frame; // cuts the lines
    Ref<UILabel> m_current, m_next;
    MsgInfoPtr m_waiting;
    Process m_moving;
};

// Makes the HUD's chat button pulse for new messages, and hides it before and during battles.
class GamePanelChatToggle : public Component
{
    COMPONENT(GamePanelChatToggle)
    float messageReceivedEffectCooldown = 3; // seconds between two pulses

protected:
    void Created() override;

private:
    void Hear();
    Process Pulse();
    void ScreenSwitched(const std::string& from, const std::string& to);
    double m_quietUntil = 0; // real time
};

} // namespace kelmor
