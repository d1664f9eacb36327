#pragma once

#include "net/Send.h"
#include "player/Price.h"
#include "proto/player.pb.h"

namespace kelmor
{

// No tries are left, or fewer than the player wants: as many as he can hold, for gems. He has them at once.
//     static const TicketRefill kRefill{.ticket = ResPvpTicket, .price = {GameGemCurrency, 50}, .title = "PVP/REFILL_TITLE",
//                                       .text = "PVP/REFILL_COST_NOTICE", .tell = &TellOfRefill};      {0} tickets for {1}
//     if (co_await Refill(kRefill)) ...
struct TicketRefill
{
    proto::ResourceType ticket{};
    Price price{}; // nothing: none is offered
    Text title{}, text{};
    Outcome<Answer> (*tell)() = nullptr; // the server, ahead of it
    std::string sound{};
};
Task<bool> Refill(TicketRefill refill);

} // namespace kelmor
