#pragma once

#include "net/Send.h"

#include <memory>
#include <string>
#include <vector>

// A feature's pending requests. Each one ends: with an answer, an error, a lost connection, a time-out or a restart.
//     Pending m_refresh;
//
//     const auto turn = m_refresh.Take();                      // reserves it from the question to the answer; null if busy
//     if (!turn || !co_await Ask("STORE/TITLE", "STORE/TEXT")) co_return;
//     const Answer answer = co_await m_refresh.Call<MSG_STORE_REFRESH_REQ>({.name = m_store});
//     if (!answer) co_return;                                  // the player has seen the error; answer.error has the code
//     title->SetText(answer.Get<MSG_STORE_REFRESH_RSP>().title);
//
// `Call` allows one request at a time. With `Join`, only equal requests wait for each other:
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
    bool IsBusy() const { return IsWaiting() || !m_turn.expired(); }

    // For actions that exclude each other. While a request is pending, another one isn't sent and ends with isBusy.
    template <proto::MessageId id>
    Outcome<Answer> Call()
    {
        return IsWaiting() ? Answer{.isBusy = true} : Keep({}, Send<id>());
    }
    template <proto::MessageId id>
    Outcome<Answer> Call(RecordOf<id> record)
    {
        return IsWaiting() ? Answer{.isBusy = true} : Keep({}, Send<id>(std::move(record)));
    }
    template <proto::MessageId id>
    Outcome<Answer> Call(RecordOf<id> record, AheadMark)
    {
        return IsWaiting() ? Answer{.isBusy = true} : Keep({}, Send<id>(std::move(record), Ahead));
    }

    // For data, and for actions on different things, such as accepting several applicants. The request is sent even if others
    // are pending. If an equal one is pending, it isn't sent again, and the caller gets the same answer.
    template <proto::MessageId id>
    Outcome<Answer> Join()
    {
        std::string question = Name(id, nullptr);
        const Outcome<Answer>* equal = Find(question);
        return equal ? *equal : Keep(std::move(question), Send<id>());
    }
    template <proto::MessageId id>
    Outcome<Answer> Join(RecordOf<id> record)
    {
        const proto::MessageBody body(proto::BodyOf<id>::kField, record);
        std::string question = Name(id, &body);
        const Outcome<Answer>* equal = Find(question);
        return equal ? *equal : Keep(std::move(question), Send<id>(std::move(record)));
    }

    // The result of the latest request. Any number of callers can wait for it.
    Outcome<Answer> Latest() const { return m_requests.empty() ? Outcome<Answer>() : m_requests.back().answer; }

private:
    struct Request
    {
        std::string question; // in binary form; empty if it isn't shared
        Outcome<Answer> answer;
    };
    static std::string Name(proto::MessageId id, const proto::MessageBody* body);
    bool IsWaiting() const;
    const Outcome<Answer>* Find(const std::string& question) const; // null if no equal request is pending
    Outcome<Answer> Keep(std::string question, Outcome<Answer> answer);

    std::vector<Request> m_requests; // the pending ones and the latest one
    std::weak_ptr<const void> m_turn;
};

} // namespace kelmor
