#pragma once

#include "proto/Carrier.h"

#include <string_view>
#include <variant>
#include <vector>

// A list of all records and enumerations, for code that knows a type only at run time. Other code uses Read and Write.
namespace kelmor::proto
{

struct EnumTable;
struct RecordTable;

struct Type
{
    std::string_view name;
    const RecordTable* record; // or
    const EnumTable* enumeration;
};

// Sorted by name, ignoring case. The index of a type is its key. Don't send or store keys, because they change with the schema.
const std::vector<Type>& Types();
int KeyOf(std::string_view name); // -1 if the schema has no such type

struct DropRecord
{
    void operator()(CarriedRecord* record) const;
};
using AnyRecord = std::unique_ptr<CarriedRecord, DropRecord>;
using AnyValue = std::variant<std::monostate, std::int32_t, AnyRecord>;

template <class T>
AnyRecord MakeAny(T record)
{
    return AnyRecord(new Carried<T>(std::move(record)));
}

// Throws if the value doesn't have the key's type. Returns nothing if the key has no type. An enumeration value is written as
// field 1.
std::string Serialize(int key, const AnyValue& value);
// Reads into the given record if there is one, or else into a new one.
AnyValue Deserialize(int key, std::string_view bytes, AnyValue into = {});

} // namespace kelmor::proto
