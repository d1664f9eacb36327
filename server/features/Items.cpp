#include "collection/items/ItemRows.h"
#include "engine/Find.h"
#include "proto/collection.pb.h"
#include "proto/player.pb.h"
#include "server/Handler.h"
#include "server/Sheet.h"
#include "server/features/Runes.h"

// Selling and crafting. The client has already applied both.
namespace kelmor::practice
{

namespace
{

const ServerSheet<ItemDef> items{"ItemDef", &DescribeItem};

const Handler<MSG_ITEM_SELL_REQ> sell = [](Player& player, const MsgSellItemReq& request) {
    const ItemDef* item = items.Find(request.id);
    const int count = request.count;
    if (!item && SellRunes(player, request)) return;
    if (!item || item->value < 1 || count < 1) return player.Refuse(ITEM_SELL_ITEM_DATA_ERROR);
    const auto* held = FindIn(player.Get<MSG_PLAYER_DATA_RSP>().items, item->id, &PropertyItem::name);
    if (!held || count > item->ForSale(held->number)) return player.Refuse(ITEM_SELL_NOT_ENOUGH_ITEM);
    if (!player.Take({{.thing = GameItem, .count = count, .key = item->id}})) return player.Refuse(ITEM_SELL_NOT_ENOUGH_ITEM);
    player.Give({{.thing = item->SellsFor(), .count = count * item->value}});
};

const Handler<MSG_ITEM_COMBINE_REQ> combine = [](Player& player, const MsgCombineItemReq& request) {
    const ItemDef* item = items.Find(request.combine);
    if (!item || !item->IsCraftable() || !player.Take({{.thing = GameItem, .count = item->shardReq, .key = item->shard}}))
        return player.Refuse(ITEM_NOT_ENOUGH_TO_COMBINE);
    player.Give({{.thing = GameItem, .count = 1, .key = item->id}});
};

} // namespace

} // namespace kelmor::practice
