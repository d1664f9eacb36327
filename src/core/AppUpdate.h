#pragma once

#include "engine/Process.h"
#include "engine/Singleton.h"

#include <string>
#include <string_view>

namespace kelmor
{

// What the player is told about the version of the app. Log-in and start-up wait meanwhile.
class AppUpdate : public Singleton<AppUpdate>
{
    PLAIN_COMPONENT(AppUpdate)
public:
    enum class Kind
    {
        None,
        Optional, // "no" lets the player go on
        Forced,   // comes back until the app is a newer one
        TooNew    // for this server
    };

    // Whether the second one is the first one or newer. A text that is no version hinders nobody.
    static bool IsVersionMatch(std::string_view required, std::string_view version);

    // Start-up asks the version server for the latest one, and goes on when the player does. Whatever is wrong with the
    // answer hinders nobody.
    static Outcome<bool> CheckVersion();

    // While one is open, only a stronger one counts; false for others. An empty link leads to the store.
    bool Tell(Kind kind, std::string latest, const std::string& link);
    Kind Open() const { return m_open; }
    bool CanContinue() const { return m_open == Kind::None; }

    void OpenUpdateLink() const;
    // For an answer that only a newer app understands.
    Process AskToUpdate();

private:
    Process CheckVersionProcess(Resolver<bool> done);
    Process Show();
    Kind m_open = Kind::None;
    std::string m_latest, m_link;
};

} // namespace kelmor
