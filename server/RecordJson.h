#pragma once

#include "proto/envelope.pb.h"

#include <nlohmann/json_fwd.hpp>
#include <string>

// Records as JSON, in the words of the schema, for files that people read and change.
namespace kelmor::practice
{

std::string ToJson(const proto::MessageBody& records);

// Any record: its bytes on the wire, and back.
std::string ToJson(std::string_view bytes, const proto::RecordTable& table);
std::string Encode(const nlohmann::json& object, const proto::RecordTable& table);

// Throws std::runtime_error, which names the member that can't be read.
proto::MessageBody FromJson(const nlohmann::json& object);

} // namespace kelmor::practice
