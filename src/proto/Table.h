#pragma once

#include "engine/Numbers.h"
#include "proto/Carrier.h"
#include "proto/Opt.h"

#include <algorithm>
#include <cstddef>

// Tables that describe all records and enumerations for reading and writing. They are generated from the schema as constants.
namespace kelmor::proto
{

enum class Kind : std::uint8_t
{
    Int32,
    Int64,
    SInt32,
    Bool,
    Float,
    Enum,
    Text,
    Bytes,
    View,
    Record
};

enum class Label : std::uint8_t
{
    Required, // numbers: a plain value; texts and records: like Optional
    Optional,
    Repeated
};

enum class Wire : std::uint8_t
{
    Varint = 0,
    Fixed64 = 1,
    Bytes = 2,
    Group = 3,
    EndGroup = 4,
    Fixed32 = 5
};

constexpr Wire WireOf(Kind kind)
{
    return kind >= Kind::Text ? Wire::Bytes : kind == Kind::Float ? Wire::Fixed32 : Wire::Varint;
}

// Combines kind and label, so that one switch covers both.
constexpr std::uint8_t Op(Kind kind, Label label) { return std::uint8_t(int(kind) << 2 | int(label)); }

struct EnumTable
{
    struct Range
    {
        std::int32_t first, last;
    };
    struct ReadAs
    {
        std::int32_t number, value;
    };

    const char* name;
    std::span<const Range> ranges; // the declared values in ascending order
    std::span<const ReadAs> readAs;
    std::span<const EnumEntry> names;

    bool Declares(std::int64_t value) const
    {
        if (value >= ranges.front().first && value <= ranges.front().last) return true;
        const auto after = std::ranges::upper_bound(ranges, value, {}, [](const Range& range) { return range.first; });
        return after != ranges.begin() && value <= after[-1].last;
    }
};

struct Field
{
    const char* name;
    union
    {
        const RecordTable* record;
        const EnumTable* enumeration;
    };
    std::uint32_t offset;
    std::uint32_t header;          // number and wire type as a varint
    std::uint32_t headerBytes = 0; // the same as encoded bytes, which end at the highest byte
    std::uint8_t headerSize = 0;
    Kind kind;
    Label label;

    constexpr Field(const char* name, std::uint32_t number, Kind kind, Label label, std::size_t offset,
                    const RecordTable* record = nullptr)
        : name(name), record(record), offset(std::uint32_t(offset)), header(number << 3 | int(WireOf(kind))), kind(kind),
          label(label)
    {
        for (std::uint32_t rest = header; headerSize == 0 || rest; rest >>= 7, ++headerSize)
            headerBytes = headerBytes >> 8 | ((rest & 0x7f) | (rest > 0x7f ? 0x80 : 0)) << 24;
    }
    constexpr Field(const char* name, std::uint32_t number, Label label, std::size_t offset, const EnumTable* enumeration)
        : Field(name, number, Kind::Enum, label, offset)
    {
        this->enumeration = enumeration;
    }

    std::uint32_t Number() const { return header >> 3; }
};

struct RecordTable
{
    const char* name;
    std::uint32_t size;
    std::uint32_t unknown;                // offset of the unknown fields in the record
    std::span<const Field> fields;        // sorted by number
    std::span<const std::uint8_t> places; // index in `fields` for each field number, plus one
    bool carrier;

    void (*construct)(void* at);
    // Appends empty records to a vector and returns the first new one. Null if no other record has a list of this type.
    void* (*extend)(void* vector, std::size_t count);
    CarriedRecord* (*carry)(const void* copyOf);
    void (*drop)(CarriedRecord*);

    const Field* Find(std::uint32_t number) const
    {
        if (number < places.size()) return places[number] ? &fields[places[number] - 1] : nullptr;
        const auto at = std::ranges::lower_bound(fields, number, {}, &Field::Number);
        return at != fields.end() && at->Number() == number ? &*at : nullptr;
    }
};

// Reserves space for more elements. At least doubles the capacity, because the elements of a list may arrive one at a time.
template <class T>
void ReserveMore(std::vector<T>& list, std::size_t count)
{
    const std::size_t needed = list.size() + count;
    if (needed > list.capacity()) list.reserve(std::max(needed, 2 * list.size()));
}

template <class T>
struct RecordOperations
{
    static void Construct(void* at) { std::construct_at(static_cast<T*>(at)); }
    static void* Extend(void* vector, std::size_t count)
    {
        auto& list = *static_cast<std::vector<T>*>(vector);
        const std::size_t before = list.size();
        ReserveMore(list, count);
        list.resize(before + count);
        return list.data() + before;
    }
    static CarriedRecord* Carry(const void* copyOf)
    {
        return copyOf ? new Carried<T>(*static_cast<const T*>(copyOf)) : new Carried<T>();
    }
    static void Drop(CarriedRecord* record) { delete static_cast<Carried<T>*>(record); }
};

template <class T, bool isListed>
constexpr RecordTable MakeTable(const char* name, std::span<const Field> fields, std::span<const std::uint8_t> places)
{
    using Operations = RecordOperations<T>;
    void* (*extend)(void*, std::size_t) = nullptr;
    if constexpr (isListed) extend = &Operations::Extend; // creating it for all records would take a fifth of the compile time
    return {
        name,   sizeof(T),          offsetof(T, unknown), fields, places, std::is_base_of_v<Carrier, T>, &Operations::Construct,
        extend, &Operations::Carry, &Operations::Drop};
}

} // namespace kelmor::proto
