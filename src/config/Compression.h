#pragma once

#include <cstdint>
#include <limits>
#include <optional>
#include <string>
#include <string_view>

namespace kelmor
{

// Bytes and texts in LZ4 blocks. Nothing here throws: bad or empty input gives nothing, with a line in the log where
// more than the block itself is wrong.
struct KCompress
{
    static constexpr std::int32_t COMPRESSION_LZ4 = 1; // the only kind; it only travels along

    static std::optional<std::string> Compress(std::int32_t type, std::string_view bytes);
    // The length is that of the result; with 0 it stands behind the block, in 4 bytes. Another length than the block's
    // own gives nothing, and so does a longer one than the caller can use.
    static std::optional<std::string> Decompress(std::int32_t type, std::string_view bytes, std::int32_t customLength = 0,
                                                 std::int32_t longest = std::numeric_limits<std::int32_t>::max());

    // A record of its own: kind, length in bytes, block.
    static std::optional<std::string> CompressString(std::int32_t type, std::string_view text);
    static std::optional<std::string> DecompressString(std::string_view record);
};

} // namespace kelmor
