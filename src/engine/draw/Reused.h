#pragma once

#include <utility>
#include <vector>

namespace kelmor
{

// A buffer that reuses the memory of an earlier one, so that drawing each frame needs no new memory. Its initial contents are
// undefined. Only for the game thread. `User` separates buffers for different purposes and sizes.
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
        static auto* spare = new std::vector<Buffer>; // never destroyed, because buffers may be returned while the program ends
        return *spare;
    }
    Buffer m_buffer;
};

} // namespace kelmor
