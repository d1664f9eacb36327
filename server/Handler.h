#pragma once

#include "server/Player.h"

#include <algorithm>
#include <functional>

// What the server does with a request. A feature's handlers stand in a file of its own below server/features; being
// declared there is all it takes.
//     const Handler<MSG_MAIL_LIST_REQ> list = [](Player& player, MsgMailListReq& request) { ... };
//     const Handler<MSG_MANOR_ENTER_REQ> enter = [](Player& player) { ... };      // a request without a record
// The server runs one handler at a time.
namespace kelmor::practice
{

using AnyHandler = std::function<void(Player&, MessageBody&)>;

void AddHandler(MessageId id, AnyHandler handler);
void ReplaceHandler(MessageId id, AnyHandler handler); // for a test that looks at what arrives
const AnyHandler* FindHandler(MessageId id);

// What a feature tells somebody who has just come and asked for everything.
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
