#pragma once

#include "config/ChatText.h"

// Posts a line with a link in the world chat: "<special_challenge:42:13:Ansa>".
//     SendWorldNotify("special_challenge", {std::to_string(battleId), player.Name()});
// Values may contain text from players, so characters that would end the link or a field are removed.
namespace kelmor
{

void SendWorldNotify(std::string_view type, const std::vector<std::string>& values);

class WorldChat
{
public:
    virtual ~WorldChat() = default;
    virtual void SendWorldNotify(std::string text) = 0;
    virtual bool HasAlliance() const { return false; } // whether the player is in one
    virtual void SendToAlliance(std::string /*text*/) {}
    virtual void SendTo(const std::string& /*userId*/, std::string /*text*/) {} // a command for the player's client
    // Posts in the player's name, within the player's chat limits. False if that wasn't allowed; the player has been told why.
    virtual bool Share(std::string /*text*/, bool /*toAlliance*/) { return false; }
    static WorldChat* s_current; // null: there is no chat
};

} // namespace kelmor
