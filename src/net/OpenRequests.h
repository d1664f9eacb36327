#pragma once

#include "net/Send.h"

#include <string_view>
#include <vector>

namespace kelmor
{

// Requests whose answers haven't been applied yet, including those not sent yet. Of several requests with the same id, the
// first one ends first.
class OpenRequests
{
public:
    static constexpr int kQueued = 0; // in place of a batch number: not sent yet

    Outcome<Answer> Add(proto::MessageId id);
    void Leave(int batch); // all waiting requests are sent with this batch

    // Ends the request that belongs to an answer or push, and passes the answer to the caller. Requests of the same batch are
    // checked first.
    enum class Heard
    {
        Nobody,
        Asked,
        WasAhead // refused, although the client had already applied it
    };
    Heard Hear(int batch, proto::MessageId id, proto::ErrorCode error, std::shared_ptr<const proto::MessageBody> body = {});
    // Whether the client has applied anything ahead of the server since it sent the request for this answer.
    bool IsOld(int batch, proto::MessageId id);
    // Whether the client has applied anything ahead that the server couldn't know when it answered this batch.
    bool HasGoneOnSince(int batch) const;
    // Sends an outdated request again with the next batch. False if it isn't outdated.
    bool Reopen(int batch, proto::MessageId id);
    // Confirms a request that was applied ahead, by its name. False if there is none.
    bool Confirm(int batch, std::string_view name, proto::ErrorCode error);

    // All answers of the batch have been applied. Those still missing may arrive with later batches until the time `until`.
    void Finish(int batch, double until);
    // The batch will bring no more answers. True if something had been applied ahead.
    bool Lose(int batch, proto::ErrorCode error = proto::NETWORK_ERROR);
    bool TimeOut(double now); // the same for requests whose time is up

private:
    struct Open
    {
        proto::MessageId id;
        proto::MessageId answer; // 0: none expected
        bool isAhead;            // applied ahead and not confirmed yet
        int aheadBefore;         // value of m_ahead when the request was made
        int batch = kQueued;
        double until = 0; // 0: the batch hasn't been answered yet
        Resolver<Answer> end{};
    };
    using Place = std::vector<Open>::iterator;

    template <class Test>
    Place Find(int batch, Test test);
    Place FindOld(int batch, proto::MessageId id);
    void End(Place place, proto::ErrorCode error);
    void LogAhead(const char* what, char end) const; // logs how many requests are unconfirmed
    template <class Test>
    void EndAll(Test test, proto::ErrorCode error);
    template <class Test>
    bool LoseAll(Test test, proto::ErrorCode error);

    std::vector<Open> m_open;
    int m_ahead = 0; // number of changes applied ahead so far
};

} // namespace kelmor
