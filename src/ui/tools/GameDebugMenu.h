#pragma once

#include "engine/Process.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UILayouts.h"

#include <map>

namespace kelmor
{

// A menu for developers on all screens, defined in resources/debug_menu_config.txt. Its buttons run console commands, open
// further layers or call operations of the menu. Only available with the setting "DebugMenuEnabled".
struct GameUserDefineDebugElement
{
    std::string tag; // "layer", "button" or "callback"
    std::vector<std::string> members;
    std::string execute; // a console command, or the operation's name
    bool reqPdata = true, quitGame = false;
};

struct GameUserDefineDebugMenu
{
    static const std::map<std::string, GameUserDefineDebugElement>& Elements(); // by id; the last one if an id is repeated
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
    static void Follow(); // shows or hides it according to the settings

    void OnButtonMenuDebugClick(); // opens the last layer, or closes the menu
    void OnUserButtonClick(const std::string& id);
    void OnButtonHideMe(); // hides the UI for screenshots
    void ShowDebugButton();

protected:
    void Created() override;

private:
    void EnterLayer(const std::string& id);
    Process RunCommand(GameUserDefineDebugElement element);
    void DialogsChanged();
    void CheckVisible(); // with the setting "OnlyShowDebugOnOptions", only shown with the options dialog
    void LateUpdate() override;

    Ref<UIButton> m_main;
    Ref<UIGrid> m_buttons;
    std::string m_layer = "<General>";
    bool m_on = false, m_isHidden = false;
};

// Shows the UI again after it was hidden.
class UIDebugHideUIPanel : public UIWidget
{
    PLAIN_COMPONENT(UIDebugHideUIPanel)
    void ShowMainUI();

protected:
    void Created() override;
};

} // namespace kelmor
