/*
 * Builds a developer menu from a configuration of elements linked by their ids. The main button
 * opens the current layer, for which EnterLayer creates one button per known member. A pressed
 * button sends its id upwards to OnUserButtonClick, which enters another layer, runs a console
 * command or calls an entry of kOperations, depending on the tag. Visibility depends on m_on,
 * m_isHidden, a setting and the current dialog, and CheckVisible has to be called after a change
 * to any of them.
 */
#include "ui/tools/GameDebugMenu.h"

#include "config/Configurations.h"
#include "core/Ask.h"
#include "core/GameCore.h"
#include "core/Restart.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/Text.h"
#include "engine/draw/Theme.h"
#include "engine/ui/UIRoot.h"
#include "platform/Services.h"
#include "player/GameSettings.h"
#include "player/Player.h"
#include "ui/GameUI.h"
#include "ui/options/FPSDisplay.h"
#include "ui/tools/DebugConsoleMgr.h"
#include "ui/tools/GamePanelLog.h"
#include "ui/tools/ResMap.h"

namespace kelmor
{
namespace
{
const Setting<bool> kEnabled{"DebugMenuEnabled", false}, kOnlyOnOptions{"OnlyShowDebugOnOptions", false};
constexpr Vec2 kButton{300, 72};
constexpr float kFromLeft = 20, kFromTop = 150; // below the player's portrait and resources
constexpr int kRows = 9;                        // then another column begins

void ToggleFPS()
{
    GameCore::SetDisplayFPS(!GameCore::DisplayFPS());
    FPSDisplay::Follow();
}
void Notify()
{
    Log("OnLocalNtfTest");
    Log("GlobalNotificationEnable: {}", LocalNotifications::Current().AreAllowed() ? "True" : "False");
    LocalNotifications::Current().Schedule(
        {.ticker = "test bar", .title = "test title", .text = "local notification test", .seconds = 6});
}
void HideMenu() { GameUI::Front<GameDebugMenu>()->OnButtonHideMe(); }

// The keys are the names that elements with the tag "callback" refer to. Renaming one here makes
// such a button do nothing, without a message.
const std::map<std::string, void (*)()> kOperations{
    {"OnButtonConsoleClick", [] { GameUI::OpenDialog("Console"); }},
    {"OnButtonMenuLogClick", [] { GamePanelLog::SetVisible(!GamePanelLog::Visible()); }},
    {"OnToggleFPS", &ToggleFPS},
    {"OnLocalNtfTest", &Notify},
    {"OnZendeskTest", [] { OnHelpAsked()(HelpPage::Conversation, ""); }},
    {"OnButtonHideMe", &HideMenu},
    {"OnButtonMenuDebugClick", [] { GameUI::Front<GameDebugMenu>()->OnButtonMenuDebugClick(); }},
    {"ShowDebugButton", [] { GameUI::Front<GameDebugMenu>()->ShowDebugButton(); }},
    {"HideMainUI", [] { GameUI::ChangeUIStatus(false); }},
    {"QuitGame", [] { Restart("debug menu"); }},
};

const Message<std::string> OnUserButtonClick_{"OnUserButtonClick"};

template <class Button>
Button& AddButton(Object& parent, const std::string& text)
{
    auto& button = Object::Make(text, &parent).Add<Button>();
    button.SetText(Text::Plain(text));
    button.SetSize(kButton);
    return button;
}
} // namespace

// ---- what it offers

std::map<std::string, GameUserDefineDebugElement> GameUserDefineDebugMenu::Read(std::string_view text)
{
    std::map<std::string, GameUserDefineDebugElement> elements;
    for (const std::string& one : ResMap::RegexGetArray(text)) {
        const ResMap map = ResMap::LoadFrom(one);
        const std::string tag = map.GetStr("tag");
        // Assignment lets a later element replace an earlier one with the same id. The two flags
        // are found by a single lower-case letter and have opposite defaults: "no" turns off
        // reqPdata and "yes" turns on quitGame, while an empty text leaves reqPdata true and
        // quitGame false.
        elements[map.GetStr("id")] = {.tag = tag,
                                      .members = Split(map.GetStr("member"), '/'),
                                      .execute = map.GetStr(tag == "button" ? "gm" : "callback"),
                                      .reqPdata = map.GetStr("reqPlayerData").find('n') == std::string::npos,
                                      .quitGame = map.GetStr("quitGame").find('y') != std::string::npos};
    }
    return elements;
}

const std::map<std::string, GameUserDefineDebugElement>& GameUserDefineDebugMenu::Elements()
{
    // Read once and kept until the program ends, so references and iterators into the map stay
    // valid. If the resource is missing, the map is empty and the menu opens without buttons.
    static const auto elements = [] {
        const AssetPtr text = LoadResource("debug_menu_config");
        return text ? Read(text->bytes) : std::map<std::string, GameUserDefineDebugElement>();
    }();
    return elements;
}

// ---- the menu

void GameUserDefineDebugButton::Created() { OnPressed(*this, &Self::Click); }
void GameUserDefineDebugButton::Register(const std::string& id) { m_id = id; }
// The button knows only its id. What a click means is decided by the menu above it.
void GameUserDefineDebugButton::Click() { SendUp(OnUserButtonClick_, m_id); }

void GameDebugMenu::Describe(Type<Self>& type) { type.On(OnUserButtonClick_, &Self::OnUserButtonClick); }

void GameDebugMenu::Follow()
{
    if (kEnabled) GameUI::Front<GameDebugMenu>();
}

void GameDebugMenu::Created()
{
    SetSize(kButton);
    m_main = &AddButton<UIButton>(GetObject(), "Debug");
    m_main->OnPressed(*this, &Self::OnButtonMenuDebugClick);
    Object& list = Object::Make("buttons", &GetObject());
    // Puts the list below the main button, separated by the usual gap.
    list.SetLocalPosition({0, -kButton.y - theme::kGap, 0});
    m_buttons = &list.Add<UIGrid>();
    m_buttons->cell = kButton + Vec2(theme::kGap);
    m_buttons->direction = Axis::Vertical;
    m_buttons->perLine = kRows;
    // Both events matter because the menu may be limited to the options dialog, and because
    // opening that dialog ends the hiding.
    On(GameUI::OnDialogOpened, &Self::DialogsChanged);
    On(GameUI::OnDialogClosed, &Self::DialogsChanged);
    CheckVisible();
}

void GameDebugMenu::OnButtonHideMe()
{
    // Closing the list as well means that only the main button is there when the menu returns.
    m_on = false;
    m_isHidden = true;
    CheckVisible();
}
void GameDebugMenu::ShowDebugButton()
{
    m_isHidden = false;
    CheckVisible();
}

// Shows a hidden menu again when the options are opened.
void GameDebugMenu::DialogsChanged() { GameUI::GetCurDialogName() == "Options" ? ShowDebugButton() : CheckVisible(); }

void GameDebugMenu::CheckVisible()
{
    // ShowDebugButton does not override the setting: with kOnlyOnOptions the menu still waits for
    // the options dialog.
    const bool isOffered = !m_isHidden && (!kOnlyOnOptions || GameUI::GetCurDialogName() == "Options");
    m_main->GetObject().SetActive(isOffered);
    m_buttons->GetObject().SetActive(isOffered && m_on);
}

void GameDebugMenu::LateUpdate()
{
    const UIRoot* root = UIRoot::Above(GetObject());
    if (!root) return;
    const Box screen = root->ScreenBox();
    // Repeated every frame, so the menu follows a change of the screen's size. The position is the
    // button's centre: with left 0 and top 720, it is x = 0 + 20 + 150 = 170 and y = 720 - 150 -
    // 36 = 534.
    const Vec3 place{screen.left + kFromLeft + kButton.x / 2, screen.top - kFromTop - kButton.y / 2, 0};
    if (GetObject().LocalPosition() != place) GetObject().SetLocalPosition(place);
}

void GameDebugMenu::OnButtonMenuDebugClick()
{
    m_on = !m_on;
    // The buttons are built anew at each opening, from the layer that was entered last.
    if (m_on) EnterLayer(m_layer);
    CheckVisible();
}

void GameDebugMenu::EnterLayer(const std::string& id)
{
    const auto& elements = GameUserDefineDebugMenu::Elements();
    const auto layer = elements.find(id);
    // An unknown id changes nothing, so the current layer and its buttons remain.
    if (layer == elements.end()) return;
    m_layer = id;
    for (Object* old : m_buttons->GetObject().Children()) old->Destroy();
    // Members without an element of their own are skipped. The id also serves as the button's
    // label.
    for (const std::string& member : layer->second.members)
        if (elements.contains(member)) AddButton<GameUserDefineDebugButton>(m_buttons->GetObject(), member).Register(member);
    m_buttons->LayoutLater();
}

void GameDebugMenu::OnUserButtonClick(const std::string& id)
{
    const auto& elements = GameUserDefineDebugMenu::Elements();
    const auto element = elements.find(id);
    if (element == elements.end()) return;
    // `element` points into the static map, not into the button, so it can still be used after
    // EnterLayer has destroyed the old buttons.
    if (element->second.tag == "layer") EnterLayer(id);
    if (element->second.tag == "button") RunCommand(element->second);
    const auto operation = kOperations.find(element->second.execute);
    if (element->second.tag == "callback" && operation != kOperations.end()) operation->second();
}

// The game begins anew only once the command has been answered.
Process GameDebugMenu::RunCommand(GameUserDefineDebugElement element)
{
    auto line = DebugConsoleMgr::ParseGMCommand(element.execute);
    if (!line) {
        LogError("Console could not accept user gm.");
        co_return;
    }
    // Lower case comes first, so that "{PlayerID}" is recognized in any spelling, and the inserted
    // id keeps its own capitals. For a user id of 42, "{PlayerID}/Gold" becomes "42/gold". Other
    // capitals in the parameter are lost.
    if (line->parameter) line->parameter = ReplaceAll(ToLower(*line->parameter), "{playerid}", Me().UserId());
    const bool isDone = co_await DebugConsoleMgr::Instance().ExecuteGMCommand(*line, element.reqPdata);
    // A failed command leaves the game running, even if the element asks to quit.
    if (isDone && element.quitGame) Restart("debug menu");
}

// ---- the way back

void UIDebugHideUIPanel::Created() { AddButton<UIButton>(GetObject(), "Show").OnPressed(*this, &Self::ShowMainUI); }
// Reverses the "HideMainUI" operation of the menu, which passes false.
void UIDebugHideUIPanel::ShowMainUI() { GameUI::ChangeUIStatus(true); }

} // namespace kelmor
