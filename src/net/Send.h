#pragma once

#include "engine/Event.h"
#include "engine/Process.h"
#include "proto/Confirmed.h"
#include "proto/envelope.pb.h"

#include <memory>
#include <optional>

// Sends a request to the game server, with the next batch and at most a tenth of a second later. Before log-in it is refused.
// The caller gets the answer:
//     const Answer answer = co_await Send<MSG_TROPHY_CLAIM_REQ>({.id = id});
//     if (answer) ShowGains({.things = ThingsOf(answer.Get<MSG_TROPHY_CLAIM_RSP>().rewards)});
// If other features need the answer as well, or if the server sends it unasked, register a handler for it (net/Answers.h).
// Handlers run before the caller continues. To prevent several requests at a time, use Pending (net/Pending.h).
//     Send<MSG_ITEM_SELL_REQ>({.id = "Potion", .count = 3}, Ahead);    // already applied here; a refusal reloads the data
// Include the records' header, such as "proto/player.pb.h".
namespace kelmor
{

template <proto::MessageId id>
using RecordOf = typename proto::BodyOf<id>::Record;

// The result of a request. Without an answer (no connection, not logged in, a restart) the error is NETWORK_ERROR, after an
// expired session SESSION_EXP. The player has already seen the error, unless a handler takes errors itself or the server has
// only left out this answer.
struct Answer
{
    proto::ErrorCode error = proto::NETWORK_ERROR;
    bool isBusy = false; // not sent, because another request was pending
    std::shared_ptr<const proto::MessageBody> body{};

    explicit operator bool() const { return error == proto::NONE; }
    // The record in the answer. Empty if there is none or a handler has moved its data.
    template <proto::MessageId id>
    const RecordOf<id>& Get() const
    {
        static const RecordOf<id> none{};
        const RecordOf<id>* record = body ? body->Find(proto::BodyOf<id>::kField) : nullptr;
        return record ? *record : none;
    }
};

enum AheadMark
{
    Ahead
};

// Raised before a change is applied ahead of the server and before the player's data is reloaded. Features that collect changes
// (such as elixirs used while a button is held) send them now, so that the server gets everything in the right order.
Event<>& OnTellAll();

// For callers that only know the message at run time.
Outcome<Answer> RequestServer(proto::MessageId id, std::optional<proto::MessageBody> body = {});

template <proto::MessageId id>
Outcome<Answer> Send()
{
    static_assert(!proto::IsDoneAhead(id), "the server only confirms this request: do it here first, and say Ahead");
    if constexpr (requires { proto::BodyOf<id>::kField; })
        return RequestServer(id, proto::MessageBody(proto::BodyOf<id>::kField, RecordOf<id>{})); // an empty record
    else
        return RequestServer(id);
}
template <proto::MessageId id>
Outcome<Answer> Send(RecordOf<id> record)
{
    static_assert(!proto::IsDoneAhead(id), "the server only confirms this request: do it here first, and say Ahead");
    return RequestServer(id, proto::MessageBody(proto::BodyOf<id>::kField, std::move(record)));
}
template <proto::MessageId id>
Outcome<Answer> Send(RecordOf<id> record, AheadMark)
{
    static_assert(proto::IsDoneAhead(id), "the server doesn't confirm this request: let its answer do the work");
    OnTellAll()();
    return RequestServer(id, proto::MessageBody(proto::BodyOf<id>::kField, std::move(record)));
}

} // namespace kelmor
