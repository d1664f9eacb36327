#pragma once

#include "engine/Event.h"
#include "proto/shared.pb.h"

#include <string_view>

namespace kelmor
{

// Calls once, when the next news of this player arrives. Any number may wait for the same one.
//     IdNameMappingDelegater::Regist(userId, {*this, &Self::ShowOpponent});
struct IdNameMappingDelegater
{
    using MappingCallBack = Callback<const proto::IdNameMapping&>;
    static void Regist(std::string_view userId, MappingCallBack callback);
};

} // namespace kelmor
