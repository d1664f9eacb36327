#pragma once

#include "engine/Event.h"

#include <string>

// The gate of named buttons: the tutorial points at them, hears of each press, and forbids some. A UIButton asks by itself;
// whatever else acts like one (a tab, the back key, a building) asks before it does anything:
//     if (!ButtonMgr::NotifyButtonActivate("ExitHeroView")) return;
namespace kelmor
{

class UIButton;
class UIWidget;

class ButtonMgr
{
public:
    // False: forbidden, and nobody has heard of it. Else everybody has, before the press takes effect.
    static bool NotifyButtonActivate(const std::string& button);
    static bool IsForbidden(const std::string& button); // only asks
    static Event<std::string>& OnActivated();
    static Event<std::string>& OnRefused(); // for whoever tells the player why
    static void SetButtonEnable(const std::string& button, bool enabled);

    // The latest of a name counts; null once it is gone. A button is an element of its name, too.
    static void RegisterButton(UIButton& button);
    static void RegisterUI(const std::string& id, UIWidget& ui);
    static UIButton* GetButton(const std::string& name);
    static UIWidget* GetUI(const std::string& id);

    static void GuardButtons(); // from now on every UIButton with a name asks here
};

} // namespace kelmor
