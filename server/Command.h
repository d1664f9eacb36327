#pragma once

#include "server/Player.h"

#include <functional>
#include <string>

// A developer command that concerns one player. It comes from the game's console or by hand:
//     curl 127.0.0.1:18500/gm/ban/id=10010000001
// Declared in a feature's file, like its handlers. The returned text is shown in the console.
namespace kelmor::practice
{

struct Command
{
    using Do = std::function<std::string(Player&, const std::string& words)>;
    Command(std::string name, std::string help, Do run);

    std::string help;
    Do run;
};

// "id=10010000001/5" and "10010000001 5" name the player and pass "5" to the command. Without an id, the command is for the
// player who sent it. Throws if the command is unknown or there is no player.
std::string RunCommand(const std::string& name, const std::string& words,
                       const std::function<Player*(const std::string& id)>& find, Player* asking);

} // namespace kelmor::practice
