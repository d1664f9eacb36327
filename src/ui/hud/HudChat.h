#pragma once

#include "ui/Screens.h"

namespace kelmor
{

namespace proto
{
struct IdNameMapping;
}

// The chat as the HUD knows it: a component that its feature hands over by GameUICommon::SetChat. Until then there is no
// button for it.
class IHudChat
{
public:
    virtual ~IHudChat() = default;
    virtual void Show(bool shown) = 0;
    virtual bool IsShown() const = 0;
    virtual void SetInfoBar(ChatPosition position) = 0; // the latest message, at an edge of the screen
    virtual void ChatTo(const proto::IdNameMapping& somebody) = 0;
    virtual void ShowChannel(bool isAlliance) = 0; // the alliance's, or the world's
};

} // namespace kelmor
