#include "net/AnswerOrder.h"

#include <fmt/format.h>
#include <stdexcept>

namespace kelmor
{

int AnswerOrder::Begin()
{
    m_underWay.insert(++m_batches);
    return m_batches;
}

bool AnswerOrder::Hold(int batch, proto::MsgSet set)
{
    const std::int32_t index = set.messageIndex;
    if (index < m_expected) return false;
    if (!m_held.try_emplace(index, Held{batch, m_batches, std::move(set)}).second)
        throw std::runtime_error(fmt::format("a second answer set {}", index));
    End(batch);
    return true;
}

std::optional<AnswerOrder::Due> AnswerOrder::Next()
{
    if (m_held.empty()) return {};
    const auto first = m_held.begin();
    const bool isAfterGap = first->first != m_expected;
    if (isAfterGap && !m_underWay.empty() && *m_underWay.begin() <= first->second.sentBefore) return {};
    Due due{first->second.batch, first->first, isAfterGap, std::move(first->second.set)};
    m_held.erase(first);
    m_expected = due.index + 1;
    return due;
}

} // namespace kelmor
