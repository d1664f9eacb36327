#pragma once

// Not used yet: waits for the information about one player. Features subscribe to PlayerMgr::onNameCacheUpdated.

#include "engine/Event.h"
#include "proto/shared.pb.h"

#include <string_view>

namespace kelmor
{

// Calls back once, when new information about this player arrives. Several callers can wait for the same player.
//     IdNameMappingDelegater::Regist(userId, {*this, &Self::ShowOpponent});
struct IdNameMappingDelegater
{
    using MappingCallBack = Callback<const proto::IdNameMapping&>;
    static void Regist(std::string_view userId, MappingCallBack callback);
};

} // namespace kelmor
