#include "proto/Wire.h"

namespace kelmor::proto
{

Bytes LongVarint(Bytes from, Bytes end, std::uint64_t& value)
{
    value = 0;
    for (int shift = 0; shift < 70; shift += 7) {
        if (from == end) FailTruncated();
        const std::uint8_t byte = *from++;
        value |= std::uint64_t(byte & 0x7f) << shift;
        if (byte < 0x80) return from;
    }
    Fail("A number is longer than ten bytes");
}

Bytes ReadHeader(Bytes from, Bytes end, Header& header)
{
    std::uint64_t value;
    from = Varint(from, end, value);
    if (value < 8 || value > UINT32_MAX) Fail("No field has the header {}", value);
    header = {std::uint32_t(value >> 3), Wire(value & 7)};
    return from;
}

Bytes Skip(Bytes from, Bytes end, Header header, int depth)
{
    std::uint64_t value;
    std::size_t length = 0;
    switch (header.wire) {
    case Wire::Varint:
        return Varint(from, end, value);
    case Wire::Bytes:
        from = Length(from, end, length);
        break;
    case Wire::Fixed32:
        length = 4;
        break;
    case Wire::Fixed64:
        length = 8;
        break;
    case Wire::Group:
        GroupEnd(from, end, header.number, depth, from);
        break;
    default:
        Fail("Field {} has the unknown wire type {}", header.number, int(header.wire));
    }
    if (length > std::size_t(end - from)) FailTruncated();
    return from + length;
}

Bytes GroupEnd(Bytes from, Bytes end, std::uint32_t number, int depth, Bytes& after)
{
    if (depth > kDeepest) Fail("Records are nested too deeply");
    while (true) {
        Header header;
        const Bytes value = ReadHeader(from, end, header);
        if (header.wire == Wire::EndGroup) {
            if (header.number != number) Fail("Group {} ends as group {}", number, header.number);
            after = value;
            return from;
        }
        from = Skip(value, end, header, depth + 1);
    }
}

} // namespace kelmor::proto
