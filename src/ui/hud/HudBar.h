#pragma once

#include "engine/ui/UIButton.h"
#include "engine/ui/UILayouts.h"
#include "ui/UITimeLeft.h"
#include "ui/hud/HudButtons.h"

#include <map>

namespace kelmor
{

// A round button of the HUD with an icon or sign, and its name below.
class UIHudButton : public UIButton
{
    COMPONENT(UIHudButton)
    std::string icon, caption; // the caption is a key
    UIHudButton() { SetSize({104, 110}); }
    void Begin(HudButton button);
    void Begin(const std::string& entrance); // for a temporary event (ui/Entrances.h)
    bool CanBeUsedOn(const std::string& screen) const;
    void SetIcon(std::string name);
    void ShowEntrance();            // updates the event's state and remaining time
    void SetRunning(float seconds); // marks the button for this time; 0: removes the mark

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

// A row or column of these buttons. Shows those that can be used on the current screen.
class UIHudBar : public UIGrid
{
    COMPONENT(UIHudBar)
    bool isMenu = false;  // true: the buttons of the menu; false: the others
    bool isTimed = false; // only the temporary events that show their remaining time, which the others leave out

    void Refresh(const std::string& screen);
    void Renewed(); // the running events have changed
    bool IsEmpty() const { return m_isEmpty; }
    UIHudButton* Button(HudButton button) const; // null if it isn't visible

private:
    void Layout() override;
    void ShowEntrances(const std::string& screen);
    std::map<HudButton, Ref<UIHudButton>> m_buttons; // created when first shown
    std::map<std::string, Ref<UIHudButton>, std::less<>> m_entrances;
    bool m_isEmpty = true;
};

} // namespace kelmor
