#include "net/OpenRequests.h"

#include "engine/Log.h"
#include "engine/Numbers.h"

#include <algorithm>

namespace kelmor
{

using namespace proto;

Outcome<Answer> OpenRequests::Add(MessageId id)
{
    const MessageId answer = AnswerTo(id);
    m_ahead += IsDoneAhead(id);
    m_open.push_back({id, answer == MSG_PRE_CALC_RSP ? MessageId{} : answer, IsConfirmed(id), m_ahead});
    if (m_open.back().isAhead) LogAhead("send", '+');
    return m_open.back().end.GetOutcome();
}

void OpenRequests::Leave(int batch)
{
    for (auto open = m_open.rbegin(); open != m_open.rend() && open->batch == kQueued; ++open) open->batch = batch;
}

void OpenRequests::LogAhead(const char* what, char end) const
{
    if (!LogWanted(LogKind::Log)) return;
    const auto count = std::ranges::count_if(m_open, &Open::isAhead);
    Log("pre calc {}, count {} : {:*>{}}", what, count, end, std::max<std::ptrdiff_t>(count, 1));
}

template <class Test>
OpenRequests::Place OpenRequests::Find(int batch, Test test)
{
    const auto own = std::ranges::find_if(m_open, [&](const Open& open) { return open.batch == batch && test(open); });
    if (own != m_open.end()) return own;
    return std::ranges::find_if(m_open, [&](const Open& open) { return open.batch != kQueued && test(open); });
}

void OpenRequests::End(Place place, ErrorCode error)
{
    place->end.Resolve({error});
    m_open.erase(place);
}

template <class Test>
void OpenRequests::EndAll(Test test, ErrorCode error)
{
    for (Open& open : m_open)
        if (test(open)) open.end.Resolve({error});
    std::erase_if(m_open, test);
}

OpenRequests::Heard OpenRequests::Hear(int batch, MessageId id, ErrorCode error, std::shared_ptr<const MessageBody> body)
{
    // A refusal may have the request's own id.
    auto open = Find(batch, [&](const Open& one) { return one.answer == id || (one.id == id && error != NONE); });
    // Requests without an answer are refused by an exception that doesn't name them.
    const auto canBeMeant = [&](const Open& one) { return one.batch == batch && one.answer == MessageId{} && !one.isAhead; };
    if (open == m_open.end() && id == MSG_EXCEPTION_RSP && error != NONE && std::ranges::count_if(m_open, canBeMeant) == 1)
        open = std::ranges::find_if(m_open, canBeMeant);
    if (open == m_open.end()) return Heard::Nobody;
    const bool isRefusedAhead = error != NONE && IsDoneAhead(open->id);
    open->end.Resolve({.error = error, .body = std::move(body)});
    if (open->isAhead && error == NONE)
        open->answer = {};
    else
        m_open.erase(open);
    return isRefusedAhead ? Heard::WasAhead : Heard::Asked;
}

OpenRequests::Place OpenRequests::FindOld(int batch, MessageId id)
{
    const auto open = Find(batch, [&](const Open& one) { return one.answer == id; });
    return open == m_open.end() || open->aheadBefore == m_ahead ? m_open.end() : open;
}

bool OpenRequests::IsOld(int batch, MessageId id)
{
    const auto open = Find(batch, [&](const Open& one) { return one.answer == id; });
    if (open == m_open.end()) return false;
    const int before = open->aheadBefore;
    if (IsDoneAhead(open->id)) OnTellAll()(); // includes changes that are being made at this moment
    return before != m_ahead;
}

// Answers are applied in the order of their batches and, within a batch, in the order of the requests.
bool OpenRequests::HasGoneOnSince(int batch) const
{
    return std::ranges::any_of(
        m_open, [=](const Open& open) { return IsDoneAhead(open.id) && (open.batch == kQueued || open.batch >= batch); });
}

bool OpenRequests::Reopen(int batch, MessageId id)
{
    const auto open = FindOld(batch, id);
    if (open == m_open.end()) return false;
    Open again = std::move(*open);
    m_open.erase(open);
    again.batch = kQueued;
    again.until = 0;
    again.aheadBefore = m_ahead;
    m_open.push_back(std::move(again));
    return true;
}

bool OpenRequests::Confirm(int batch, std::string_view name, ErrorCode error)
{
    const auto id = Parse<MessageId>(name);
    const auto open = Find(batch, [&](const Open& one) { return one.isAhead && one.id == id; });
    if (open == m_open.end()) return false;
    open->isAhead = false;
    LogAhead("handle", '-');
    if (open->answer == MessageId{} || error != NONE) End(open, error);
    return true;
}

void OpenRequests::Finish(int batch, double until)
{
    for (Open& open : m_open)
        if (open.batch == batch) open.until = until;
    EndAll([&](const Open& open) { return open.batch == batch && open.answer == MessageId{} && !open.isAhead; }, NONE);
}

template <class Test>
bool OpenRequests::LoseAll(Test test, ErrorCode error)
{
    const bool wasAhead =
        std::ranges::any_of(m_open, [&](const Open& open) { return test(open) && (open.isAhead || IsAnsweredAhead(open.id)); });
    EndAll(test, error);
    return wasAhead;
}

bool OpenRequests::Lose(int batch, ErrorCode error)
{
    return LoseAll([&](const Open& open) { return open.batch == batch; }, error);
}

bool OpenRequests::TimeOut(double now)
{
    const auto isLate = [now](const Open& open) { return open.until != 0 && open.until < now; };
    for (const Open& open : m_open)
        if (isLate(open)) LogWarning("{} wasn't answered", EnumName(open.id));
    return LoseAll(isLate, NETWORK_ERROR);
}

} // namespace kelmor
