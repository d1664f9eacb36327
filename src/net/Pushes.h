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

// Changes that the server starts. Most kinds carry what an answer would, and go to that answer's handlers. The others have
// listeners of their own:
//     OnPush(PET_ALLIANCE_CHANGED).Add(&AllianceMgr::HandleChange);
Event<const proto::PushEvent&>& OnPush(proto::PushEventType kind);

void HandlePlayerPushEventNty(proto::MsgPlayerPushEventNty& pushes);

} // namespace kelmor
