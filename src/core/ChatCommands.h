#pragma once

#include "engine/Event.h"
#include "proto/player.pb.h"

namespace kelmor
{

// A chat message says that the alliance's raid has changed ("ReloadAC") or that the player is no longer in the alliance
// ("QuitAlliance"). Any player can write such a message, so handlers must not trust it: they only ask the server.
//     OnChatCommand().Add(&AskHowItStands);
Event<proto::ChatCommand>& OnChatCommand();

} // namespace kelmor
