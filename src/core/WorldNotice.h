#pragma once

#include "config/ChatText.h"

// A line in everybody's chat that a tap opens: "<special_challenge:42:13:Ansa>".
//     SendWorldNotify("special_challenge", {std::to_string(battleId), player.Name()});
// Names are other people's words: what would end the link, or a field in it, is taken out.
namespace kelmor
{

void SendWorldNotify(std::string_view type, const std::vector<std::string>& values);

class WorldChat
{
public:
    virtual ~WorldChat() = default;
    virtual void SendWorldNotify(std::string text) = 0;
    virtual bool HasAlliance() const { return false; } // the player is in one
    virtual void SendToAlliance(std::string /*text*/) {}
    // In the player's own name, and under his limits. False: he has been told why not.
    virtual bool Share(std::string /*text*/, bool /*toAlliance*/) { return false; }
    static WorldChat* s_current; // null: there is no chat yet
};

} // namespace kelmor
