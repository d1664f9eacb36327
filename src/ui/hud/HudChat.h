#pragma once

#include "ui/Screens.h"

namespace kelmor
{

namespace proto
{
struct IdNameMapping;
}

// The HUD's interface to the chat. The chat passes its component to GameUICommon::SetChat; without it, there is no chat button.
class IHudChat
{
public:
    virtual ~IHudChat() = default;
    virtual void Show(bool shown) = 0;
    virtual bool IsShown() const = 0;
    virtual void SetInfoBar(ChatPosition position) = 0; // position of the bar with the latest message
    virtual void ChatTo(const proto::IdNameMapping& somebody) = 0;
    virtual void ShowChannel(bool isAlliance) = 0; // the alliance's, or the world's
};

} // namespace kelmor
