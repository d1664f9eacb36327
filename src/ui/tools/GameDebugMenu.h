#pragma once

#include "engine/Process.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UILayouts.h"

#include <map>

namespace kelmor
{

// Buttons for developers over every screen, as resources/debug_menu_config.txt lists them: each runs a console command, opens
// another layer or calls one of the menu's own operations. There only with the setting "DebugMenuEnabled".
struct GameUserDefineDebugElement
{
    std::string tag; // "layer", "button" or "callback"
    std::vector<std::string> members;
    std::string execute; // a console's line, or the operation's name
    bool reqPdata = true, quitGame = false;
};

struct GameUserDefineDebugMenu
{
    static const std::map<std::string, GameUserDefineDebugElement>& Elements(); // by id; the last of several
    static std::map<std::string, GameUserDefineDebugElement> Read(std::string_view text);
};

class GameUserDefineDebugButton : public UIButton
{
    PLAIN_COMPONENT(GameUserDefineDebugButton)
    void Register(const std::string& id);

protected:
    void Created() override;

private:
    void Click();
    std::string m_id;
};

class GameDebugMenu : public UIWidget
{
    COMPONENT(GameDebugMenu)
    static void Follow(); // it is there, or not, as the settings say

    void OnButtonMenuDebugClick(); // opens the layer that was open last, or closes
    void OnUserButtonClick(const std::string& id);
    void OnButtonHideMe(); // for pictures
    void ShowDebugButton();

protected:
    void Created() override;

private:
    void EnterLayer(const std::string& id);
    Process RunCommand(GameUserDefineDebugElement element);
    void DialogsChanged();
    void CheckVisible(); // with "OnlyShowDebugOnOptions" beside that dialog alone
    void LateUpdate() override;

    Ref<UIButton> m_main;
    Ref<UIGrid> m_buttons;
    std::string m_layer = "<General>";
    bool m_on = false, m_isHidden = false;
};

// Brings the interface back after "hide".
class UIDebugHideUIPanel : public UIWidget
{
    PLAIN_COMPONENT(UIDebugHideUIPanel)
    void ShowMainUI();

protected:
    void Created() override;
};

} // namespace kelmor
