#include "app/gallery/Gallery.h"

#include "app/gallery/Pictures.h"
#include "app/gallery/Shots.h"
#include "core/Ask.h"
#include "core/ButtonMgr.h"
#include "core/GameModes.h"
#include "core/NodeTable.h"
#include "engine/Engine.h"
#include "engine/Guard.h"
#include "engine/Localisation.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/ui/UIFlaws.h"
#include "engine/ui/UIPictures.h"
#include "player/PlayerMgr.h"
#include "social/chat/ChatSample.h"
#include "tutorial/overlay/GamePanelTutorial.h"
#include "tutorial/overlay/Pointers.h"
#include "ui/GamePanelMessage.h"
#include "ui/GameUI.h"
#include "ui/ScreenStates.h"
#include "ui/SlideShow.h"
#include "ui/Tabs.h"
#include "ui/hud/GameUICommon.h"
#include "ui/hud/HudSample.h"
#include "ui/options/ServicesSample.h"
#include "ui/tools/GameDebugMenu.h"

#include <filesystem>

namespace kelmor
{
namespace
{
constexpr double kSettleSeconds = 0.5; // fades, layouts, pictures
constexpr double kMostSeconds = 5;     // for slow transitions
constexpr double kTellSeconds = 2;     // for dialogs with animations
constexpr double kStorySeconds = 3.8;  // for samples with long animations, such as battle reports

bool s_isDrawn = true;

void Settle()
{
    const double begun = Clock::Real();
    const auto isSettled = [begun] {
        const double passed = Clock::Real() - begun;
        return passed >= kSettleSeconds && (GameUI::IsIdle() || passed >= kMostSeconds);
    };
    do Engine::Step(1.0 / 60);
    while (!isSettled());
}

// Closes news dialogs, because they would cover the screen to draw.
void PutNewsAside()
{
    for (int left = 5; left > 0 && GameUI::IsDialogOpened("CityNotice"); --left) {
        GameUI::CloseDialog("CityNotice");
        Settle();
    }
}

void Begin()
{
    if (Localisation::Languages().empty()) Localisation::AddFolder(GameFolder() + "/texts");
    if (GameUI::IsReady()) return;
    auto& root = Object::Make("UI Root").Add<UIRoot>();
    Object::Make("UI").Add<GameUIObjects>().MainUI.push_back(root);
    // A landscape instead of the world behind transparent screens.
    auto& land = Object::Make("land", &root.GetObject()).Add<UISprite>();
    land.SetName("landscape_dawn");
    land.SetSize({root.ActiveHeight() * 16 / 9, root.ActiveHeight()});
}

bool Save(const std::filesystem::path& folder, const std::string& name, bool shows)
{
    const std::vector<std::string> flaws = FindFlaws();
    for (const std::string& flaw : flaws) LogWarning("{}, {}: {}", folder.filename().string(), name, flaw);
    if (!shows) LogError("'{}' doesn't show", name);
    return shows && (!s_isDrawn || SaveShot(folder, name)) && flaws.empty();
}

// Draws the other tabs of a screen.
bool DrawTabs(const std::filesystem::path& folder, const std::string& screen, Object& shown)
{
    bool allThere = true;
    for (TabManager* tabs : shown.GetAllBelow<TabManager>(false)) {
        for (const std::string& filter : tabs->Offered()) {
            if (filter == tabs->Current()) continue;
            tabs->SwitchToTab(filter);
            Settle();
            PutNewsAside();
            allThere &= Save(folder, screen + "_" + tabs->Current(), true);
        }
        tabs->SwitchToTab(0);
    }
    return allThere;
}

// A sample may have led to another world, and from there not each place can be reached.
void BackToTheCity()
{
    const proto::GameMode mode = GameModes::Current();
    if (mode == proto::GAMEMODE_NONE || mode == proto::GAMEMODE_MANOR) return;
    GameModes::Instance().ChangeGameMode(proto::GAMEMODE_MANOR);
    Settle();
}

// Screens for choosing a team need a battle. The gallery uses one of the campaign.
Passby DataFor(const std::string& screen)
{
    const Passby data = DataOfScreen(screen);
    return data.IsNone() && screen.ends_with("EditTeam") ? DataOfScreen("BattlePveEditTeam") : data;
}

// Screens show the data of the current player. Samples add what that player rarely sees.
bool DrawAll(const std::filesystem::path& folder, const std::string& only)
{
    bool allThere = true;
    const auto isWanted = [&](const std::string& name) { return only.empty() || name == only; };
    for (const auto& screen : Screens::All()) {
        if (!isWanted(screen->name) || IsDrawnOnField(screen->name)) continue;
        BackToTheCity();
        if (screen->sample) {
            screen->sample();
            for (const double end = Clock::Real() + kStorySeconds; Clock::Real() < end;) Settle();
        } else
            GameUI::SwitchWhenIdle(screen->name, DataFor(screen->name));
        Settle();
        PutNewsAside();
        allThere &= Save(folder, screen->name, GameUI::CurrentScreen() == screen->name);
        if (GameUI::CurrentScreen() == screen->name)
            allThere &= DrawTabs(folder, screen->name, GameUI::PrimaryUI()->GetObject());
        for (const ScreenState& state : ScreenState::All()) {
            if (state.screen != screen->name) continue;
            state.show();
            Settle();
            PutNewsAside();
            allThere &= Save(folder, screen->name + "_" + state.name, GameUI::CurrentScreen() == screen->name);
        }
    }
    for (const auto& dialog : Dialogs::All()) {
        if (!isWanted(dialog->name)) continue;
        // So that the city is behind it, not the previous screen.
        if (Screens::Has("Empty") && GameUI::CurrentScreen() != "Empty") {
            GameUI::SwitchWhenIdle("Empty");
            Settle();
        }
        PutNewsAside();
        dialog->sample ? dialog->sample() : static_cast<void>(GameUI::OpenDialog(dialog->name));
        Settle();
        const bool shows = GameUI::IsDialogOpened(dialog->name);
        for (const double end = Clock::Real() + kTellSeconds; Clock::Real() < end && GameUI::IsDialogOpened(dialog->name);)
            Settle();
        const std::string name = dialog->name + (Screens::Has(dialog->name) ? "_dialog" : ""); // a screen has the same
        allThere &= Save(folder, name, shows);
        if (Object* shown = GameUI::Objects()->TopDialog()) allThere &= DrawTabs(folder, name, *shown);
        GameUI::CloseDialog(dialog->name);
        Settle();
    }
    if (isWanted("Options") && Dialogs::Has("Options")) {
        PutNewsAside();
        const ServicesSample services;
        GameUI::OpenDialog("Options", PlayerMgr::Instance());
        Settle();
        allThere &= Save(folder, "OptionsWithServices", GameUI::IsDialogOpened("Options"));
        GameUI::CloseDialog("Options");
        Settle();
    }
    return allThere;
}

bool DrawLesson(const std::filesystem::path& folder)
{
    GameUI::SwitchScreen("Manor", false); // the lesson points at one of its buttons
    Settle();
    GamePanelTutorial::Begin();
    TutorialOverlay& lesson = TutorialOverlay::Current();
    const UIWidget* battle = ButtonMgr::GetUI("ManorEnterCampaign");
    if (!battle) return Save(folder, "Lesson", false);
    lesson.ShowText({.content = "TUTORIAL/TOTHEROAD", .withPortrait = true, .portrait = "RIG_HC101_Maren"});
    TutorialOverlay::EnableOpMask(BoundsOf(*battle), TutorialOverlay::ArrowType::Down);
    for (int i = 0; i < 3; ++i) Settle(); // until the last letter
    const bool isThere = Save(folder, "Lesson", !lesson.IsTextHidden());
    lesson.HideText();
    TutorialOverlay::DisableOpMask(true);
    GameUI::SwitchScreen("Init", false);
    Settle();
    return isThere;
}

// Draws the overlays.
bool DrawOverlays(const std::filesystem::path& folder)
{
    GameUI::SwitchScreen("Init", false); // in the city, the sample's level would open the level-up dialog
    for (const auto& [text, type] : {std::pair{"Settings saved", MessageType::Normal},
                                     {"Your stores are nearly full", MessageType::Warning},
                                     {"The server can't be reached", MessageType::Error},
                                     {"Mail sent", MessageType::Success}})
        Toast(Text::Ready(text), type);
    Settle();
    const GamePanelMessage* toasts = GameUI::Front<GamePanelMessage>();
    bool allThere = Save(folder, "Toasts", toasts && toasts->Count() > 0);
    while (toasts && toasts->Count() > 0) Settle();
    {
        const HudSample sample;
        Settle();
        GameUI::SwitchScreen("Manor", false);
        Settle();
        GameUICommon* hud = GameUICommon::Current();
        allThere &= Save(folder, "HUD", hud);
        if (!hud) return false;
        hud->buttonTopRightMenu->GetObject().Tell(OnClick_);
        for (const auto& [name, widget] : {std::pair{"TipOfThing", hud->resPanel->GetObject().Children().front()},
                                           {"TipOfText", &hud->commonBuffPanel->Items().front()->GetObject()}}) {
            widget->Tell(OnPress_, true);
            Settle();
            allThere &= Save(folder, name, Tips::Shown());
            widget->Tell(OnPress_, false);
        }
        GameUI::SwitchScreen("Init", false); // the city may be behind it
        const ChatSample chat;
        for (const std::string& window : ChatSample::Windows()) {
            ChatSample::Show(window);
            Settle();
            allThere &= Save(folder, "Chat" + window, hud->ChatPanelActive() != (window == "Bar"));
        }
    }
    allThere &= DrawLesson(folder);
    if (GameDebugMenu* menu = GameUI::Front<GameDebugMenu>()) {
        menu->OnButtonMenuDebugClick();
        menu->OnUserButtonClick("Calendar"); // its longest layer
        Settle();
        PutNewsAside();
        allThere &= Save(folder, "DebugMenu", true);
        menu->GetObject().DestroyNow();
    }
    UILoadingSlideMgr* show = UILoadingSlideMgr::Show();
    for (int page = 1; show && page <= static_cast<int>(show->groups.size()); ++page) {
        for (const double end = Clock::Real() + 2; Clock::Real() < end;) Settle(); // pictures and texts fade in
        allThere &= Save(folder, fmt::format("SlideShow{}", page), show->CurrentGroup() == page);
        show->NextGroup();
    }
    if (show) show->GetObject().DestroyNow();
    return allThere && show;
}
} // namespace

bool DrawGallery(const std::filesystem::path& folder, const std::string& only)
{
    Begin();
    const bool areScreensThere = InAllShapes(folder, [&](const std::filesystem::path& shape) {
        Settle();
        const bool allThere = DrawAll(shape, only);
        return DrawOnField(shape, only) && allThere;
    });
    if (!only.empty() && only != "Overlays") return areScreensThere;
    return InAllShapes(folder, &DrawOverlays) && areScreensThere; // last: its sample takes the player's HUD away
}

bool CheckGallery(const ScreenShape& shape)
{
    s_isDrawn = false;
    const Guard restore = [] { s_isDrawn = true; };
    Begin();
    SetScreen(shape.width, shape.height);
    Settle();
    return DrawAll(shape.Name(), {});
}

} // namespace kelmor
