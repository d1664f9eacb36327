#pragma once

#include "engine/Process.h"
#include "engine/Words.h"

#include <functional>

// Shows messages and questions to the player, from any layer. The UI implements them. Without a UI, boxes are logged; a notice
// counts as confirmed and a question as "no". A box that is closed, refused or dropped by a restart also counts as "no".
//     Toast("MAIL/SENT");
//     if (!co_await Ask("HERO/SHARE_TITLE", "HERO/SHARE_TEXT", {.yes = "SHARE"})) co_return;
namespace kelmor
{

enum class MessageType
{
    Normal,
    Warning,
    Error,
    Success
};

struct AskOptions
{
    Text yes{}, no{}; // empty: the dialog's default labels
    bool blur = false;
    bool onTop = false; // in front of everything, including other prompts
    bool grayNo = false;
    bool redYes = false;
    bool backIsYes = false; // going back counts as "yes"
    std::string costIcon{}; // icon of the currency for `cost`, which is shown below the text
    int cost = 0;
    // For questions about something that can end by itself, such as an event. The box closes once this is false, and the answer
    // is "no". Empty: the question stays open.
    std::function<bool()> isCurrent{};
};

void Toast(const Text& text, MessageType type = MessageType::Normal, float seconds = 3);
// A box with one button. True once the player has confirmed it; false if it was dropped.
Outcome<bool> Notice(const Text& title, const Text& text, const AskOptions& options = {});
// A question with two buttons.
Outcome<bool> Ask(const Text& title, const Text& text, const AskOptions& options = {});

// Why the player can't enter the game.
enum class Closed
{
    Maintenance,  // the server is closed
    VersionTooNew // the app is newer than the server supports
};
// Shows the reason until the player asks to enter again. For Maintenance it ends with true once the server is open, for a
// version at once.
Outcome<bool> KeepOut(Closed reason);

// Implements the functions above: the UI, or a test with prepared answers.
class Voice
{
public:
    virtual ~Voice() = default;
    virtual void Toast(const Text& text, MessageType type, float seconds) = 0;
    virtual Outcome<bool> Notice(const Text& title, const Text& text, const AskOptions& options) = 0;
    virtual Outcome<bool> Ask(const Text& title, const Text& text, const AskOptions& options) = 0;
    virtual Outcome<bool> KeepOut(Closed reason) = 0;

    // The voice entered last is used. When it leaves, the one before it takes over.
    static void Enter(Voice& voice);
    static void Leave(Voice& voice);
    static void SetUsual(Voice* voice); // the default when no voice has entered; null: the log
};

} // namespace kelmor
