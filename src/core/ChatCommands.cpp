#include "core/ChatCommands.h"

namespace kelmor
{

Event<proto::ChatCommand>& OnChatCommand()
{
    static Event<proto::ChatCommand> s_event;
    return s_event;
}

} // namespace kelmor
