#pragma once

#include "engine/Event.h"

#include <string>

// Lets the tutorial point at named buttons, observe presses and forbid some. A UIButton calls this by itself. Anything else
// that acts like a button (a tab, the back key, a building) has to ask before it acts:
//     if (!ButtonMgr::NotifyButtonActivate("ExitHeroView")) return;
namespace kelmor
{

class UIButton;
class UIWidget;

class ButtonMgr
{
public:
    // False if the button is forbidden. Otherwise raises OnActivated before the press takes effect.
    static bool NotifyButtonActivate(const std::string& button);
    static bool IsForbidden(const std::string& button); // without raising an event
    static Event<std::string>& OnActivated();
    static Event<std::string>& OnRefused(); // for example, to tell the player why
    static void SetButtonEnable(const std::string& button, bool enabled);

    // A later element replaces an earlier one with the same name. GetButton and GetUI return null once it is destroyed. Buttons
    // are also registered as UI elements.
    static void RegisterButton(UIButton& button);
    static void RegisterUI(const std::string& id, UIWidget& ui);
    static UIButton* GetButton(const std::string& name);
    static UIWidget* GetUI(const std::string& id);

    static void GuardButtons(); // makes every named UIButton call NotifyButtonActivate
};

} // namespace kelmor
