#include "proto/TextReader.h"

namespace kelmor::proto
{
namespace
{

// An element of two bytes in a list can represent a large record. This limit for the memory of lists is far above the needs of
// real messages, but prevents an attack with such lists.
constexpr std::size_t kRoomAtLeast = 8 << 20, kRoomPerByte = 100;

template <class T>
T& At(void* place)
{
    return *static_cast<T*>(place);
}

[[noreturn]] void FailWire(const Field& field, Wire wire)
{
    Fail("Field {} can't be read from wire type {}", field.name, int(wire));
}

bool CheckedBool(const Field& field, std::uint64_t value)
{
    if (value > 1) Fail("Field {} is neither false nor true, but {}", field.name, value);
    return value;
}

std::int32_t CheckedEnum(const Field& field, std::int64_t value)
{
    if (field.enumeration->Declares(value)) return std::int32_t(value);
    for (const auto& other : field.enumeration->readAs)
        if (other.number == value) return other.value;
    Fail("No kelmor.proto.{} enum is mapped to the wire-value {}", field.enumeration->name, value);
}

std::int32_t UnZigZag(std::uint64_t value) { return std::int32_t((value >> 1) ^ (~(value & 1) + 1)); }

class Reader
{
public:
    Reader(std::size_t size, std::size_t receivedSize) : m_room(kRoomAtLeast + kRoomPerByte * receivedSize), m_texts(size) {}

    void Record(Bytes from, Bytes end, void* record, const RecordTable& table, int depth)
    {
        if (depth > kDeepest) Fail("Records are nested too deeply");
        const Field* const fields = table.fields.data();
        const Field* const last = fields + table.fields.size();
        const Field* next = fields; // fields are usually in ascending order
        while (from != end) {
            const Bytes start = from;
            std::uint64_t header;
            from = Varint(from, end, header);
            const Field* field = next;
            if (next == last || next->header != header) {
                field = table.Find(std::uint32_t(header >> 3));
                if (!field || field->header != header) {
                    from = AnyForm(start, end, record, table, field, depth);
                    continue;
                }
            }
            next = field + 1;
            from = Common(start, from, end, record, table, *field, depth);
        }
    }

private:
    // Reads a field in its usual encoding. Optimised for speed.
    [[gnu::always_inline]] Bytes Common(Bytes start, Bytes from, Bytes end, void* record, const RecordTable& table,
                                        const Field& field, int depth)
    {
        char* const place = static_cast<char*>(record) + field.offset;
        const auto varint = [&] {
            std::uint64_t value;
            from = Varint(from, end, value);
            return value;
        };
        std::size_t length;
        switch (Op(field.kind, field.label)) {
        case Op(Kind::Int32, Label::Required):
            At<std::int32_t>(place) = std::int32_t(varint());
            return from;
        case Op(Kind::Int32, Label::Optional):
            At<Opt<std::int32_t>>(place) = std::int32_t(varint());
            return from;
        case Op(Kind::Int64, Label::Required):
            At<std::int64_t>(place) = std::int64_t(varint());
            return from;
        case Op(Kind::Int64, Label::Optional):
            At<Opt<std::int64_t>>(place) = std::int64_t(varint());
            return from;
        case Op(Kind::SInt32, Label::Required):
            At<std::int32_t>(place) = UnZigZag(varint());
            return from;
        case Op(Kind::SInt32, Label::Optional):
            At<Opt<std::int32_t>>(place) = UnZigZag(varint());
            return from;
        case Op(Kind::Bool, Label::Required):
            At<bool>(place) = CheckedBool(field, varint());
            return from;
        case Op(Kind::Bool, Label::Optional):
            At<Opt<bool>>(place) = CheckedBool(field, varint());
            return from;
        case Op(Kind::Enum, Label::Required):
            At<std::int32_t>(place) = CheckedEnum(field, std::int64_t(varint()));
            return from;
        case Op(Kind::Enum, Label::Optional):
            At<Opt<std::int32_t>>(place) = CheckedEnum(field, std::int64_t(varint()));
            return from;
        case Op(Kind::Float, Label::Required):
            if (end - from < 4) FailTruncated();
            At<float>(place) = Load<float>(from);
            return from + 4;
        case Op(Kind::Float, Label::Optional):
            if (end - from < 4) FailTruncated();
            At<Opt<float>>(place) = Load<float>(from);
            return from + 4;
        case Op(Kind::Text, Label::Required):
        case Op(Kind::Text, Label::Optional):
            from = Length(from, end, length);
            m_texts.Read(At<Opt<std::string>>(place), from, length, end);
            return from + length;
        case Op(Kind::Text, Label::Repeated):
            return Each(start, from - start, end, At<std::vector<std::string>>(place));
        case Op(Kind::View, Label::Repeated):
            return Each(start, from - start, end, At<std::vector<std::string_view>>(place));
        case Op(Kind::Record, Label::Repeated):
            return Records(start, from - start, end, place, field, depth);
        case Op(Kind::Record, Label::Required):
        case Op(Kind::Record, Label::Optional):
            from = Length(from, end, length);
            Record(from, from + length, RecordAt(record, table, field), *field.record, depth + 1);
            return from + length;
        default:
            return AnyForm(start, end, record, table, &field, depth);
        }
    }

    // Reads a field that may have another encoding or be unknown.
    Bytes AnyForm(Bytes start, Bytes end, void* record, const RecordTable& table, const Field* field, int depth)
    {
        Header header;
        const Bytes from = ReadHeader(start, end, header);
        if (!field) {
            if (header.wire == Wire::EndGroup) Fail("Group {} ends without a beginning", header.number);
            const Bytes after = Skip(from, end, header, depth + 1);
            At<UnknownFields>(static_cast<char*>(record) + table.unknown)
                .Append({reinterpret_cast<const char*>(start), std::size_t(after - start)});
            return after;
        }
        char* const place = static_cast<char*>(record) + field->offset;
        switch (field->kind) {
        case Kind::Text:
        case Kind::Bytes:
        case Kind::View:
            return Text(from, end, header.wire, place, *field);
        case Kind::Record:
            return Nested(from, end, header.wire, RecordAt(record, table, *field), *field, depth);
        default:
            break;
        }
        if (field->label != Label::Repeated) {
            return Number(from, end, header.wire, *field, [&](auto value) {
                if (field->label == Label::Optional)
                    At<Opt<decltype(value)>>(place) = value;
                else
                    At<decltype(value)>(place) = value;
            });
        }
        const auto append = [&](auto value) {
            Spend(sizeof(value));
            At<std::vector<decltype(value)>>(place).push_back(value);
        };
        if (header.wire != Wire::Bytes) return Number(from, end, header.wire, *field, append);
        std::size_t length;
        Bytes packed = Length(from, end, length);
        const Bytes last = packed + length;
        while (packed != last) packed = Number(packed, last, WireOf(field->kind), *field, append);
        return last;
    }

    template <class Store>
    static Bytes Number(Bytes from, Bytes end, Wire wire, const Field& field, const Store& store)
    {
        const Kind kind = field.kind;
        std::uint64_t raw;
        if (wire == Wire::Varint && kind != Kind::Float) {
            from = Varint(from, end, raw);
        } else if (wire == Wire::Fixed32) {
            if (end - from < 4) FailTruncated();
            if (kind == Kind::Float) store(Load<float>(from));
            raw = std::uint64_t(std::int64_t(Load<std::int32_t>(from)));
            from += 4;
        } else if (wire == Wire::Fixed64) {
            if (end - from < 8) FailTruncated();
            if (kind == Kind::Float) store(float(Load<double>(from)));
            raw = Load<std::uint64_t>(from);
            from += 8;
        } else {
            FailWire(field, wire);
        }
        switch (kind) {
        case Kind::Int32:
            store(std::int32_t(raw));
            break;
        case Kind::Int64:
            store(std::int64_t(raw));
            break;
        case Kind::SInt32:
            store(wire == Wire::Varint ? UnZigZag(raw) : std::int32_t(raw));
            break;
        case Kind::Bool:
            store(CheckedBool(field, raw));
            break;
        case Kind::Enum:
            store(CheckedEnum(field, std::int64_t(raw)));
            break;
        default:
            break;
        }
        return from;
    }

    Bytes Text(Bytes from, Bytes end, Wire wire, char* place, const Field& field)
    {
        if (wire != Wire::Bytes) FailWire(field, wire);
        std::size_t length;
        from = Length(from, end, length);
        const std::string_view text(reinterpret_cast<const char*>(from), length);
        if (field.kind == Kind::View) {
            At<Opt<std::string_view>>(place) = text;
        } else if (field.label == Label::Repeated) {
            At<std::vector<std::string>>(place).emplace_back(text);
        } else { // continues a value that is sent in several parts
            auto& held = At<Opt<std::string>>(place);
            Spend(held.size());
            held = std::string(held).append(text);
        }
        return from + length;
    }

    Bytes Nested(Bytes from, Bytes end, Wire wire, void* record, const Field& field, int depth)
    {
        if (wire != Wire::Group) FailWire(field, wire);
        Bytes after;
        const Bytes last = GroupEnd(from, end, field.Number(), depth + 1, after);
        Record(from, last, record, *field.record, depth + 1);
        return after;
    }

    // Returns the record for a field. Creates it if it is missing; for a list, adds a new one.
    void* RecordAt(void* record, const RecordTable& table, const Field& field)
    {
        char* const place = static_cast<char*>(record) + field.offset;
        if (table.carrier) {
            const auto number = std::int32_t(field.Number());
            CarriedRecord*& carried = At<Carrier>(record).Place(number);
            if (!carried || carried->number != number) {
                Spend(field.record->size);
                Carrier::Insert(carried, field.record->carry(nullptr), number);
            }
            return carried->Record();
        }
        if (field.label == Label::Repeated) {
            Spend(field.record->size);
            return field.record->extend(place, 1);
        }
        bool& present = At<bool>(place + field.record->size);
        if (!present) field.record->construct(place);
        present = true;
        return place;
    }

    // Counts the elements of a list that directly follow each other, so that their memory can be reserved at once.
    static std::size_t Count(Bytes start, std::size_t headerSize, Bytes end)
    {
        std::size_t count = 0, length;
        Bytes next = start;
        do {
            next = Length(next + headerSize, end, length) + length;
            ++count;
        } while (std::size_t(end - next) > headerSize && std::equal(start, start + headerSize, next));
        return count;
    }

    Bytes Records(Bytes next, std::size_t headerSize, Bytes end, char* place, const Field& field, int depth)
    {
        std::size_t count = Count(next, headerSize, end), length;
        Spend(count * field.record->size);
        char* record = static_cast<char*>(field.record->extend(place, count));
        for (; count; --count, record += field.record->size) {
            next = Length(next + headerSize, end, length);
            Record(next, next + length, record, *field.record, depth + 1);
            next += length;
        }
        return next;
    }

    template <class T>
    Bytes Each(Bytes next, std::size_t headerSize, Bytes end, std::vector<T>& texts)
    {
        std::size_t count = Count(next, headerSize, end), length;
        Spend(count * sizeof(T));
        for (ReserveMore(texts, count); count; --count) {
            next = Length(next + headerSize, end, length);
            texts.emplace_back(reinterpret_cast<const char*>(next), length);
            next += length;
        }
        return next;
    }

    void Spend(std::size_t size)
    {
        if (size > m_room) Fail("The data would take far more memory than its length");
        m_room -= size;
    }

    std::size_t m_room;
    TextReader m_texts;
};

} // namespace

void wire::Read(std::string_view bytes, void* record, const RecordTable& table)
{
    ReadUnpacked(bytes, bytes.size(), record, table);
}

void wire::ReadUnpacked(std::string_view bytes, std::size_t packedSize, void* record, const RecordTable& table)
{
    const auto* const from = reinterpret_cast<Bytes>(bytes.data());
    Reader(bytes.size(), packedSize).Record(from, from + bytes.size(), record, table, 1);
}

} // namespace kelmor::proto
