#pragma once

#include "engine/Process.h"
#include "engine/Singleton.h"

#include <optional>
#include <string>

namespace kelmor
{

// Asks the server before log-in whether it is open. If the status can't be determined, the player may continue.
class ServerStatusChecker : public Singleton<ServerStatusChecker>
{
    PLAIN_COMPONENT(ServerStatusChecker)
public:
    // Ends when the server is open. Until then it shows a message, and the player can check again.
    static Outcome<bool> CheckWithRetry();
    static Outcome<std::optional<std::string>> Check(); // empty: unknown
    static bool IsServerOn(const std::string& status) { return status == "on"; }

private:
    Process GetServerStatus(std::string address, Resolver<std::optional<std::string>> status);
    Process WaitUntilOn(Resolver<bool> on);
};

} // namespace kelmor
