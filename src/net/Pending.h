#pragma once

#include "net/Send.h"

#include <memory>
#include <string>

// One request at a time, which always ends: with an answer, an error, a lost connection, a time-out or a restart.
//     Pending m_refresh;
//
//     const auto turn = m_refresh.Take();                      // from the question to the answer; empty for a second tap
//     if (!turn || !co_await Ask("STORE/TITLE", "STORE/TEXT")) co_return;
//     const Answer answer = co_await m_refresh.Call<MSG_STORE_REFRESH_REQ>({.name = m_store});
//     if (!answer) co_return;                                  // the player has been told; answer.error says why
//     title->SetText(answer.Get<MSG_STORE_REFRESH_RSP>().title);
//
// What is only asked, by several perhaps, is joined:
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

    // A deed: while anything is under way, a second one isn't sent, and ends as busy.
    template <proto::MessageId id>
    Outcome<Answer> Call()
    {
        return m_latest.IsDone() ? Begin(Send<id>()) : Answer{.isBusy = true};
    }
    template <proto::MessageId id>
    Outcome<Answer> Call(RecordOf<id> record)
    {
        return m_latest.IsDone() ? Begin(Send<id>(std::move(record))) : Answer{.isBusy = true};
    }
    template <proto::MessageId id>
    Outcome<Answer> Call(RecordOf<id> record, AheadMark)
    {
        return m_latest.IsDone() ? Begin(Send<id>(std::move(record), Ahead)) : Answer{.isBusy = true};
    }

    // A question: who asks the same while it is under way shares its answer.
    template <proto::MessageId id>
    Outcome<Answer> Join()
    {
        return IsAsked(id, nullptr) ? m_latest : m_latest = Send<id>();
    }
    template <proto::MessageId id>
    Outcome<Answer> Join(RecordOf<id> record)
    {
        const proto::MessageBody body(proto::BodyOf<id>::kField, record);
        return IsAsked(id, &body) ? m_latest : m_latest = Send<id>(std::move(record));
    }

    // The end of the latest call, for any number of waiters.
    const Outcome<Answer>& Latest() const { return m_latest; }

private:
    Outcome<Answer> Begin(Outcome<Answer> deed)
    {
        m_question.clear();
        return m_latest = std::move(deed);
    }
    bool IsAsked(proto::MessageId id, const proto::MessageBody* body); // and keeps the question in mind

    Outcome<Answer> m_latest;
    std::string m_question; // that is under way, as it is written; empty: a deed is
    std::weak_ptr<const void> m_turn;
};

} // namespace kelmor
