#pragma once

#include "net/Send.h"

#include <memory>
#include <string>

// One request at a time. It always ends: with an answer, an error, a lost connection, a time-out or a restart.
//     Pending m_refresh;
//
//     const auto turn = m_refresh.Take();                      // reserves it from the question to the answer; null if busy
//     if (!turn || !co_await Ask("STORE/TITLE", "STORE/TEXT")) co_return;
//     const Answer answer = co_await m_refresh.Call<MSG_STORE_REFRESH_REQ>({.name = m_store});
//     if (!answer) co_return;                                  // the player has seen the error; answer.error has the code
//     title->SetText(answer.Get<MSG_STORE_REFRESH_RSP>().title);
//
// Several callers that only request data can share one request:
//     const Answer answer = co_await m_list.Join<MSG_MAIL_LIST_REQ>();
//
// Use IsBusy to show that something is loading, instead of a flag of your own.
namespace kelmor
{

class Pending
{
public:
    // Released when it goes out of scope, however the process ends.
    using Turn = std::shared_ptr<const void>;
    [[nodiscard]] Turn Take()
    {
        if (IsBusy()) return {};
        const auto turn = std::make_shared<const char>();
        m_turn = turn;
        return turn;
    }
    bool IsBusy() const { return !m_latest.IsDone() || !m_turn.expired(); }

    // For actions. While a request is pending, another one isn't sent and ends with isBusy.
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

    // For requests without side effects. A caller that makes the same request while it is pending gets the same answer.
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

    // The result of the latest request. Any number of callers can wait for it.
    const Outcome<Answer>& Latest() const { return m_latest; }

private:
    Outcome<Answer> Begin(Outcome<Answer> deed)
    {
        m_question.clear();
        return m_latest = std::move(deed);
    }
    bool IsAsked(proto::MessageId id, const proto::MessageBody* body); // also remembers the request

    Outcome<Answer> m_latest;
    std::string m_question; // the pending request in binary form; empty for an action
    std::weak_ptr<const void> m_turn;
};

} // namespace kelmor
