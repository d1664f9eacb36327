#pragma once

#include "engine/Process.h"
#include "engine/ui/UIButton.h"

#include <functional>

namespace kelmor
{

// Turns what a stranger has written into the player's language, and back. It isn't there where nobody can do that.
class UITranslateButton : public UIButton
{
    PLAIN_COMPONENT(UITranslateButton)
    void Offer(std::string written, std::function<void(const std::string&)> show); // empty: nothing to translate

protected:
    void Created() override;

private:
    void Turn();
    Process Ask();
    std::string m_written;
    std::function<void(const std::string&)> m_show;
    bool m_isTurned = false;
    Process m_turning;
};

} // namespace kelmor
