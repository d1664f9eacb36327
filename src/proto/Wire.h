#pragma once

#include "proto/Record.h"
#include "proto/Table.h"

#include <bit>
#include <cstring>
#include <fmt/core.h>

// Functions for the encoding of records: headers, numbers, lengths, and skipping of fields.
namespace kelmor::proto
{

namespace wire
{
// For bytes that arrived packed: their packed size limits the memory for lists, because long lists of equal records pack well.
void ReadUnpacked(std::string_view bytes, std::size_t packedSize, void* record, const RecordTable& table);
} // namespace wire

// Limit for nested records. The schema needs eleven levels.
inline constexpr int kDeepest = 32;

using Bytes = const std::uint8_t*;

template <class... Args>
[[noreturn]] void Fail(fmt::format_string<Args...> pattern, Args&&... args)
{
    throw WireError(fmt::format(pattern, std::forward<Args>(args)...));
}
[[noreturn]] inline void FailTruncated() { Fail("The data ends inside a field"); }

template <class T>
T Load(Bytes from)
{
    static_assert(std::endian::native == std::endian::little);
    T value;
    std::memcpy(&value, from, sizeof value);
    return value;
}

Bytes LongVarint(Bytes from, Bytes end, std::uint64_t& value);

[[gnu::always_inline]] inline Bytes Varint(Bytes from, Bytes end, std::uint64_t& value)
{
    if (from < end && *from < 0x80) {
        value = *from;
        return from + 1;
    }
    // Longer numbers vary too much in length for branch prediction, so all bytes are decoded at once.
    if (end - from >= 8) {
        const auto bytes = Load<std::uint64_t>(from);
        if (const std::uint64_t ends = ~bytes & 0x8080808080808080) {
            std::uint64_t digits = bytes & (ends ^ (ends - 1)) & 0x7f7f7f7f7f7f7f7f;
            digits = (digits & 0x007f007f007f007f) | (digits & 0x7f007f007f007f00) >> 1;
            digits = (digits & 0x00003fff00003fff) | (digits & 0x3fff00003fff0000) >> 2;
            value = (digits & 0x000000000fffffff) | (digits & 0x0fffffff00000000) >> 4;
            return from + (std::countr_zero(ends) + 1) / 8;
        }
    }
    return LongVarint(from, end, value);
}

// Reads a length and checks that there is enough data.
inline Bytes Length(Bytes from, Bytes end, std::size_t& length)
{
    from = Varint(from, end, length);
    if (length > std::size_t(end - from)) Fail("A length of {} goes beyond the data", length);
    return from;
}

struct Header
{
    std::uint32_t number;
    Wire wire;
};
Bytes ReadHeader(Bytes from, Bytes end, Header& header);

// Returns the end of a field's value. Groups end with a separate mark.
Bytes Skip(Bytes from, Bytes end, Header header, int depth);

// Returns the end of a group's fields; `after` is set to the end of the end mark.
Bytes GroupEnd(Bytes from, Bytes end, std::uint32_t number, int depth, Bytes& after);

} // namespace kelmor::proto
