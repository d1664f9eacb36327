#pragma once

#include "engine/Process.h"
#include "proto/Confirmed.h"
#include "proto/envelope.pb.h"

#include <optional>

// Telling the game server something. It leaves with the next batch, a tenth of a second later at most; before log-in it is
// refused. The answer goes to the function that registered for it (net/Answers.h).
//     Send<MSG_MAIL_LIST_REQ>();
//     Send<MSG_FAVORITE_RUNE_REQ>({.runeId = rune, .favorite = true});
//     Send<MSG_ITEM_SELL_REQ>({.id = "Potion", .count = 3}, Ahead);    // already done here: a refusal reloads the player
// Include the records' header, such as "proto/player.pb.h". Who waits for the end has a Pending (net/Pending.h).
namespace kelmor
{

// How a request has ended. Without an answer (no connection, before log-in, a restart) it is a NETWORK_ERROR.
struct Answer
{
    proto::ErrorCode error = proto::NETWORK_ERROR;
    explicit operator bool() const { return error == proto::NONE; }
};

enum AheadMark
{
    Ahead
};

// For whoever knows the message only at run time.
Outcome<Answer> RequestServer(proto::MessageId id, std::optional<proto::MessageBody> body = {});

template <proto::MessageId id>
using RecordOf = typename proto::BodyOf<id>::Record;

template <proto::MessageId id>
Outcome<Answer> Send()
{
    static_assert(!proto::IsConfirmed(id), "the server only confirms this request: do it here first, and say Ahead");
    return RequestServer(id);
}
template <proto::MessageId id>
Outcome<Answer> Send(RecordOf<id> record)
{
    static_assert(!proto::IsConfirmed(id), "the server only confirms this request: do it here first, and say Ahead");
    return RequestServer(id, proto::MessageBody(proto::BodyOf<id>::kField, std::move(record)));
}
template <proto::MessageId id>
Outcome<Answer> Send(RecordOf<id> record, AheadMark)
{
    static_assert(proto::IsConfirmed(id), "the server doesn't confirm this request: let its answer do the work");
    return RequestServer(id, proto::MessageBody(proto::BodyOf<id>::kField, std::move(record)));
}

} // namespace kelmor
