#pragma once

#include "engine/Process.h"
#include "engine/ui/UIButton.h"

#include <functional>

namespace kelmor
{

// Translates another player's text into the player's language, and back. Hidden if no translation service is available.
class UITranslateButton : public UIButton
{
    PLAIN_COMPONENT(UITranslateButton)
    void Offer(std::string written, std::function<void(const std::string&)> show); // hidden if `written` is empty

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
