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

// Requests that the client applies to itself as well, but whose own answer tells how they ended.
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
    case MSG_COMBAT_OPPONENT_LIST_REQ: // others for gold
    case MSG_PVP_REFILL_REQ:
    case MSG_SIEGE_GATHER_REQ:
        return true;
    default:
        return false;
    }
}

// What is done here first and then told: a refusal reloads the player.
constexpr bool IsDoneAhead(MessageId request) { return IsConfirmed(request) || IsAnsweredAhead(request); }

} // namespace kelmor::proto
