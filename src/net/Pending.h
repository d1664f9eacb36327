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
//     m_title->SetText(answer.Get<MSG_STORE_REFRESH_RSP>().title);
//
// A question that several may ask at once is joined, not refused:
//     const Answer answer = co_await m_list.Join<MSG_MAIL_LIST_REQ>();
//
// Masks and "updating" marks ask IsBusy and keep no flag of their own.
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

    // A deed: while one is under way, a second one isn't sent, and ends as busy.
    template <proto::MessageId id>
    Outcome<Answer> Call()
    {
        return m_latest.IsDone() ? Join<id>() : Outcome(Answer{.isBusy = true});
    }
    template <proto::MessageId id>
    Outcome<Answer> Call(RecordOf<id> record)
    {
        return m_latest.IsDone() ? Join<id>(std::move(record)) : Outcome(Answer{.isBusy = true});
    }
    template <proto::MessageId id>
    Outcome<Answer> Call(RecordOf<id> record, AheadMark)
    {
        return m_latest.IsDone() ? m_latest = Send<id>(std::move(record), Ahead) : Outcome(Answer{.isBusy = true});
    }

    // A question: who asks while it is under way shares its answer.
    template <proto::MessageId id>
    Outcome<Answer> Join()
    {
        return m_latest.IsDone() ? m_latest = Send<id>() : m_latest;
    }
    template <proto::MessageId id>
    Outcome<Answer> Join(RecordOf<id> record)
    {
        return m_latest.IsDone() ? m_latest = Send<id>(std::move(record)) : m_latest;
    }

    // The end of the latest call, for any number of waiters.
    const Outcome<Answer>& Latest() const { return m_latest; }

private:
    Outcome<Answer> m_latest;
    std::weak_ptr<const void> m_turn;
};

} // namespace kelmor
