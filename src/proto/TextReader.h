#pragma once

#include "proto/Wire.h"

namespace kelmor::proto
{

// Reads texts from a message. Repeated texts share their memory.
class TextReader
{
    using Text = Opt<std::string>;

public:
    // Small messages rarely contain repetitions.
    explicit TextReader(std::size_t inputSize) : m_known(inputSize > 4096 ? new Known[kKnown] : nullptr) {}

    // `end` is the end of the readable data, which may be after the text.
    void Read(Text& to, Bytes from, std::size_t size, Bytes end)
    {
        if (size > Text::kNear) {
            Far(to, from, size);
            return;
        }
        if (to.IsFar()) to.Clear();
        std::memcpy(to.m_near, from, end - from >= std::ptrdiff_t(Text::kNear) ? Text::kNear : size);
        to.m_size = std::uint32_t(size + 1);
    }

private:
    struct Known
    {
        std::uint64_t mark = 0;
        Text text;
    };
    static constexpr std::size_t kKnown = 256;

    void Far(Text& to, Bytes from, std::size_t size)
    {
        const std::string_view text(reinterpret_cast<const char*>(from), size);
        if (!m_known) {
            to = text;
            return;
        }
        const std::uint64_t mark =
            (Load<std::uint64_t>(from) ^ std::rotl(Load<std::uint64_t>(from + size - 8), 23) ^ size) * 0x9e3779b97f4a7c15;
        Known& known = m_known[mark >> 56];
        if (known.mark != mark || known.text != text) known = {mark, text};
        to = known.text;
    }

    const std::unique_ptr<Known[]> m_known;
};

} // namespace kelmor::proto
