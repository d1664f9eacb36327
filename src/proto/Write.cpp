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

// Fills its buffer from the back: when a record's length is due, its fields stand there already.
class Writer
{
public:
    Writer()
        : m_buffer(std::make_unique_for_overwrite<char[]>(kFirstSize)), m_size(kFirstSize), m_at(m_buffer.get() + kFirstSize)
    {}

    void Record(const void* record, const RecordTable& table)
    {
        const char* const start = static_cast<const char*>(record);
        Raw(At<UnknownFields>(start + table.unknown).Bytes());
        if (table.carrier) return Carried(At<Carrier>(record).First(), table);
        for (auto field = table.fields.rbegin(); field != table.fields.rend(); ++field) Value(start + field->offset, *field);
    }

    std::string Result() const
    {
        if (m_undeclared)
            throw WireError(fmt::format("No wire-value is mapped to the enum kelmor.proto.{}.{} at position {}",
                                        m_undeclared->name, m_value, Written() - m_behind));
        return {m_at, Written()};
    }

private:
    static constexpr std::size_t kFirstSize = 1024;

    void Value(const char* place, const Field& field)
    {
        if (field.label == Label::Repeated) return List(place, field);
        if (field.flag && !At<bool>(place + field.flag)) return;
        switch (field.kind) {
        case Kind::Text:
        case Kind::Bytes:
            Text(At<Opt<std::string>>(place), field);
            break;
        case Kind::View:
            Text(At<std::string_view>(place), field);
            break;
        case Kind::Record:
            Nested(place, field);
            break;
        case Kind::Int64:
            Number(At<std::int64_t>(place), field);
            break;
        case Kind::Bool:
            Number(At<bool>(place), field);
            break;
        default:
            Number32(place, field);
            break;
        }
    }

    void List(const char* place, const Field& field)
    {
        switch (field.kind) {
        case Kind::Text:
        case Kind::Bytes:
            Each<std::string>(place, [&](const std::string& text) { Text(text, field); });
            break;
        case Kind::View:
            Each<std::string_view>(place, [&](std::string_view text) { Text(text, field); });
            break;
        case Kind::Int64:
            Each<std::int64_t>(place, [&](std::int64_t value) { Number(value, field); });
            break;
        case Kind::Bool:
            Each<bool>(place, [&](bool value) { Number(value, field); });
            break;
        case Kind::Record: {
            const auto& bytes = At<std::vector<char>>(place); // of whatever type: only its ends are asked for
            const std::size_t size = field.record->size;
            for (const char* record = bytes.data() + bytes.size(); record != bytes.data();) Nested(record -= size, field);
            break;
        }
        default:
            Each<std::int32_t>(place, [&](const std::int32_t& value) { Number32(&value, field); });
            break;
        }
    }

    template <class T, class Do>
    static void Each(const char* place, const Do& write)
    {
        const auto& list = At<std::vector<T>>(place);
        for (auto value = list.rbegin(); value != list.rend(); ++value) write(*value);
    }

    void Number32(const void* place, const Field& field)
    {
        const auto value = At<std::int32_t>(place);
        switch (field.kind) {
        case Kind::Float:
            Need(16);
            m_at -= 4;
            std::memcpy(m_at, place, 4);
            Tag(field);
            return;
        case Kind::SInt32:
            Number(std::uint32_t(value) << 1 ^ std::uint32_t(value >> 31), field);
            return;
        case Kind::Enum:
            // The first undeclared value in reading order is the one to tell of, so the last that is met here.
            if (!field.enumeration->Declares(value)) {
                m_undeclared = field.enumeration;
                m_value = value;
                m_behind = Written() + Size(std::uint64_t(std::int64_t(value)));
            }
            break;
        default:
            break;
        }
        Number(value, field);
    }

    void Number(std::int64_t value, const Field& field)
    {
        Need(16);
        Varint(std::uint64_t(value));
        Tag(field);
    }

    void Text(std::string_view text, const Field& field)
    {
        Raw(text);
        Need(16);
        Varint(text.size());
        Tag(field);
    }

    void Nested(const void* record, const Field& field)
    {
        const std::size_t before = Written();
        Record(record, *field.record);
        Need(16);
        Varint(Written() - before);
        Tag(field);
    }

    void Carried(const CarriedRecord* record, const RecordTable& table)
    {
        if (!record) return;
        Carried(record->next, table);
        Nested(record->Record(), *table.Find(record->number));
    }

    void Raw(std::string_view bytes)
    {
        if (bytes.empty()) return;
        Need(bytes.size());
        m_at -= bytes.size();
        std::memcpy(m_at, bytes.data(), bytes.size());
    }

    static std::size_t Size(std::uint64_t value) { return (std::bit_width(value | 1) + 6) / 7; }

    void Varint(std::uint64_t value)
    {
        char* to = m_at -= Size(value);
        for (; value >= 0x80; value >>= 7) *to++ = char(value | 0x80);
        *to = char(value);
    }

    void Tag(const Field& field)
    {
        std::memcpy(m_at - 4, &field.tag, 4);
        m_at -= field.tagSize;
    }

    std::size_t Written() const { return m_buffer.get() + m_size - m_at; }

    void Need(std::size_t size)
    {
        if (std::size_t(m_at - m_buffer.get()) < size) Grow(size);
    }

    void Grow(std::size_t size)
    {
        const std::size_t written = Written(), newSize = 2 * m_size + size;
        auto buffer = std::make_unique_for_overwrite<char[]>(newSize);
        char* const at = buffer.get() + newSize - written;
        std::memcpy(at, m_at, written);
        m_buffer = std::move(buffer);
        m_size = newSize;
        m_at = at;
    }

    std::unique_ptr<char[]> m_buffer;
    std::size_t m_size;
    char* m_at;

    const EnumTable* m_undeclared = nullptr;
    std::int32_t m_value = 0;
    std::size_t m_behind = 0;
};

} // namespace

std::string wire::Write(const void* record, const RecordTable& table)
{
    Writer writer;
    writer.Record(record, table);
    return writer.Result();
}

} // namespace kelmor::proto
