#pragma once

#include "proto/alliance.pb.h"
#include "proto/event.pb.h"

// Sample answers of the server, for the gallery and the benchmarks.
namespace kelmor
{

proto::DailyChallenge SampleDailyChallenge();
proto::MsgSpecialChallengeRsp SampleSpecialChallenge();
proto::MiniBossData SampleMiniBoss(); // with its event

} // namespace kelmor
