#pragma once

#include "engine/Event.h"

#include <cstdint>

namespace kelmor
{

namespace proto
{
enum PushEventType : std::int32_t;
struct MsgPlayerPushEventNty;
struct PushEvent;
} // namespace proto

// Messages that the server sends on its own. Most carry the same data as an answer and go to that answer's handlers. For the
// others, subscribe here:
//     OnPush(PET_ALLIANCE_CHANGED).Add(&AllianceMgr::HandleChange);
Event<const proto::PushEvent&>& OnPush(proto::PushEventType kind);

void HandlePlayerPushEventNty(proto::MsgPlayerPushEventNty& pushes);

} // namespace kelmor
