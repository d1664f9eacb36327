#pragma once

#include "proto/envelope.pb.h"

#include <nlohmann/json_fwd.hpp>
#include <string>

// Records as JSON, in the words of the schema, for files that people read and change.
namespace kelmor::practice
{

std::string ToJson(const proto::MessageBody& records);

// Throws std::runtime_error, which names the member that can't be read.
proto::MessageBody FromJson(const nlohmann::json& object);

} // namespace kelmor::practice
