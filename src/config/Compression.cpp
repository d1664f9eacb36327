#include "config/Compression.h"

#include "config/Configurations.h"
#include "engine/Log.h"
#include "engine/Text.h"

#include <lz4.h>
#include <lz4hc.h>

#include <algorithm>

namespace kelmor
{
namespace
{
const Setting<int> kLevel{"LZ4CompressLevel", 5};
constexpr std::size_t kWord = 4;
constexpr std::int64_t kMostPerByte = 255; // the most bytes that one byte of a block can expand to

void AddWord(std::string& bytes, std::int32_t value)
{
    for (int shift = 0; shift < 32; shift += 8) bytes += static_cast<char>(static_cast<std::uint32_t>(value) >> shift);
}

std::int32_t ReadWord(std::string_view bytes)
{
    std::uint32_t value = 0;
    for (std::size_t i = 0; i < kWord; ++i) value |= std::uint32_t{static_cast<unsigned char>(bytes[i])} << 8 * i;
    return static_cast<std::int32_t>(value);
}
} // namespace

std::optional<std::string> KCompress::Compress(std::int32_t type, std::string_view bytes)
{
    if (bytes.empty()) return {};
    if (bytes.size() > LZ4_MAX_INPUT_SIZE) {
        LogError("Exception during compressing, type={} size={} : too large for one block", type, bytes.size());
        return {};
    }
    const int size = static_cast<int>(bytes.size());
    std::string block(static_cast<std::size_t>(LZ4_compressBound(size)), '\0');
    // Large texts use the fast mode: thorough compression of a part of a battle log takes 20 ms, which would delay a frame.
    constexpr int kMuch = 32 * 1024;
    const int room = static_cast<int>(block.size());
    const int used = size < kMuch ? LZ4_compress_HC(bytes.data(), block.data(), size, room, std::clamp(kLevel.Get(), 1, 9))
                                  : LZ4_compress_default(bytes.data(), block.data(), size, room);
    if (used <= 0) {
        LogError("Exception during compressing, type={} size={} : no result", type, bytes.size());
        return {};
    }
    block.resize(static_cast<std::size_t>(used));
    return block;
}

std::optional<std::string> KCompress::Decompress(std::int32_t type, std::string_view bytes, std::int32_t customLength,
                                                 std::int32_t longest)
{
    if (bytes.empty()) return {};
    const auto refuse = [&](const char* why) {
        LogError("Exception during decompressing, type={} size={} customLength={} : {}", type, bytes.size(), customLength, why);
        return std::nullopt;
    };
    std::string_view block = bytes;
    std::int32_t length = customLength;
    if (customLength == 0) {
        if (bytes.size() < kWord) return refuse("too short for its length");
        block.remove_suffix(kWord);
        length = ReadWord(bytes.substr(block.size()));
    }
    if (length < 0) return refuse("negative length");
    if (length > longest) return refuse("longer than it may be");
    if (block.size() > static_cast<std::size_t>(LZ4_MAX_INPUT_SIZE) ||
        length > kMostPerByte * static_cast<std::int64_t>(block.size()))
        return refuse("a length that the block can't reach");
    std::string plain(static_cast<std::size_t>(length), '\0');
    const int used = LZ4_decompress_safe(block.data(), plain.data(), static_cast<int>(block.size()), length);
    if (used != length) return {};
    return plain;
}

std::optional<std::string> KCompress::CompressString(std::int32_t type, std::string_view text)
{
    const auto block = Compress(type, text);
    if (!block) return {};
    std::string record;
    record.reserve(2 * kWord + block->size());
    AddWord(record, type);
    AddWord(record, static_cast<std::int32_t>(text.size()));
    return record + *block;
}

std::optional<std::string> KCompress::DecompressString(std::string_view record)
{
    if (record.size() < 2 * kWord) {
        LogError("Exception during decompressing string, type=0 size={} originalSize=0: too short", record.size());
        return {};
    }
    const std::int32_t length = ReadWord(record.substr(kWord));
    if (length == 0) return {}; // an empty text is never stored
    const auto plain = Decompress(ReadWord(record), record.substr(2 * kWord), length);
    if (!plain) return {};
    return CleanUtf8(*plain);
}

} // namespace kelmor
