#pragma once

#include "proto/Carrier.h"

#include <string_view>
#include <variant>
#include <vector>

// Every record and enumeration of the schema, for callers that know a type only at run time. Others call Read and Write.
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

// Sorted by name, letter case aside. A type's place is its key, which never leaves the process.
const std::vector<Type>& Types();
int KeyOf(std::string_view name); // -1 for a type outside the schema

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

// A value of another type than the key's is refused; a key without a type gives nothing. An enumeration's value stands
// alone as field 1.
std::string Serialize(int key, const AnyValue& value);
// Reads into the given record, if there is one.
AnyValue Deserialize(int key, std::string_view bytes, AnyValue into = {});

} // namespace kelmor::proto
