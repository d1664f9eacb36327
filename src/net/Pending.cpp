#include "net/Pending.h"

#include "engine/Find.h"
#include "proto/Record.h"

#include <algorithm>

namespace kelmor
{

std::string Pending::Name(proto::MessageId id, const proto::MessageBody* body)
{
    return std::to_string(id) + ":" + (body ? Write(*body) : "");
}

bool Pending::IsWaiting() const
{
    return std::ranges::any_of(m_requests, [](const Request& request) { return !request.answer.IsDone(); });
}

const Outcome<Answer>* Pending::Find(const std::string& question) const
{
    const Request* equal =
        FindIn(m_requests, [&](const Request& request) { return request.question == question && !request.answer.IsDone(); });
    return equal ? &equal->answer : nullptr;
}

Outcome<Answer> Pending::Keep(std::string question, Outcome<Answer> answer)
{
    std::erase_if(m_requests, [](const Request& request) { return request.answer.IsDone(); });
    m_requests.push_back({std::move(question), answer});
    return answer;
}

} // namespace kelmor
