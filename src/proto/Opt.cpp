#include "proto/Opt.h"

#include <stdexcept>

namespace kelmor::proto
{

Opt<std::string>::Opt(std::string_view text, int)
{
    if (text.size() >= UINT32_MAX) throw std::length_error("A text is too long for a record");
    if (text.size() <= kNear) {
        text.copy(m_near, kNear);
    } else {
        auto* block = static_cast<Block*>(::operator new(offsetof(Block, text) + text.size()));
        block->uses.store(1, std::memory_order_relaxed);
        text.copy(block->text, text.size());
        const auto address = reinterpret_cast<std::uintptr_t>(block);
        std::memcpy(m_near + 4, &address, sizeof address);
    }
    m_size = std::uint32_t(text.size() + 1);
}

} // namespace kelmor::proto
