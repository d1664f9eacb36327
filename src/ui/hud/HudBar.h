#pragma once

#include "engine/ui/UIButton.h"
#include "engine/ui/UILayouts.h"
#include "ui/UITimeLeft.h"
#include "ui/hud/HudButtons.h"

#include <map>

namespace kelmor
{

// One of the HUD's round buttons: an icon or a sign, with its name below.
class UIHudButton : public UIButton
{
    COMPONENT(UIHudButton)
    std::string icon, caption; // the caption is a key
    UIHudButton() { SetSize({104, 110}); }
    void Begin(HudButton button);
    void Begin(const std::string& entrance); // what is on for a while
    void ShowEntrance();                     // as it is now, with the time left
    void SetRunning(float seconds);          // what it has started, for so long; 0: nothing

private:
    void MakeTime();
    void Press();
    void Open();
    void Ended();
    void Draw(Canvas& canvas, const Rect& area) const override;
    HudButton m_button{};
    std::string m_entrance;
    Ref<UITimeLeft> m_timeLeft;
    bool m_isRunning = false;
};

// A line of them: those that have something to do where the player is.
class UIHudBar : public UIGrid
{
    COMPONENT(UIHudBar)
    bool isMenu = false; // shows the menu's buttons, else the others

    void Refresh(const std::string& screen);
    void Renewed(); // what is on has changed
    bool IsEmpty() const { return m_isEmpty; }
    UIHudButton* Button(HudButton button) const; // null while it isn't shown

private:
    void Layout() override;
    void ShowEntrances(const std::string& screen);
    std::map<HudButton, Ref<UIHudButton>> m_buttons; // made when first shown
    std::map<std::string, Ref<UIHudButton>, std::less<>> m_entrances;
    bool m_isEmpty = true;
};

} // namespace kelmor
