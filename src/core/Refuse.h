#pragma once

#include "core/Ask.h"
#include "proto/error_code.pb.h"

namespace kelmor
{

// Tells the player why the server or the client refuses a request: in a box, in a toast, or with a link to a newer app. Does
// nothing for NONE.
//     Refuse(proto::REQUIRE_UPDATE);
void Refuse(proto::ErrorCode code);

// Returns only the text, to show it in another way: Toast(ErrorText(code), MessageType::Warning).
Text ErrorText(proto::ErrorCode code);

} // namespace kelmor
