#pragma once

#include "server/Player.h"

#include <algorithm>
#include <functional>

// Handles a request. Declare a feature's handlers in its own file below server/features; nothing else is needed.
//     const Handler<MSG_STORE_UPDATE_REQ> update = [](Player& player, const MsgStoreUpdateReq& request) { ... };
//     const Handler<MSG_MANOR_ENTER_REQ> enter = [](Player& player) { ... };      // a request without a record
// The server runs one handler at a time.
namespace kelmor::practice
{

using AnyHandler = std::function<void(Player&, MessageBody&)>;

void AddHandler(MessageId id, AnyHandler handler);
void ReplaceHandler(MessageId id, AnyHandler handler); // for tests that inspect requests
const AnyHandler* FindHandler(MessageId id);

// Sends a feature's messages after the player's data, at the log-in and each time the client reloads it, and at the player's
// midnight.
//     const AtEntry mail{&TellOfMail};
struct AtEntry
{
    explicit AtEntry(void (*tell)(Player&));
};
void TellAtEntry(Player& player);

template <MessageId id>
class Handler
{
public:
    template <class F>
    Handler(F handle)
    {
        if constexpr (std::is_invocable_v<F, Player&>)
            AddHandler(id, [handle](Player& player, MessageBody&) { handle(player); });
        else
            AddHandler(id, [handle](Player& player, MessageBody& body) { handle(player, body.Make(BodyOf<id>::kField)); });
    }
};

} // namespace kelmor::practice
