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
using Text = Opt<std::string>;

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

[[noreturn]] void FailTruncated() { Fail("The data ends inside a field"); }

Bytes LongVarint(Bytes from, Bytes end, std::uint64_t& value)
{
    value = 0;
    for (int shift = 0; shift < 70; shift += 7) {
        if (from >= end) FailTruncated();
        const std::uint8_t byte = *from++;
        value |= std::uint64_t(byte & 0x7f) << shift;
        if (byte < 0x80) return from;
    }
    Fail("A number is longer than ten bytes");
}

// All bytes of a number at once: their lengths vary too much for a loop to be guessed.
[[gnu::always_inline]] inline Bytes Varint(Bytes from, Bytes last, std::uint64_t& value)
{
    if (last - from >= 8) [[likely]] {
        if (*from < 0x80) {
            value = *from;
            return from + 1;
        }
        const auto bytes = Load<std::uint64_t>(from);
        if (const std::uint64_t ends = ~bytes & 0x8080808080808080) [[likely]] {
            std::uint64_t digits = bytes & (ends ^ (ends - 1)) & 0x7f7f7f7f7f7f7f7f;
            digits = (digits & 0x007f007f007f007f) | (digits & 0x7f007f007f007f00) >> 1;
            digits = (digits & 0x00003fff00003fff) | (digits & 0x3fff00003fff0000) >> 2;
            value = (digits & 0x000000000fffffff) | (digits & 0x0fffffff00000000) >> 4;
            return from + (std::countr_zero(ends) + 1) / 8;
        }
    }
    return LongVarint(from, last, value);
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
    if (length > std::size_t(end - from)) FailTruncated();
    return from + length;
}

[[noreturn]] void FailWire(const Field& field, Wire wire)
{
    Fail("Field {} can't be read from wire type {}", field.name, int(wire));
}

[[noreturn]] void FailBool(const Field& field, std::uint64_t value)
{
    Fail("Field {} is neither false nor true, but {}", field.name, value);
}

std::int32_t CheckedEnum(const EnumTable& table, std::int64_t value)
{
    if (table.Declares(value)) return std::int32_t(value);
    for (const auto& other : table.readAs)
        if (other.number == value) return other.value;
    Fail("No kelmor.proto.{} enum is mapped to the wire-value {}", table.name, value);
}

} // namespace

// Reads texts and lets those that come again share their memory.
class TextReader
{
public:
    explicit TextReader(std::size_t inputSize) : m_known(inputSize > 4096 ? new Known[kKnown]() : nullptr) {}
    ~TextReader()
    {
        if (!m_known) return;
        for (std::size_t i = 0; i < kKnown; ++i)
            if (m_known[i].block) Text::Release(m_known[i].block);
    }

    [[gnu::always_inline]] void Read(Text& to, const char* from, std::size_t size, const char* last)
    {
        if (to.IsFar()) Text::Release(to.Far());
        to.m_size = std::uint32_t(size + 1);
        if (size <= Text::kNear) {
            if (last - from >= std::ptrdiff_t(Text::kNear))
                std::memcpy(to.m_near, from, Text::kNear);
            else
                std::memcpy(to.m_near, from, size);
        } else {
            Text::Block* const block = Far(from, size);
            std::memcpy(to.m_near + 4, &block, sizeof block);
        }
    }

private:
    struct Known
    {
        Text::Block* block;
        std::size_t size;
    };
    static constexpr std::size_t kKnown = 256;

    Text::Block* Far(const char* from, std::size_t size)
    {
        Known* known = nullptr;
        if (m_known) {
            const auto first = Load<std::uint64_t>(reinterpret_cast<Bytes>(from));
            const auto end = Load<std::uint64_t>(reinterpret_cast<Bytes>(from + size - 8));
            known = &m_known[((first ^ std::rotl(end, 23) ^ size) * 0x9e3779b97f4a7c15) >> 56];
            if (known->size == size && !std::memcmp(known->block->text, from, size)) {
                known->block->uses.fetch_add(1, std::memory_order_relaxed);
                return known->block;
            }
        }
        auto* block = static_cast<Text::Block*>(::operator new(offsetof(Text::Block, text) + size));
        std::memcpy(block->text, from, size);
        block->uses.store(known ? 2 : 1, std::memory_order_relaxed);
        if (known) {
            if (known->block) Text::Release(known->block);
            *known = {block, size};
        }
        return block;
    }

    const std::unique_ptr<Known[]> m_known;
};

namespace
{

class Reader
{
public:
    explicit Reader(std::string_view bytes)
        : m_last(reinterpret_cast<Bytes>(bytes.data()) + bytes.size()), m_room(kRoomAtLeast + kRoomPerByte * bytes.size()),
          m_texts(bytes.size())
    {}

    void Record(Bytes from, Bytes end, void* record, const RecordTable& table, int depth)
    {
        if (depth > kDeepest) Fail("Records are nested too deeply");
        const Field* const fields = table.fields.data();
        const Field* const lastField = fields + table.fields.size();
        const Field* next = fields;
        while (from < end) {
            const Bytes start = from;
            std::uint64_t header = *from++;
            if (header >= 0x80) from = Varint(start, m_last, header);
            const Field* field = next;
            if (next == lastField || next->header != header) {
                field = table.Find(header >> 3);
                if (!field || field->header != header) {
                    from = Uncommon(start, end, record, table, field, depth);
                    continue;
                }
            }
            next = field + 1;
            // The common forms, each in the fewest steps.
            char* const place = static_cast<char*>(record) + field->offset;
            std::uint64_t raw;
            switch (field->op) {
            case Op(Kind::Int32, Label::Optional):
                At<bool>(place + 4) = true;
                [[fallthrough]];
            case Op(Kind::Int32, Label::Required):
                from = Varint(from, m_last, raw);
                At<std::int32_t>(place) = std::int32_t(raw);
                break;
            case Op(Kind::Int64, Label::Optional):
                At<bool>(place + 8) = true;
                [[fallthrough]];
            case Op(Kind::Int64, Label::Required):
                from = Varint(from, m_last, raw);
                At<std::int64_t>(place) = std::int64_t(raw);
                break;
            case Op(Kind::Float, Label::Optional):
                At<bool>(place + 4) = true;
                [[fallthrough]];
            case Op(Kind::Float, Label::Required):
                if (m_last - from < 4) FailTruncated();
                std::memcpy(place, from, 4);
                from += 4;
                break;
            case Op(Kind::Enum, Label::Optional):
                At<bool>(place + 4) = true;
                [[fallthrough]];
            case Op(Kind::Enum, Label::Required):
                from = Varint(from, m_last, raw);
                At<std::int32_t>(place) = CheckedEnum(*field->enumeration, std::int64_t(raw));
                break;
            case Op(Kind::Bool, Label::Optional):
                At<bool>(place + 1) = true;
                [[fallthrough]];
            case Op(Kind::Bool, Label::Required):
                from = Varint(from, m_last, raw);
                if (raw > 1) FailBool(*field, raw);
                At<bool>(place) = raw;
                break;
            case Op(Kind::Text, Label::Optional):
            case Op(Kind::Text, Label::Required):
                from = Inside(from, end, raw);
                m_texts.Read(At<Opt<std::string>>(place), reinterpret_cast<const char*>(from), raw,
                             reinterpret_cast<const char*>(m_last));
                from += raw;
                break;
            case Op(Kind::Record, Label::Optional):
            case Op(Kind::Record, Label::Required):
                from = Inside(from, end, raw);
                Record(from, from + raw, table.carrier ? CarriedAt(At<Carrier>(record), *field) : RecordAt(place, *field),
                       *field->record, depth + 1);
                from += raw;
                break;
            case Op(Kind::Record, Label::Repeated):
                from = Records(start, from - start, end, place, *field, depth);
                break;
            default:
                from = Uncommon(start, end, record, table, field, depth);
            }
        }
        if (from != end) FailTruncated();
    }

private:
    // A length whose bytes lie inside the record.
    Bytes Inside(Bytes from, Bytes end, std::size_t& length) const
    {
        from = Varint(from, m_last, length);
        if (from > end || length > std::size_t(end - from)) Fail("A length of {} goes beyond the data", length);
        return from;
    }

    // Any field in any form that it may arrive in.
    Bytes Uncommon(Bytes start, Bytes end, void* record, const RecordTable& table, const Field* field, int depth)
    {
        Tag tag;
        const Bytes from = ReadTag(start, end, tag);
        if (field) return Value(from, end, tag.wire, record, table, *field, depth);
        if (tag.wire == Wire::EndGroup) Fail("Group {} ends without a beginning", tag.number);
        const Bytes after = Skip(from, end, tag, depth + 1);
        At<UnknownFields>(static_cast<char*>(record) + table.unknown)
            .Append({reinterpret_cast<const char*>(start), std::size_t(after - start)});
        return after;
    }

    Bytes Value(Bytes from, Bytes end, Wire wire, void* record, const RecordTable& table, const Field& field, int depth)
    {
        char* const place = static_cast<char*>(record) + field.offset;
        const bool repeated = field.LabelOf() == Label::Repeated;
        switch (field.KindOf()) {
        case Kind::Text:
        case Kind::Bytes:
        case Kind::View:
            return Text(from, end, wire, place, field);
        case Kind::Record:
            return Nested(from, end, wire, table.carrier ? CarriedAt(At<Carrier>(record), field) : RecordAt(place, field),
                          field, depth);
        default:
            break;
        }
        if (!repeated) {
            return Number(from, end, wire, field, [&](auto value) {
                At<decltype(value)>(place) = value;
                if (field.LabelOf() == Label::Optional) At<bool>(place + sizeof value) = true;
            });
        }
        const auto append = [&](auto value) { At<std::vector<decltype(value)>>(place).push_back(value); };
        if (wire != Wire::Bytes) return Number(from, end, wire, field, append);
        std::size_t length;
        from = Length(from, end, length);
        for (const Bytes last = from + length; from != last;) from = Number(from, last, WireOf(field.KindOf()), field, append);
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
            if (end - from < 4) FailTruncated();
            if (field.KindOf() == Kind::Float) {
                store(Load<float>(from));
                return from + 4;
            }
            raw = std::uint64_t(std::int64_t(Load<std::int32_t>(from)));
            from += 4;
            break;
        case Wire::Fixed64:
            if (end - from < 8) FailTruncated();
            if (field.KindOf() == Kind::Float) {
                store(float(Load<double>(from)));
                return from + 8;
            }
            raw = Load<std::uint64_t>(from);
            from += 8;
            break;
        default:
            FailWire(field, wire);
        }
        switch (field.KindOf()) {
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
            if (raw > 1) FailBool(field, raw);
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
        const bool repeated = field.LabelOf() == Label::Repeated;
        if (field.KindOf() == Kind::View) {
            if (repeated)
                At<std::vector<std::string_view>>(place).push_back(text);
            else
                At<Opt<std::string_view>>(place) = text;
        } else {
            if (repeated)
                At<std::vector<std::string>>(place).emplace_back(text);
            else if (field.KindOf() == Kind::Bytes)
                At<Opt<std::string>>(place) = std::string(At<Opt<std::string>>(place)).append(text);
            else
                At<Opt<std::string>>(place) = text;
        }
        return from + length;
    }

    Bytes Nested(Bytes from, Bytes end, Wire wire, void* record, const Field& field, int depth)
    {
        if (wire == Wire::Group) {
            Bytes after;
            const Bytes last = GroupEnd(from, end, field.Number(), depth + 1, after);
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
        if (field.LabelOf() == Label::Repeated) {
            Spend(field.record->size);
            return field.record->extend(place, 1);
        }
        bool& present = At<bool>(place + field.record->size);
        if (!present) {
            field.record->construct(place);
            present = true;
        }
        return place;
    }

    // The elements of a list mostly follow one another: counted first, they get their room at once.
    Bytes Records(Bytes start, std::size_t headerSize, Bytes end, char* place, const Field& field, int depth)
    {
        std::size_t count = 0, length;
        Bytes next = start;
        do {
            next = Length(next + headerSize, end, length) + length;
            ++count;
        } while (std::size_t(end - next) > headerSize && std::equal(start, start + headerSize, next));
        Spend(count * field.record->size);
        char* record = static_cast<char*>(field.record->extend(place, count));
        for (next = start; count; --count, record += field.record->size) {
            next = Length(next + headerSize, end, length);
            Record(next, next + length, record, *field.record, depth + 1);
            next += length;
        }
        return next;
    }

    void* CarriedAt(Carrier& carrier, const Field& field)
    {
        const auto number = std::int32_t(field.Number());
        CarriedRecord*& place = carrier.Place(number);
        if (!place || place->number != number) {
            Spend(field.record->size);
            Carrier::Insert(place, field.record->carry(nullptr), number);
        }
        return place->Record();
    }

    void Spend(std::size_t size)
    {
        if (size > m_room) Fail("The data would take far more memory than its length");
        m_room -= size;
    }

    const Bytes m_last; // of the whole input: a number is read without regard to its record, whose end is checked behind it
    std::size_t m_room;
    TextReader m_texts;
};

} // namespace

void wire::Read(std::string_view bytes, void* record, const RecordTable& table)
{
    const auto* const from = reinterpret_cast<Bytes>(bytes.data());
    Reader(bytes).Record(from, from + bytes.size(), record, table, 1);
}

} // namespace kelmor::proto
