#pragma once

#include "engine/Process.h"
#include "engine/Singleton.h"

#include <string>
#include <string_view>

namespace kelmor
{

// Dialogs about the version of the app. Log-in and start-up wait while one is open.
class AppUpdate : public Singleton<AppUpdate>
{
    PLAIN_COMPONENT(AppUpdate)
public:
    enum class Kind
    {
        None,
        Optional, // the player may decline
        Forced,   // reopens until the app has been updated
        TooNew    // the app is newer than the server supports
    };

    // Whether `version` is at least `required`. True if one of them isn't a version number.
    static bool IsVersionMatch(std::string_view required, std::string_view version);

    // Asks the version server for the latest version at start-up, and ends when the player may go on. Errors in the answer are
    // ignored.
    static Outcome<bool> CheckVersion();

    // While a dialog is open, only a stronger kind replaces it; returns false for others. An empty link leads to the store.
    bool Tell(Kind kind, std::string latest, const std::string& link);
    bool CanContinue() const { return m_open == Kind::None; }

    void OpenUpdateLink() const;
    // Call this when the server sends something that only a newer app understands. Does nothing while the question is open.
    Process AskToUpdate();

private:
    Process CheckVersionProcess(Resolver<bool> done);
    Process Show();
    Kind m_open = Kind::None;
    bool m_isAsking = false;
    std::string m_latest, m_link;
};

} // namespace kelmor
