#pragma once

#include "engine/Process.h"
#include "engine/Singleton.h"

#include <optional>
#include <string>

namespace kelmor
{

// Asks before log-in whether the game server is open. Whoever can't be asked stands in nobody's way.
class ServerStatusChecker : public Singleton<ServerStatusChecker>
{
    PLAIN_COMPONENT(ServerStatusChecker)
public:
    // Ends when the server is open. Until then the player sees that it is closed, and may ask again.
    static Outcome<bool> CheckWithRetry();
    static Outcome<std::optional<std::string>> Check(); // none: not known
    static bool IsServerOn(const std::string& status) { return status == "on"; }

private:
    Process GetServerStatus(std::string address, Resolver<std::optional<std::string>> status);
    Process WaitUntilOn(Resolver<bool> on);
};

} // namespace kelmor
