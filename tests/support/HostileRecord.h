#pragma once

#include <cstdint>
#include <random>
#include <string>
#include <string_view>

// Bytes that may or may not be a record, for fuzzing. The first two choose its type.
namespace kelmor
{

// A valid record of any type with some of its fields.
std::string RandomRecord(std::mt19937& random);

// Changes, drops, repeats and inserts a few bytes.
void Mutate(std::string& bytes, std::mt19937& random);

// Reads the record. What can be read must stay the same when it is written and read again: if not, this throws a
// std::logic_error. True if it could be read.
bool TryRecord(std::string_view bytes);

} // namespace kelmor
