#include "ui/Feature.h"
#include "ui/GainsDialog.h"
#include "ui/InformationDialogs.h"
#include "ui/NameDialog.h"
#include "ui/ResourceDialogs.h"
#include "ui/UIUtility.h"
#include "ui/Waiting.h"

namespace kelmor
{

using namespace proto;

// Samples for the gallery.
namespace
{
std::vector<Thing> SampleThings()
{
    return {ThingOf(GameGoldCurrency, 12500), ThingOf(GameGemCurrency, 50), ThingOf(GameItem, 3, "Elixir_Medium"),
            ThingOf(GameItem, 1, "ChestGoldKey")};
}

// For the gallery.
const Text kRules = Text::Ready(
    "[b]The course of a season[/b]\n\nEach season lasts four weeks. Whoever fights at least three battles a day moves up one "
    "league at its end; the ten best of a league move up two.\n\n[b]What you win[/b]\n\nEvery victory brings arena coins, and "
    "every tenth one a chest. Defeats take away rating, never coins. Who defends successfully gets half of what an attacker "
    "would have won.\n\n[b]Fair play[/b]\n\nNobody can be attacked more than five times a day. After a lost defence your city "
    "is safe for an hour.\n\n[b]The end of a season[/b]\n\nRatings above 2,000 are halved down to that number. Rewards come "
    "by mail, and wait there for thirty days.");
Text Words(const char* words) { return Text::Ready(words); }
} // namespace

// Dialogs with smaller numbers are in front. A dialog needs a smaller number than those from which it can be opened, otherwise
// it waits until they are closed. Features use 100 for pages and lists, 90 for what opens over them, 80 and 70 for other
// players and fights, which can be looked at from everywhere. Questions and warnings are in front of all features.
void RegisterCommonDialogs(Dialogs& dialogs)
{
    dialogs.Add<GameDialogSolidColor>("Black", {.priority = 1});
    dialogs.Add<GameDialogMessage>("MessageTop", {.priority = 5}).sample = [] {
        MessageBoxTop({.title = Words("Connection lost"),
                       .content = Words("The server can't be reached. Your progress is safe."),
                       .confirmText = Words("Restart")});
    };
    // Without a fade, because the UI would be busy meanwhile, and an answer that arrives then couldn't open its screen.
    dialogs.Add<GameDialogConnecting>("Connecting", {.priority = 8, .doAlpha = false}).sample = [] {
        ShowConnecting(true, {});
    };
    dialogs.Add<GameDialogCinematic>("Cinematic", {.priority = 10}).sample = [] { ShowDialog("Cinematic", UICinematicInfo{}); };

    dialogs.Add<GameDialogPrompt>("PerfectPrompt", {.priority = 14}).sample = [] {
        PerfectPrompt({.title = Words("Leave the alliance?"),
                       .content = Words("You can join another one after [F4C869]24 hours[-] only."),
                       .confirmText = Words("Leave"),
                       .useGrayCancel = true,
                       .useRedConfirm = true});
    };
    dialogs.Add<GameDialogMessage>("Message", {.priority = 16}).sample = [] {
        MessageBox({.title = Words("Well done"), .content = Words("The bridge at Varn is yours.")});
    };
    dialogs.Add<GameDialogPrompt>("Prompt", {.priority = 18, .ofScreen = true}).sample = [] {
        Prompt({.title = Words("Retreat?"), .content = Words("The food for this battle is lost.")});
    };
    dialogs.Add<GameDialogPrompt>("PettyPrompt", {.priority = 20, .ofScreen = true}).sample = [] {
        PettyPrompt(
            {.title = Words("Sell the rune?"), .content = Words("It brings [F4C869]1,200[-] gold."), .useGrayCancel = true});
    };
    dialogs.Add<GameDialogMessageLarge>("MessageLarge", {.priority = 22}).sample = [] {
        MessageBoxLarge({.title = Words("A new season"), .content = kRules});
    };
    dialogs.Add<GameDialogMessage>("MessageWithoutButton", {.priority = 22}).sample = [] {
        ShowDialog("MessageWithoutButton", UIMessageInfo{.title = Words("Battle chess"),
                                                         .content = Words("Hire pieces, place them, and watch them fight."),
                                                         .showCloseButton = false});
    };
    dialogs.Add<GameDialogNotification>("Notification", {.priority = 22}).sample = [] {
        Notification({.title = Words("Shall we tell you?"),
                      .content1 = Words("When your troops are fed, and when somebody attacks your city."),
                      .content2 = Words("You can change it in the settings at any time."),
                      .confirmText = "YES",
                      .cancelText = "NO"});
    };

    dialogs.Add<GameDialogResourceRecharge>("ResourceRecharge", {.priority = 24, .ofScreen = true}).sample = [] {
        ResourceRecharge({.desc = Text("RECHANGE_DESC", {UIUtility::GetLocal("GAMETHING/GEM")})});
    };
    dialogs.Add<GameDialogLackForResource>("LackForResource", {.priority = 24, .ofScreen = true}).sample = [] {
        LackForResource({.title = Words("Too few tokens"),
                         .content = Words("A tournament takes five."),
                         .resource = GameTournamentToken,
                         .resourceCount = 3,
                         .resourceCapacity = 5});
    };
    dialogs.Add<GameDialogStoreRefreshConfirmation>("StoreRefreshConfirmation", {.priority = 26, .ofScreen = true}).sample =
        [] {
            PromptGemCost({.title = Words("Refresh the store?"),
                           .content = Words("All wares are new then."),
                           .cost = 150,
                           .costIcon = "icon_resgemcurrency"});
        };
    dialogs.Add<GameDialogResourceCostConfirm>("ResourceCostConfirm", {.priority = 26, .ofScreen = true}).sample = [] {
        ResourceCostConfirm(
            {.title = Words("Build the tower?"), .content = Words("It takes all of this."), .items = SampleThings()});
    };
    dialogs.Add<GameDialogCityNoticeInfo>("CityNotice", {.priority = 30}).sample = [] {
        CenterMessage(
            {.title = Words("The merchant is here"), .content = Words("He stays until sunset, and so do his prices.")});
    };
    dialogs.Add<DialogGameThingGainsNew>("GameThingGains", {.priority = 40}).sample = [] {
        ShowGains({.things = SampleThings()});
    };
    dialogs.Add<GameDialogPresetTeamSet>("PresetTeamSet", {.priority = 90}).sample = [] {
        Show(UIPresetNameInfo{"Vanguard", "EDITTEAM/PRESET_POP_TITLE"});
    };
    dialogs.Add<GameDialogRule>("Rule", {.priority = 50, .ofScreen = true}).sample = [] {
        ShowRule({.title = Words("Arena rules"), .content = kRules, .QAUrl = "https://example.org"});
    };
    dialogs.Add<DialogMoreTips>("MoreTips", {.priority = 50});
}

} // namespace kelmor
