#include "proto/Record.h"
#include "proto/Table.h"

#include <bit>
#include <cstring>
#include <fmt/core.h>

namespace kelmor::proto
{
namespace
{

// The deepest record of the schema lies eleven levels down.
constexpr int kDeepest = 32;
// A short list element may stand for a large record. This much memory for lists is far above what any real message
// takes, and little enough for a hostile one.
constexpr std::size_t kRoomAtLeast = 8 << 20, kRoomPerByte = 100;

using Bytes = const std::uint8_t*;

template <class... Args>
[[noreturn]] void Fail(fmt::format_string<Args...> pattern, Args&&... args)
{
    throw WireError(fmt::format(pattern, std::forward<Args>(args)...));
}

template <class T>
T& At(void* place)
{
    return *static_cast<T*>(place);
}

template <class T>
T Load(Bytes from)
{
    static_assert(std::endian::native == std::endian::little);
    T value;
    std::memcpy(&value, from, sizeof value);
    return value;
}

Bytes LongVarint(Bytes from, Bytes end, std::uint64_t& value)
{
    value = 0;
    for (int shift = 0; shift < 70; shift += 7) {
        if (from == end) Fail("The data ends inside a number");
        const std::uint8_t byte = *from++;
        value |= std::uint64_t(byte & 0x7f) << shift;
        if (byte < 0x80) return from;
    }
    Fail("A number is longer than ten bytes");
}

inline Bytes Varint(Bytes from, Bytes end, std::uint64_t& value)
{
    if (from != end && *from < 0x80) {
        value = *from;
        return from + 1;
    }
    return LongVarint(from, end, value);
}

inline Bytes Length(Bytes from, Bytes end, std::size_t& length)
{
    from = Varint(from, end, length);
    if (length > std::size_t(end - from)) Fail("A length of {} goes beyond the data", length);
    return from;
}

struct Tag
{
    std::uint32_t number;
    Wire wire;
};

inline Bytes ReadTag(Bytes from, Bytes end, Tag& tag)
{
    std::uint64_t value;
    from = Varint(from, end, value);
    if (value < 8 || value > UINT32_MAX) Fail("No field has the header {}", value);
    tag = {std::uint32_t(value >> 3), Wire(value & 7)};
    return from;
}

Bytes Skip(Bytes from, Bytes end, Tag tag, int depth);

// The end of a group's fields; `after` is where its end mark ends.
Bytes GroupEnd(Bytes from, Bytes end, std::uint32_t number, int depth, Bytes& after)
{
    if (depth > kDeepest) Fail("Records are nested too deeply");
    while (true) {
        Tag tag;
        after = ReadTag(from, end, tag);
        if (tag.wire == Wire::EndGroup) {
            if (tag.number != number) Fail("Group {} ends as group {}", number, tag.number);
            return from;
        }
        from = Skip(after, end, tag, depth + 1);
    }
}

Bytes Skip(Bytes from, Bytes end, Tag tag, int depth)
{
    std::uint64_t value;
    std::size_t length = 0;
    switch (tag.wire) {
    case Wire::Varint:
        return Varint(from, end, value);
    case Wire::Bytes:
        from = Length(from, end, length);
        return from + length;
    case Wire::Fixed32:
        length = 4;
        break;
    case Wire::Fixed64:
        length = 8;
        break;
    case Wire::Group:
        GroupEnd(from, end, tag.number, depth, from);
        return from;
    default:
        Fail("Field {} has the unknown wire type {}", tag.number, int(tag.wire));
    }
    if (length > std::size_t(end - from)) Fail("The data ends inside a number");
    return from + length;
}

[[noreturn]] void FailWire(const Field& field, Wire wire)
{
    Fail("Field {} can't be read from wire type {}", field.name, int(wire));
}

std::int32_t CheckedEnum(const EnumTable& table, std::int64_t value)
{
    if (table.Declares(value)) return std::int32_t(value);
    for (const auto& other : table.readAs)
        if (other.number == value) return other.value;
    Fail("No kelmor.proto.{} enum is mapped to the wire-value {}", table.name, value);
}

class Reader
{
public:
    explicit Reader(std::size_t size) : m_room(kRoomAtLeast + kRoomPerByte * size) {}

    void Record(Bytes from, Bytes end, void* record, const RecordTable& table, int depth)
    {
        if (depth > kDeepest) Fail("Records are nested too deeply");
        while (from != end) {
            const Bytes start = from;
            Tag tag;
            from = ReadTag(from, end, tag);
            if (const Field* field = table.Find(tag.number)) {
                from = Value(from, end, start, tag.wire, record, table, *field, depth);
            } else {
                if (tag.wire == Wire::EndGroup) Fail("Group {} ends without a beginning", tag.number);
                from = Skip(from, end, tag, depth + 1);
                At<UnknownFields>(static_cast<char*>(record) + table.unknown)
                    .Append({reinterpret_cast<const char*>(start), std::size_t(from - start)});
            }
        }
    }

private:
    Bytes Value(Bytes from, Bytes end, Bytes start, Wire wire, void* record, const RecordTable& table, const Field& field,
                int depth)
    {
        char* const place = static_cast<char*>(record) + field.offset;
        switch (field.kind) {
        case Kind::Text:
        case Kind::Bytes:
        case Kind::View:
            return Text(from, end, wire, place, field);
        case Kind::Record:
            if (table.carrier) return Carried(from, end, wire, At<Carrier>(record), field, depth);
            if (field.label == Label::Repeated && wire == Wire::Bytes) return Records(from, end, start, place, field, depth);
            return Nested(from, end, wire, RecordAt(place, field), field, depth);
        default:
            break;
        }
        if (field.label != Label::Repeated) {
            from = Number(from, end, wire, field, [&](auto value) { At<decltype(value)>(place) = value; });
            if (field.flag) At<bool>(place + field.flag) = true;
            return from;
        }
        const auto append = [&](auto value) { At<std::vector<decltype(value)>>(place).push_back(value); };
        if (wire != Wire::Bytes) return Number(from, end, wire, field, append);
        std::size_t length;
        from = Length(from, end, length);
        for (const Bytes last = from + length; from != last;) from = Number(from, last, field.wire, field, append);
        return from;
    }

    template <class Store>
    Bytes Number(Bytes from, Bytes end, Wire wire, const Field& field, const Store& store)
    {
        std::uint64_t raw;
        switch (wire) {
        case Wire::Varint:
            from = Varint(from, end, raw);
            break;
        case Wire::Fixed32:
            if (end - from < 4) Fail("The data ends inside a number");
            if (field.kind == Kind::Float) {
                store(Load<float>(from));
                return from + 4;
            }
            raw = std::uint64_t(std::int64_t(Load<std::int32_t>(from)));
            from += 4;
            break;
        case Wire::Fixed64:
            if (end - from < 8) Fail("The data ends inside a number");
            if (field.kind == Kind::Float) {
                store(float(Load<double>(from)));
                return from + 8;
            }
            raw = Load<std::uint64_t>(from);
            from += 8;
            break;
        default:
            FailWire(field, wire);
        }
        switch (field.kind) {
        case Kind::Int32:
            store(std::int32_t(raw));
            break;
        case Kind::Int64:
            store(std::int64_t(raw));
            break;
        case Kind::SInt32:
            if (wire == Wire::Varint) raw = (raw >> 1) ^ (~(raw & 1) + 1);
            store(std::int32_t(raw));
            break;
        case Kind::Enum:
            store(CheckedEnum(*field.enumeration, std::int64_t(raw)));
            break;
        case Kind::Bool:
            if (raw > 1) Fail("Field {} is neither false nor true, but {}", field.name, raw);
            store(raw == 1);
            break;
        default:
            FailWire(field, wire);
        }
        return from;
    }

    static Bytes Text(Bytes from, Bytes end, Wire wire, char* place, const Field& field)
    {
        if (wire != Wire::Bytes) FailWire(field, wire);
        std::size_t length;
        from = Length(from, end, length);
        const std::string_view text(reinterpret_cast<const char*>(from), length);
        const bool repeated = field.label == Label::Repeated;
        if (field.kind == Kind::View) {
            if (repeated)
                At<std::vector<std::string_view>>(place).push_back(text);
            else
                At<Opt<std::string_view>>(place) = text;
        } else {
            if (repeated)
                At<std::vector<std::string>>(place).emplace_back(text);
            else if (field.kind == Kind::Bytes)
                At<Opt<std::string>>(place).Append(text);
            else
                At<Opt<std::string>>(place) = text;
        }
        return from + length;
    }

    Bytes Nested(Bytes from, Bytes end, Wire wire, void* record, const Field& field, int depth)
    {
        if (wire == Wire::Group) {
            Bytes after;
            const Bytes last = GroupEnd(from, end, field.number, depth + 1, after);
            Record(from, last, record, *field.record, depth + 1);
            return after;
        }
        if (wire != Wire::Bytes) FailWire(field, wire);
        std::size_t length;
        from = Length(from, end, length);
        Record(from, from + length, record, *field.record, depth + 1);
        return from + length;
    }

    // The record that the field holds, made when absent; in a list a new one.
    void* RecordAt(char* place, const Field& field)
    {
        if (field.label == Label::Repeated) {
            Spend(field.record->size);
            return field.record->extend(place, 1);
        }
        bool& present = At<bool>(place + field.flag);
        if (!present) {
            field.record->construct(place);
            present = true;
        }
        return place;
    }

    // The elements of a list mostly follow one another: counted first, they get their room at once.
    Bytes Records(Bytes from, Bytes end, Bytes start, char* place, const Field& field, int depth)
    {
        const std::size_t tagSize = from - start;
        const auto another = [&](Bytes at) { return std::size_t(end - at) > tagSize && !std::memcmp(at, start, tagSize); };
        std::size_t count = 0, length;
        for (Bytes next = start; another(next); ++count) {
            next = Length(next + tagSize, end, length);
            next += length;
        }
        if (!count) Fail("The data ends inside a record");
        Spend(count * field.record->size);
        char* record = static_cast<char*>(field.record->extend(place, count));
        for (from = start; count; --count, record += field.record->size) {
            from = Length(from + tagSize, end, length);
            Record(from, from + length, record, *field.record, depth + 1);
            from += length;
        }
        return from;
    }

    Bytes Carried(Bytes from, Bytes end, Wire wire, Carrier& carrier, const Field& field, int depth)
    {
        CarriedRecord*& place = carrier.Place(std::int32_t(field.number));
        if (!place || place->number != std::int32_t(field.number)) {
            Spend(field.record->size);
            Carrier::Insert(place, field.record->carry(nullptr), std::int32_t(field.number));
        }
        return Nested(from, end, wire, place->Record(), field, depth);
    }

    void Spend(std::size_t size)
    {
        if (size > m_room) Fail("The data would take far more memory than its length");
        m_room -= size;
    }

    std::size_t m_room;
};

} // namespace

void wire::Read(std::string_view bytes, void* record, const RecordTable& table)
{
    const auto* const from = reinterpret_cast<Bytes>(bytes.data());
    Reader(bytes.size()).Record(from, from + bytes.size(), record, table, 1);
}

} // namespace kelmor::proto
