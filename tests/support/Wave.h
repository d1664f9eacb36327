#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>
#include <vector>

namespace kelmor
{

// Encodes a mono sound as an uncompressed WAVE file.
//     Wave(1000, std::vector<std::int16_t>(10'000))       ten seconds of silence
inline std::string Wave(std::uint32_t rate, const std::vector<std::int16_t>& samples)
{
    const auto size = static_cast<std::uint32_t>(samples.size() * 2);
    std::string bytes;
    const auto put = [&bytes](const char* word, std::initializer_list<std::uint32_t> numbers) {
        bytes += word;
        for (const std::uint32_t number : numbers) bytes.append(reinterpret_cast<const char*>(&number), 4);
    };
    put("RIFF", {36 + size});
    put("WAVEfmt ", {16, 1 | 1 << 16, rate, rate * 2, 2 | 16 << 16});
    put("data", {size});
    return bytes.append(reinterpret_cast<const char*>(samples.data()), size);
}

} // namespace kelmor
