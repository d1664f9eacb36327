#pragma once

#include "net/Send.h"
#include "player/Price.h"
#include "proto/player.pb.h"

namespace kelmor
{

// Offers to refill the player's tickets for gems. They are added at once.
//     static const TicketRefill kRefill{.ticket = ResPvpTicket, .price = {GameGemCurrency, 50}, .title = "PVP/REFILL_TITLE",
//                                       .text = "PVP/REFILL_COST_NOTICE", .tell = &TellOfRefill};      {0} tickets for {1}
//     if (co_await Refill(kRefill)) ...
struct TicketRefill
{
    proto::ResourceType ticket{};
    Price price{}; // empty: no refill is offered
    Text title{}, text{};
    Outcome<Answer> (*tell)() = nullptr; // sends the request to the server
    std::string sound{};
    std::string way{}; // the name of the question in the analytics
};
Task<bool> Refill(TicketRefill refill);

} // namespace kelmor
