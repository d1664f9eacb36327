#pragma once

#include <string_view>
#include <vector>

// Every record and enumeration of the schema, for callers that know a type only at run time.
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

} // namespace kelmor::proto
