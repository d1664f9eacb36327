#pragma once

#include "proto/message_id.pb.h"

namespace kelmor::proto
{

// Requests whose effect the client has already applied to itself. The server confirms them with MSG_PRE_CALC_RSP; some have
// an answer of their own as well.
constexpr bool IsConfirmed(MessageId request)
{
    return AnswerTo(request) == MSG_PRE_CALC_RSP || request == MSG_TOWER_CAHNGE_REQ || request == MSG_TROOP_SUMMON_REQ ||
           request == MSG_RUNE_SOUL_BIND_REQ || request == MSG_RUNE_SOUL_UNBIND_REQ;
}

} // namespace kelmor::proto
