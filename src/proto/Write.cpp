#include "proto/Record.h"
#include "proto/Table.h"

#include <bit>
#include <cstring>
#include <fmt/core.h>

namespace kelmor::proto
{
namespace
{

template <class T>
const T& At(const void* place)
{
    return *static_cast<const T*>(place);
}

// Fills its buffer from the end, so that a record's length is known when it has to be written.
// `at` is the current beginning of the data. It is passed around so that it stays in a register.
class Writer
{
public:
    std::string Write(const void* record, const RecordTable& table)
    {
        const char* const at = Record(m_end, record, table);
        if (m_undeclared)
            throw WireError(fmt::format("No wire-value is mapped to the enum kelmor.proto.{}.{} at position {}",
                                        m_undeclared->name, m_value, m_end - at - m_behind));
        return {at, std::size_t(m_end - at)};
    }

private:
    // The largest size of a number with its header.
    static constexpr std::size_t kNumberSize = 16;

    char* Record(char* at, const void* record, const RecordTable& table)
    {
        const char* const start = static_cast<const char*>(record);
        at = Raw(at, At<UnknownFields>(start + table.unknown).Bytes());
        if (table.carrier) return Carried(at, At<Carrier>(record).First(), table);

        const Field* const fields = table.fields.data();
        const Field* field = fields + table.fields.size();
        // Reserves enough for the numbers of all remaining fields, so that only longer values have to check again.
        const auto room = [&](char* at) { return Room(at, kNumberSize * (field - fields + 1)); };
        at = room(at);
        while (field != fields) {
            --field;
            const char* const place = start + field->offset;
            switch (Op(field->kind, field->label)) {
            case Op(Kind::Int32, Label::Optional):
                if (!At<bool>(place + 4)) break;
                [[fallthrough]];
            case Op(Kind::Int32, Label::Required):
                at = Number(at, At<std::int32_t>(place), *field);
                break;
            case Op(Kind::Int64, Label::Optional):
                if (!At<bool>(place + 8)) break;
                [[fallthrough]];
            case Op(Kind::Int64, Label::Required):
                at = Number(at, At<std::int64_t>(place), *field);
                break;
            case Op(Kind::SInt32, Label::Optional):
                if (!At<bool>(place + 4)) break;
                [[fallthrough]];
            case Op(Kind::SInt32, Label::Required):
                at = Number(at, ZigZag(At<std::int32_t>(place)), *field);
                break;
            case Op(Kind::Bool, Label::Optional):
                if (!At<bool>(place + 1)) break;
                [[fallthrough]];
            case Op(Kind::Bool, Label::Required):
                at = Number(at, At<bool>(place), *field);
                break;
            case Op(Kind::Float, Label::Optional):
                if (!At<bool>(place + 4)) break;
                [[fallthrough]];
            case Op(Kind::Float, Label::Required):
                at = Float(at, place, *field);
                break;
            case Op(Kind::Enum, Label::Optional):
                if (!At<bool>(place + 4)) break;
                [[fallthrough]];
            case Op(Kind::Enum, Label::Required):
                at = Enum(at, At<std::int32_t>(place), *field);
                break;
            case Op(Kind::Text, Label::Optional):
            case Op(Kind::Text, Label::Required):
            case Op(Kind::Bytes, Label::Optional):
            case Op(Kind::Bytes, Label::Required):
                if (const auto& text = At<Opt<std::string>>(place); text.Has()) at = room(Text(at, text, *field));
                break;
            case Op(Kind::View, Label::Optional):
            case Op(Kind::View, Label::Required):
                if (const auto& text = At<Opt<std::string_view>>(place); text.Has()) at = room(Text(at, text, *field));
                break;
            case Op(Kind::Record, Label::Optional):
            case Op(Kind::Record, Label::Required):
                if (At<bool>(place + field->record->size)) at = room(Nested(at, place, *field));
                break;
            default:
                at = room(List(at, place, *field));
            }
        }
        return at;
    }

    char* List(char* at, const char* place, const Field& field)
    {
        switch (field.kind) {
        case Kind::Int32:
            return Each<std::int32_t>(at, place, [&](char* at, auto value) { return Number(at, value, field); });
        case Kind::Int64:
            return Each<std::int64_t>(at, place, [&](char* at, auto value) { return Number(at, value, field); });
        case Kind::SInt32:
            return Each<std::int32_t>(at, place, [&](char* at, auto value) { return Number(at, ZigZag(value), field); });
        case Kind::Bool:
            return Each<bool>(at, place, [&](char* at, bool value) { return Number(at, value, field); });
        case Kind::Float:
            return Each<float>(at, place, [&](char* at, auto& value) { return Float(at, &value, field); });
        case Kind::Enum:
            return Each<std::int32_t>(at, place, [&](char* at, auto value) { return Enum(at, value, field); });
        case Kind::Text:
        case Kind::Bytes:
            return Each<std::string>(at, place, [&](char* at, auto& text) { return Text(at, text, field); });
        case Kind::View:
            return Each<std::string_view>(at, place, [&](char* at, auto text) { return Text(at, text, field); });
        case Kind::Record:
            break;
        }
        const auto& bytes = At<std::vector<char>>(place); // the element type doesn't matter, because only the size is needed
        const std::size_t size = field.record->size;
        for (const char* record = bytes.data() + bytes.size(); record != bytes.data();) at = Nested(at, record -= size, field);
        return at;
    }

    template <class T, class Put>
    char* Each(char* at, const char* place, const Put& put)
    {
        const auto& list = At<std::vector<T>>(place);
        for (auto value = list.rbegin(); value != list.rend(); ++value) at = put(Room(at, kNumberSize), *value);
        return at;
    }

    // The caller has reserved enough space for these three.
    static char* Number(char* at, std::int64_t value, const Field& field)
    {
        return Header(Varint(at, std::uint64_t(value)), field);
    }
    static char* Float(char* at, const void* value, const Field& field)
    {
        std::memcpy(at -= 4, value, 4);
        return Header(at, field);
    }
    char* Enum(char* at, std::int32_t value, const Field& field)
    {
        at = Varint(at, std::uint64_t(std::int64_t(value)));
        if (!field.enumeration->Declares(value)) {
            // Report the first one in reading order, which is the last one found here.
            m_undeclared = field.enumeration;
            m_value = value;
            m_behind = m_end - at;
        }
        return Header(at, field);
    }

    char* Text(char* at, std::string_view text, const Field& field)
    {
        return Header(Varint(Raw(at, text), text.size()), field);
    }

    char* Nested(char* at, const void* record, const Field& field)
    {
        const std::size_t before = m_end - at;
        at = Room(Record(at, record, *field.record), kNumberSize);
        return Header(Varint(at, m_end - at - before), field);
    }

    char* Carried(char* at, const CarriedRecord* record, const RecordTable& table)
    {
        if (!record) return at;
        return Nested(Carried(at, record->next, table), record->Record(), *table.Find(record->number));
    }

    char* Raw(char* at, std::string_view bytes)
    {
        at = Room(at, bytes.size() + kNumberSize) - bytes.size();
        bytes.copy(at, bytes.size());
        return at;
    }

    static std::uint32_t ZigZag(std::int32_t value) { return std::uint32_t(value) << 1 ^ std::uint32_t(value >> 31); }

    static char* Varint(char* at, std::uint64_t value)
    {
        if (value < 0x80) {
            *--at = char(value);
            return at;
        }
        char* const start = at -= (std::bit_width(value) + 6) / 7;
        for (; value >= 0x80; value >>= 7) *at++ = char(value | 0x80);
        *at = char(value);
        return start;
    }

    static char* Header(char* at, const Field& field)
    {
        std::memcpy(at - 4, &field.headerBytes, 4);
        return at - field.headerSize;
    }

    char* Room(char* at, std::size_t size) { return std::size_t(at - m_buffer.get()) >= size ? at : Grow(at, size); }

    char* Grow(char* at, std::size_t size)
    {
        const std::size_t written = m_end - at, newSize = 2 * (m_end - m_buffer.get()) + size;
        auto buffer = std::make_unique_for_overwrite<char[]>(newSize);
        char* const end = buffer.get() + newSize;
        std::memcpy(end - written, at, written);
        m_buffer = std::move(buffer);
        m_end = end;
        return end - written;
    }

    static constexpr std::size_t kFirstSize = 1024;
    std::unique_ptr<char[]> m_buffer = std::make_unique_for_overwrite<char[]>(kFirstSize);
    char* m_end = m_buffer.get() + kFirstSize;

    const EnumTable* m_undeclared = nullptr;
    std::int32_t m_value = 0;
    std::ptrdiff_t m_behind = 0; // size of the data after the undeclared value, including it
};

} // namespace

std::string wire::Write(const void* record, const RecordTable& table) { return Writer().Write(record, table); }

} // namespace kelmor::proto
