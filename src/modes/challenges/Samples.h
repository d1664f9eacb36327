#pragma once

#include "proto/alliance.pb.h"
#include "proto/event.pb.h"

// Challenges as the server might tell them, for whoever looks at their screens or measures them.
namespace kelmor
{

proto::DailyChallenge SampleDailyChallenge();
proto::MsgSpecialChallengeRsp SampleSpecialChallenge();
proto::MiniBossData SampleMiniBoss(); // with the event around him

} // namespace kelmor
