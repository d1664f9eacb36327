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
    // Hidden if `written` is empty. A translation that the player has asked for is shown again if the text is the same.
    void Offer(std::string written, std::function<void(const std::string&)> show);

protected:
    void Created() override;

private:
    void Turn();
    Process Ask();
    std::string m_written, m_translated; // the latter is empty while the original is shown
    std::function<void(const std::string&)> m_show;
    Process m_turning;
};

} // namespace kelmor
