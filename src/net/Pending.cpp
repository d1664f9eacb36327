#include "net/Pending.h"

#include "proto/Record.h"

namespace kelmor
{

bool Pending::IsAsked(proto::MessageId id, const proto::MessageBody* body)
{
    std::string question = std::to_string(id) + ":";
    if (body) question += Write(*body);
    return std::exchange(m_question, question) == question && !m_latest.IsDone();
}

} // namespace kelmor
