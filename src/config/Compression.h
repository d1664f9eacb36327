#pragma once

#include <cstdint>
#include <limits>
#include <optional>
#include <string>
#include <string_view>

namespace kelmor
{

// Compresses bytes and texts as LZ4 blocks. Nothing here throws: invalid or empty input returns an empty result. Serious errors
// are logged.
struct KCompress
{
    static constexpr std::int32_t COMPRESSION_LZ4 = 1; // the only type; it is part of the format

    static std::optional<std::string> Compress(std::int32_t type, std::string_view bytes);
    // `customLength` is the length of the result; 0: read it from the 4 bytes behind the block. Returns an empty result if the
    // length is wrong or above `longest`.
    static std::optional<std::string> Decompress(std::int32_t type, std::string_view bytes, std::int32_t customLength = 0,
                                                 std::int32_t longest = std::numeric_limits<std::int32_t>::max());

    // A record that describes itself: type, length in bytes, block.
    static std::optional<std::string> CompressString(std::int32_t type, std::string_view text);
    static std::optional<std::string> DecompressString(std::string_view record);
};

} // namespace kelmor
