#include "modes/events/PromoCodeMgr.h"

#include "collection/items/ItemDef.h"
#include "collection/items/Received.h"
#include "config/ChatText.h"
#include "config/Configurations.h"
#include "config/Session.h"
#include "core/Ask.h"
#include "modes/events/Purchases.h"
#include "net/Pending.h"
#include "player/Player.h"
#include "social/chat/ChatMgr.h"
#include "ui/GameUI.h"
#include "ui/Prompts.h"
#include "ui/Things.h"
#include "ui/UIUtility.h"

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<std::string> kGiftBox{"ThanksgivingItemPrefix", "GiftBox_"};

struct State
{
    std::function<void()> tvClaimed;
    std::string tvWinner;
    Pending redeeming; // a second tap on the same code would fail with "already used"
};
Session<State> s;
} // namespace

std::function<void()>& PromoCodeMgr::HandleTVClaimedRewardDelegate() { return s->tvClaimed; }
std::string& PromoCodeMgr::TvWinner() { return s->tvWinner; }

Outcome<Answer> PromoCodeMgr::HandleUsePromoCodeReq(const std::string& code, UsePromoCodeSource source)
{
    return s->redeeming.Join<MSG_USE_PROMO_CODE_REQ>({.id = code, .source = source});
}
Outcome<Answer> PromoCodeMgr::HandleUsePromoCodeReq(const std::string& code, int tvChannel)
{
    return Send<MSG_USE_PROMO_CODE_REQ>({.id = code, .source = UPCS_TV, .channelId = tvChannel});
}

void PromoCodeMgr::HandlePromoCodeClaimRewardsRsp(ErrorCode error, const MsgUsePromoCodeRsp* answer)
{
    if (error != NONE) return Toast(EnumName(error), MessageType::Warning);
    if (!answer) return;
    ReceivedThings::TriggerChestReceived(answer->rewards);
    if (answer->source == UPCS_TV) {
        if (!answer->rewards.empty())
            Toast(Text("TV/TV_CHANNEL_REWARD_TIP", {std::to_string(answer->rewards.front().count), s->tvWinner}));
        if (const auto claimed = std::exchange(s->tvClaimed, nullptr)) claimed();
        return;
    }
    GameUI::CloseDialog("InputPromoCode");
    ShowPrizes(answer->rewards);
    if (answer->includeRareItem && answer->rareItemName.Has() && answer->rareItemCount.Has())
        ChatMgr::Instance().SendWorldMsg(
            ContructData("received_rare_item", {Me().Name(), answer->rareItemName, answer->rareItemCount}));
}

void PromoCodeMgr::GeneratePromoCode(const std::string& itemId) { Send<MSG_GENERATE_PROMO_CODE_REQ>({.itemId = itemId}); }

void PromoCodeMgr::GenerateFor(const std::vector<GameThingInfo>& gained)
{
    for (const GameThingInfo& thing : gained)
        if (thing.thing == GameItem && std::string(thing.key).find(*kGiftBox) != std::string::npos)
            GeneratePromoCode(thing.key);
}

void PromoCodeMgr::HandleGeneratePromoCodeRsp(const MsgGeneratePromoCodeRsp& answer)
{
    if (!answer.code.Has()) return;
    ChatMgr::Instance().SendWorldMsg(ContructData(
        "thanksgiving_code", {Me().UserId(), answer.code, std::to_string(answer.times), Me().Name(), answer.itemId}));
    if (const ItemDef* box = ItemMgr::GetInfo(answer.itemId.Get()))
        CenterMessage({.title = box->name, .content = box->locLongDesc, .icon = box->icon});
}

} // namespace kelmor
