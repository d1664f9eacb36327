#include "net/Pushes.h"

#include "engine/Log.h"
#include "engine/Numbers.h"
#include "net/Answers.h"
#include "net/Send.h"
#include "proto/account.pb.h"
#include "proto/collection.pb.h"
#include "proto/event.pb.h"
#include "proto/player.pb.h"
#include "proto/pvp.pb.h"
#include "proto/shop.pb.h"

#include <map>

namespace kelmor
{

using namespace proto;

namespace
{
// Passes the record to the handlers of this answer.
template <MessageId id>
void Tell(RecordOf<id> record)
{
    MessageBody body(BodyOf<id>::kField, std::move(record));
    if (!Answers::Instance().Tell({id, &body})) LogWarning("Unhandled server response: {}", EnumName(id));
}

// False if this kind doesn't correspond to an answer. A push without its record is ignored.
bool TellAsAnswer(PushEvent& push)
{
    switch (push.type) {
    case PET_PREMIUM_BUYED:
        if (push.premiumBuy.Has()) Tell<MSG_PREMIUM_SHOP_BUY_RSP>({.info = push.premiumBuy});
        return true;
    case PET_ITEM_CHANGED:
        if (push.itemUpdate.Has()) Tell<MSG_ITEM_UPDATE>({.id = push.itemUpdate->id, .count = push.itemUpdate->count});
        return true;
    case PET_RUNE_CHANGED:
        if (push.runeUpdate.Has()) Tell<MSG_RUNE_UPDATE>({.id = push.runeUpdate->id, .rune = push.runeUpdate->rune});
        return true;
    case PET_PLAYER_BUFF_CHANGED:
        if (push.buffNty.Has()) Tell<MSG_PLAYER_BUFFS_NTY>({.buffs = push.buffNty});
        return true;
    case PET_BI_LOG:
        if (push.biLog.Has()) Tell<MSG_BI_LOG>(push.biLog);
        return true;
    case PET_HERO_POWER_CHANGED:
        if (push.heroPowerUpdate.Has()) Tell<MSG_HERO_POWER_CHANGED_NTY>({.infos = push.heroPowerUpdate->infos});
        return true;
    case PET_HERO_COLOR_SRANK_CHANGED:
        if (push.heroColorRankUpdate.Has()) Tell<MSG_HERO_COLORRANK_UPDATE_NTY>({.memHero = push.heroColorRankUpdate->memHero});
        return true;
    case PET_HERO_POWER_UP_TRIGGER:
        if (push.heroPowerUpPackage.Has()) Tell<MSG_EVENT_HERO_POWER_UP_TRIGGER>({.record = push.heroPowerUpPackage->record});
        return true;
    case PET_TOWER_UPDATE:
        if (push.towersUpdate.Has()) Tell<MSG_TOWER_UPDATE_RSP>({.updates = push.towersUpdate->updates});
        return true;
    case PET_TROOP_UPDATE:
        if (push.troopsUpdate.Has()) Tell<MSG_TROOP_UPDATE_RSP>({.updates = push.troopsUpdate->updates});
        return true;

    // These contain no data, so request it.
    case PET_SIEGE_CHANGED:
        Send<MSG_SIEGE_INFO_REQ>();
        return true;
    case PET_SEASON_EVENT:
        if (!push.seasonEventUpdatePush->id.empty())
            Send<MSG_CLAIM_DAILY_ACTIVENESS_REWARD_REQ>({.id = push.seasonEventUpdatePush->id, .day = 0});
        return true;
    default:
        return false;
    }
}
} // namespace

kelmor::Event<const PushEvent&>& OnPush(PushEventType kind)
{
    static std::map<PushEventType, kelmor::Event<const PushEvent&>> events;
    return events[kind];
}

void HandlePlayerPushEventNty(MsgPlayerPushEventNty& pushes)
{
    Log("{} push events", pushes.pushEvents.size());
    for (PushEvent& push : pushes.pushEvents) {
        if (TellAsAnswer(push)) continue;
        auto& listeners = OnPush(push.type);
        if (listeners.HasHandlers())
            listeners(push);
        else
            LogError("Unknown push event {}", EnumName(push.type));
    }
}

} // namespace kelmor
