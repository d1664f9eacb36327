#pragma once

#include <utility>
#include <vector>

namespace kelmor
{

// A buffer that takes over the memory of the last one of its kind: what is drawn anew in each frame then asks for none.
// Its contents are whatever is left in it. Only on the game's thread; User keeps buffers of other uses, and sizes, apart.
template <class Buffer, class User>
class Reused
{
public:
    Reused()
    {
        if (Spare().empty()) return;
        m_buffer = std::move(Spare().back());
        Spare().pop_back();
    }
    ~Reused()
    {
        if (Spare().size() < 4) Spare().push_back(std::move(m_buffer));
    }
    Reused(const Reused&) = delete;
    Reused& operator=(const Reused&) = delete;

    Buffer& operator*() { return m_buffer; }
    const Buffer& operator*() const { return m_buffer; }
    Buffer* operator->() { return &m_buffer; }
    const Buffer* operator->() const { return &m_buffer; }

private:
    static std::vector<Buffer>& Spare()
    {
        static auto* spare = new std::vector<Buffer>; // outlasts whoever still has one at the end
        return *spare;
    }
    Buffer m_buffer;
};

} // namespace kelmor
