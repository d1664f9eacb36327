#include "proto/system.pb.h"
#include "server/Handler.h"
#include "server/Time.h"

// Requests that don't belong to a feature.
namespace kelmor::practice
{

namespace
{

const Handler<MSG_UPDATE_REAL_TIME_REQ> clock = [](Player& player) {
    player.Send<MSG_UPDATE_REAL_TIME_RSP>({.realtime = Now()});
};

const Handler<MSG_CLIENT_ERROR> report = [](Player& player) { player.Send(MSG_CLIENT_ERROR); };

// Statistics, which this server ignores.
const Handler<MSG_CLIENT_BEHAVIOR_MONITOR> behaviour = [](Player&) {};
const Handler<MSG_DEVICE_INFO_UPDATE_REQ> device = [](Player&) {};
const Handler<MSG_BI_TAG_REQ> tag = [](Player& player) { player.Send(MSG_BI_TAG_RSP); };

} // namespace

} // namespace kelmor::practice
