#pragma once

#include "engine/Process.h"
#include "engine/Words.h"

// A word to the player, from any floor. The UI answers; without one a box is logged, a notice counts as read and a
// question as "no". A box that is closed, refused or dropped by a restart counts as "no" too.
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
    Text yes{}, no{}; // empty: the dialog's own words
    bool blur = false;
    bool onTop = false; // over everything, also over other prompts
    bool grayNo = false;
    bool redYes = false;
    bool backIsYes = false; // whoever goes back means it
    std::string costIcon{}; // a price below the text, in the currency of this icon
    int cost = 0;
};

void Toast(const Text& text, MessageType type = MessageType::Normal, float seconds = 3);
// A box with one button: true once it is confirmed, false if it never was.
Outcome<bool> Notice(const Text& title, const Text& text, const AskOptions& options = {});
// A question with two.
Outcome<bool> Ask(const Text& title, const Text& text, const AskOptions& options = {});

// Why the player has to stay outside.
enum class Closed
{
    Maintenance,  // of the server
    VersionTooNew // for the server
};
// Tells so until the player asks to come in again: true when the server is open, or at once for a version.
Outcome<bool> KeepOut(Closed reason);

// Who speaks to the player: the UI, or a test with a list of answers.
class Voice
{
public:
    virtual ~Voice() = default;
    virtual void Toast(const Text& text, MessageType type, float seconds) = 0;
    virtual Outcome<bool> Notice(const Text& title, const Text& text, const AskOptions& options) = 0;
    virtual Outcome<bool> Ask(const Text& title, const Text& text, const AskOptions& options) = 0;
    virtual Outcome<bool> KeepOut(Closed reason) = 0;

    // The latest speaks; the one before goes on when it leaves.
    static void Enter(Voice& voice);
    static void Leave(Voice& voice);
    static void SetUsual(Voice* voice); // speaks while nobody else does; null: the log
};

} // namespace kelmor
