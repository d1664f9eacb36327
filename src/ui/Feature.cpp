#include "ui/Feature.h"

#include "core/Game.h"
#include "core/GameModes.h"
#include "core/Starts.h"
#include "core/TipMgr.h"
#include "engine/ui/UIBackButton.h"
#include "net/NetworkMonitor.h"
#include "net/PlayerMessage.h"
#include "proto/player.pb.h"
#include "ui/GameScreenLoading.h"
#include "ui/IdleDetector.h"
#include "ui/Notices.h"
#include "ui/SlideShow.h"
#include "ui/StartScreens.h"
#include "ui/TutorialOverlay.h"
#include "ui/UIUtility.h"
#include "ui/Waiting.h"
#include "ui/hud/GameUICommon.h"
#include "ui/tools/ConsoleMgr.h"
#include "ui/tools/GameDebugMenu.h"
#include "ui/tools/GameDialogConsole.h"
#include "ui/tools/GamePanelLog.h"

namespace kelmor
{

using namespace proto;

namespace
{
class SampleTask : public Component, public ITask
{
    PLAIN_COMPONENT(SampleTask)
    bool TaskHasProgress() const override { return true; }
    float TaskProgress() const override { return 0.62f; }
    std::string TaskDescription() const override { return UIUtility::GetLocal("STARTUP/INITIALIZE_SYSTEMS"); }
};

// On the way to the city, the page that the player leaves is still shown. A second press would lead back by two places.
bool MayGoBack(UIBackButton& button)
{
    const bool isLeaving = GameModes::Current() == GAMEMODE_MANOR && !GameModes::Instance().HasWorld();
    return (!isLeaving || UIBackButton::s_front()) && TutorialOverlay::MayGoBack(button);
}
} // namespace

void RegisterUI(Game& game)
{
    RegisterCommonThings(game.things);
    UIUtility::FillAtlas();
    Tips::Add<UIPopLootCommonPanel>();
    Tips::Add<UIPopResTips>();
    OnConnecting().Add(&ShowConnecting);
    UIBackButton::s_front = [] { return GameUI::Objects() ? GameUI::Objects()->TopDialog() : nullptr; };
    UIBackButton::s_mayGoBack = &MayGoBack;
    PlayerMessage::OnPlayerDataAsked().Add([](MsgPlayerDataReq& request) {
        if (UILoadingSlideMgr::IsSkipped()) request.skipSliderShow = true;
    });

    game.starts.Add("TipMgr", &TipMgr::Init);
    game.notices.Add("Menu"); // of the HUD: quests and mail are its children
    HudButtons::Begin(game.notices);
    game.starts.Add("GameUICommon", &GameUICommon::Begin);
    game.starts.Add("ConsoleMgr", &ConsoleMgr::ConnectToLog);
    game.starts.Add("IdleDetector", &IdleDetector::Init);
    game.starts.Add("SlideShow", &UILoadingSlideMgr::Play);
    game.screens.Add<GameScreenInit>("Init", {.doAlpha = false, .chatButton = false});
    game.screens.Add<GameScreenLoading>("Loading", {.chatButton = false}).sample = [] {
        auto& task = Object::Make("sample").GetOrAdd<SampleTask>();
        GameUI::SwitchScreen("Loading", false, std::make_shared<UIScreenLoadingPassby>(task, "TitleScreen"));
    };

    game.dialogs.Add<GamePanelLog>("Log", {.priority = 2}).sample = [] {
        ConsoleMgr::ConnectToLog();
        GamePanelLog::SetVisible(true);
    };
    game.dialogs.Add<GameDialogConsole>("Console", {.priority = 2}).sample = [] {
        GameUI::OpenDialog("Console");
        GameDialogConsole::Instance()->AppendText(1, "Result: [00FF00]Welcome again");
        GameDialogConsole::Instance()->input->Set("ti");
    };
    game.starts.Add("DebugMenu", &GameDebugMenu::Follow);
    RegisterCommonDialogs(game.dialogs);
}

} // namespace kelmor
