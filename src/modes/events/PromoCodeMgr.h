#pragma once

#include "net/Send.h"
#include "proto/shop.pb.h"

#include <functional>

// Codes that bring rewards: typed, found in the chat or won by watching. A gift box gives the player a code for others.
namespace kelmor
{

class PromoCodeMgr
{
public:
    static Outcome<Answer> HandleUsePromoCodeReq(const std::string& code, proto::UsePromoCodeSource source);
    static Outcome<Answer> HandleUsePromoCodeReq(const std::string& code, int tvChannel);
    static void HandlePromoCodeClaimRewardsRsp(proto::ErrorCode error, const proto::MsgUsePromoCodeRsp* answer);
    static std::function<void()>& HandleTVClaimedRewardDelegate(); // once
    static std::string& TvWinner();                                // the player named in the notice of a channel's reward

    static void GeneratePromoCode(const std::string& itemId);
    static void GenerateFor(const std::vector<proto::GameThingInfo>& gained); // one for each gift box among them
    static void HandleGeneratePromoCodeRsp(const proto::MsgGeneratePromoCodeRsp& answer);
};

} // namespace kelmor
