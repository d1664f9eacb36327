#pragma once

#include "engine/Event.h"
#include "proto/player.pb.h"

namespace kelmor
{

// Somebody in the chat says that the alliance's raid has changed ("ReloadAC") or that the player isn't in his alliance any more
// ("QuitAlliance"). Anybody can write that: whoever listens only asks the server.
//     OnChatCommand().Add(&AskHowItStands);
Event<proto::ChatCommand>& OnChatCommand();

} // namespace kelmor
