#pragma once

#include "proto/message_id.pb.h"

namespace kelmor::proto
{

// Whether the client applies the request itself before sending it, and the server confirms it with MSG_PRE_CALC_RSP. Some of
// these requests also have an answer of their own.
constexpr bool IsConfirmed(MessageId request)
{
    return AnswerTo(request) == MSG_PRE_CALC_RSP || request == MSG_TOWER_CAHNGE_REQ || request == MSG_TROOP_SUMMON_REQ ||
           request == MSG_RUNE_SOUL_BIND_REQ || request == MSG_RUNE_SOUL_UNBIND_REQ;
}

// Whether the client applies the request itself, but the server answers with the result instead of a confirmation.
constexpr bool IsAnsweredAhead(MessageId request)
{
    switch (request) {
    case MSG_OPEN_CHEST_REQ:
    case MSG_TOWER_UPGRADE_REQ:
    case MSG_TOWER_ADD_STAR_REQ:
    case MSG_TROOP_UPGRADE_REQ:
    case MSG_TROOP_TACIT_UPGRADE_REQ:
    case MSG_TROOP_ABILITY_ROLL_CHOOSE_REQ:
    case MSG_SELL_TROOP_REQ:
    case MSG_SELL_MULTI_TROOP_REQ:
    case MSG_COMBAT_OPPONENT_LIST_REQ: // a new list of opponents for gold
    case MSG_PVP_REFILL_REQ:
    case MSG_SIEGE_GATHER_REQ:
        return true;
    default:
        return false;
    }
}

// Whether the client applies the request itself before sending it. If the server refuses it, the player's data is reloaded.
constexpr bool IsDoneAhead(MessageId request) { return IsConfirmed(request) || IsAnsweredAhead(request); }

} // namespace kelmor::proto
