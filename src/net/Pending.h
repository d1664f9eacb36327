#pragma once

#include "net/Send.h"

#include <memory>

// One request at a time, which always ends: with an answer, an error, a lost connection, a time-out or a restart.
//     Pending m_refresh;
//
//     const auto turn = m_refresh.Take();                      // from the question to the answer; empty for a second tap
//     if (!turn || !co_await Ask("STORE/TITLE", "STORE/TEXT")) co_return;
//     const Answer answer = co_await m_refresh.Call<MSG_STORE_REFRESH_REQ>({.name = m_store});
//     if (!answer) co_return;                                  // the player has been told; answer.error says why
//
// The answer's handler has run by then. Masks and "updating" marks ask IsBusy and keep no flag of their own.
namespace kelmor
{

class Pending
{
public:
    // Given back when the result goes, however the process ends.
    using Turn = std::shared_ptr<const void>;
    [[nodiscard]] Turn Take()
    {
        if (IsBusy()) return {};
        const auto turn = std::make_shared<const char>();
        m_turn = turn;
        return turn;
    }
    bool IsBusy() const { return !m_latest.IsDone() || !m_turn.expired(); }

    // While one is under way, a second one is refused.
    template <proto::MessageId id>
    Outcome<Answer> Call()
    {
        return m_latest.IsDone() ? m_latest = Send<id>() : Outcome<Answer>();
    }
    template <proto::MessageId id>
    Outcome<Answer> Call(RecordOf<id> record)
    {
        return m_latest.IsDone() ? m_latest = Send<id>(std::move(record)) : Outcome<Answer>();
    }
    template <proto::MessageId id>
    Outcome<Answer> Call(RecordOf<id> record, AheadMark)
    {
        return m_latest.IsDone() ? m_latest = Send<id>(std::move(record), Ahead) : Outcome<Answer>();
    }

    // The end of the latest call, for any number of waiters.
    const Outcome<Answer>& Latest() const { return m_latest; }

private:
    Outcome<Answer> m_latest;
    std::weak_ptr<const void> m_turn;
};

} // namespace kelmor
