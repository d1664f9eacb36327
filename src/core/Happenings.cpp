#include "core/Happenings.h"

#include "config/Session.h"

#include <map>

namespace kelmor
{
namespace
{
Session<std::map<proto::GameEventType, HappeningEvent>> s_events;
}

HappeningEvent& OnHappened(proto::GameEventType kind) { return (*s_events)[kind]; }

void Happened(const Happening& happening)
{
    OnHappened()(happening);
    if (happening.kind != proto::GAME_EVENT_TYPE_ALL) OnHappened(happening.kind)(happening);
}

} // namespace kelmor
