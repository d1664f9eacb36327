#pragma once

#include "net/Send.h"

#include <string_view>
#include <vector>

namespace kelmor
{

// Requests that have left or are about to, until their answers have been applied. Of several with one id the first ends
// first.
class OpenRequests
{
public:
    static constexpr int kQueued = 0; // instead of the number of a batch

    Outcome<Answer> Add(proto::MessageId id);
    void Leave(int batch); // all that were waiting
    std::vector<proto::MessageId> Of(int batch) const;

    // An answer or a push has been applied; it goes to whoever asked. One of its own batch comes before others.
    enum class Heard
    {
        Nobody,
        Asked,
        WasAhead // and is refused: what was done here isn't so
    };
    Heard Hear(int batch, proto::MessageId id, proto::ErrorCode error, std::shared_ptr<const proto::MessageBody> body = {});
    // Whether something was done ahead since the question to which this is the answer.
    bool IsOld(int batch, proto::MessageId id);
    // Whether something was done ahead that the server can't have known yet when it answered this batch.
    bool HasGoneOnSince(int batch) const;
    // Such a question is open again, for the next batch. False if the answer isn't old.
    bool Reopen(int batch, proto::MessageId id);
    // Of a request that was applied here ahead of the server, by its name. False if there is none.
    bool Confirm(int batch, std::string_view name, proto::ErrorCode error);

    // All answers of the batch have been applied: what it still waits for may come with a later one, until then.
    void Finish(int batch, double until);
    // There won't be any. True if something had been applied ahead.
    bool Lose(int batch, proto::ErrorCode error = proto::NETWORK_ERROR);
    bool TimeOut(double now); // likewise

private:
    struct Open
    {
        proto::MessageId id;
        proto::MessageId answer; // 0: none
        bool isAhead;            // and not confirmed yet
        int aheadBefore;         // how many had been done ahead when it was asked
        int batch = kQueued;
        double until = 0; // 0: its batch is under way
        Resolver<Answer> end{};
    };
    using Place = std::vector<Open>::iterator;

    template <class Test>
    Place Find(int batch, Test test);
    Place FindOld(int batch, proto::MessageId id);
    void End(Place place, proto::ErrorCode error);
    void LogAhead(const char* what, char end) const; // how far this client is ahead
    template <class Test>
    void EndAll(Test test, proto::ErrorCode error);
    template <class Test>
    bool LoseAll(Test test, proto::ErrorCode error);

    std::vector<Open> m_open;
    int m_ahead = 0; // so many have been done ahead
};

} // namespace kelmor
