#pragma once

#include "core/Ask.h"
#include "proto/error_code.pb.h"

namespace kelmor
{

// Tells the player why the server, or a check of our own, says no: as a box, a toast, or the way to a newer app.
// Nothing for NONE.
void Refuse(proto::ErrorCode code);

// Its words, for whoever shows them in another way: Toast(ErrorText(code), MessageType::Warning).
Text ErrorText(proto::ErrorCode code);

} // namespace kelmor
