#pragma once

#include "engine/Event.h"
#include "engine/Process.h"
#include "proto/Confirmed.h"
#include "proto/envelope.pb.h"

#include <memory>
#include <optional>

// Telling the game server something. It leaves with the next batch, a tenth of a second later at most; before log-in it is
// refused. The answer belongs to whoever asked:
//     const Answer answer = co_await Send<MSG_TROPHY_CLAIM_REQ>({.id = id});
//     if (answer) ShowGains({.things = ThingsOf(answer.Get<MSG_TROPHY_CLAIM_RSP>().rewards)});
// What must be known whoever asked, and what comes unasked, is taken by a function that registers for it (net/Answers.h); it
// has run by then. Who asks more than once has a Pending (net/Pending.h).
//     Send<MSG_ITEM_SELL_REQ>({.id = "Potion", .count = 3}, Ahead);    // already done here: a refusal reloads the player
// Include the records' header, such as "proto/player.pb.h".
namespace kelmor
{

template <proto::MessageId id>
using RecordOf = typename proto::BodyOf<id>::Record;

// How a request has ended. Without an answer (no connection, before log-in, a restart) it is a NETWORK_ERROR. A refusal has
// been shown to the player already, unless the answer's own handler minds errors.
struct Answer
{
    proto::ErrorCode error = proto::NETWORK_ERROR;
    bool isBusy = false; // it was never sent: another one was under way
    std::shared_ptr<const proto::MessageBody> body{};

    explicit operator bool() const { return error == proto::NONE; }
    // What it brought; empty if it brought nothing, or a handler has taken it out.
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

// Before anything is done ahead of the server, and before the player is loaded anew: who has done something that the server
// doesn't know yet, as a held elixir has, tells it now, or the two would be heard in the wrong order.
Event<>& OnTellAll();

// For whoever knows the message only at run time.
Outcome<Answer> RequestServer(proto::MessageId id, std::optional<proto::MessageBody> body = {});

template <proto::MessageId id>
Outcome<Answer> Send()
{
    static_assert(!proto::IsDoneAhead(id), "the server only confirms this request: do it here first, and say Ahead");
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
