#pragma once

#include "net/Send.h"
#include "proto/shop.pb.h"

#include <functional>

// Words that bring something: typed, found in the chat, or won by watching. And who finds a gift box has one for everybody.
namespace kelmor
{

class PromoCodeMgr
{
public:
    static Outcome<Answer> HandleUsePromoCodeReq(const std::string& code, proto::UsePromoCodeSource source);
    static Outcome<Answer> HandleUsePromoCodeReq(const std::string& code, int tvChannel);
    static void HandlePromoCodeClaimRewardsRsp(proto::ErrorCode error, const proto::MsgUsePromoCodeRsp* answer);
    static std::function<void()>& HandleTVClaimedRewardDelegate(); // once
    static std::string& TvWinner();                                // whom the reward of a channel is told for

    static void GeneratePromoCode(const std::string& itemId);
    static void GenerateFor(const std::vector<proto::GameThingInfo>& gained); // one for each gift box among them
    static void HandleGeneratePromoCodeRsp(const proto::MsgGeneratePromoCodeRsp& answer);
};

} // namespace kelmor
