#include "core/Ask.h"
#include "core/Game.h"
#include "core/GameCore.h"
#include "core/OpenPage.h"
#include "core/Starts.h"
#include "engine/Log.h"
#include "modes/device/InstallCallback.h"
#include "modes/device/NotificationMgr.h"
#include "modes/device/Outside.h"
#include "modes/device/PromoCodeInput.h"
#include "modes/device/QuestionnaireMgr.h"
#include "net/KNetworkClient.h"
#include "platform/Services.h"
#include "player/GameSettings.h"
#include "player/PlayerMgr.h"
#include "ui/GameUI.h"
#include "ui/hud/HudButtons.h"
#include "ui/tools/DebugConsoleMgr.h"

namespace kelmor
{

namespace
{
// The help desk's pages are opened in the browser.
struct HelpDesk : Living
{
    void Show(const HelpPage& page, const std::string& address)
    {
        if (page == HelpPage::FAQs) return Toast("HELP/NOT_HERE", MessageType::Warning);
        const std::string there = page == HelpPage::Privacy
                                      ? address
                                      : GameCore::GenerateZendeskUrl("returnTo", page == HelpPage::Forum ? "forum" : "help");
        OpenPage(there);
    }
};
bool HasHelpDesk() { return KNetworkClient::Exists() && !KNetworkClient::Instance().ServerAddr().empty(); }
void OpenHelpDesk()
{
    static HelpDesk desk;
    if (!OnHelpAsked().HasHandlers()) OnHelpAsked().Add(desk, &HelpDesk::Show);
}
void OpenPublisher()
{
    if (!SignInOf(SignInKind::Publisher).IsReady()) return LogWarning("Trying to open quorvane view but it's not ready!");
    OfPublisher().onWanted();
}
} // namespace

const Feature device = [](Game& game) {
    game.starts.Add("NotificationMgr", &NotificationMgr::RegisterEvents);
    game.starts.Add("NotificationMgr.CheckForDeviceInfoUpdate", &NotificationMgr::CheckForDeviceInfoUpdate);
    game.starts.Add("KToolbox", &OpenHelpDesk);
    game.starts.Add("DomobMgr", &DomobMgr::Active);
    game.starts.Add("SocialServices", &SocialServices::Initialize);
    game.starts.Add("KQuorvane", &KQuorvane::Begin);
    game.starts.Add("QuestionnaireMgr", &QuestionnaireMgr::Initialize);
    HudButtons::Of(HudButton::Help) = {.press = [] { OnHelpAsked()(HelpPage::Conversation, ""); }, .isShown = &HasHelpDesk};
    HudButtons::Of(HudButton::Forum) = {.press = [] { OnHelpAsked()(HelpPage::Forum, ""); }, .isShown = &HasHelpDesk};
    HudButtons::Of(HudButton::Quorvane) = {.press = &OpenPublisher,
                                           .isShown = [] { return OfPublisher().onWanted.HasHandlers(); }};
    HudButtons::Of(HudButton::Questionnaire) = {.press = [] { QuestionnaireMgr::Instance().OnOpenRequest(); },
                                                .isShown = [] { return QuestionnaireMgr::GetActiveInfo() != nullptr; }};
    game.dialogs.Add<GameDialogPromoCodeInput>("InputPromoCode", {.ofScreen = true}).sample = [] {
        GameUI::OpenDialog("InputPromoCode");
    };
};

const ConsoleCommand ask{"enablenotifications", "asks whether the player wants to be called back",
                         [](const ConsoleCommand::Words&) { NotificationMgr::Instance().AskUserNotificationEnable(); }};
// On this device, notifications are allowed either for all kinds or for none.
const ConsoleCommand shown{"showenablednotifications", "which kinds this device allows", [](const ConsoleCommand::Words&) {
                               const char* state = NotificationMgr::IsNotificationEnabled() ? "True" : "False";
                               Log("Notification Enable states: Alert: {0}, Badge: {0}, Sound: {0}", state);
                           }};

} // namespace kelmor
