#pragma once

#include "server/Player.h"

#include <functional>
#include <string>

// A developer's command for one player: from the game's console, or by hand:
//     curl 127.0.0.1:18500/gm/ban/id=10010000001
// Declared in a feature's file, like its handlers. What it returns is shown to whoever gave the command.
namespace kelmor::practice
{

struct Command
{
    using Do = std::function<std::string(Player&, const std::string& words)>;
    Command(std::string name, std::string help, Do run);

    std::string help;
    Do run;
};

// "id=10010000001/5" and "10010000001 5" name the player and leave "5"; without a name it is the one who asks.
// Throws for an unknown command, or when no player is meant.
std::string RunCommand(const std::string& name, const std::string& words,
                       const std::function<Player*(const std::string& id)>& find, Player* asking);

} // namespace kelmor::practice
