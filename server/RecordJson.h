#pragma once

#include "proto/envelope.pb.h"

#include <nlohmann/json_fwd.hpp>
#include <string>

// Converts records to and from JSON with the names of the schema, for files that are edited by hand.
namespace kelmor::practice
{

std::string ToJson(const proto::MessageBody& records);
std::size_t LongestText(std::string_view body); // of a written MessageBody, in bytes

// The same for any record, given as encoded bytes.
std::string ToJson(std::string_view bytes, const proto::RecordTable& table);
std::string Encode(const nlohmann::json& object, const proto::RecordTable& table);

// Throws std::runtime_error with the name of the member that can't be read.
proto::MessageBody FromJson(const nlohmann::json& object);

} // namespace kelmor::practice
