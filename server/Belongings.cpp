#include "engine/Numbers.h"
#include "proto/player.pb.h"
#include "server/Player.h"

#include <algorithm>
#include <fmt/format.h>

// What a player gets and pays.
namespace kelmor::practice
{

namespace
{

// Where the account counts it.
std::int32_t& Amount(MsgPlayerDataRsp& data, const GameThingInfo& thing)
{
    if (thing.thing == GameGemCurrency) return data.gemCurrency;
    if (thing.thing == GameItem) {
        const auto item = std::ranges::find(data.items, thing.key, &PropertyItem::name);
        return item != data.items.end() ? item->number : data.items.emplace_back(PropertyItem{.name = thing.key}).number;
    }
    // All others bear the same name in both lists: GameGoldCurrency, ResGoldCurrency.
    const std::string name = EnumName(thing.thing);
    const auto type = Parse<ResourceType>("Res" + name.substr(std::min<std::size_t>(name.size(), 4)));
    if (!type || *type == ResNone)
        throw std::logic_error("server/Belongings.cpp doesn't know yet where a player has a " + name);
    data.resources.resize(std::max<std::size_t>(data.resources.size(), ResEnd));
    return data.resources[static_cast<std::size_t>(*type)];
}

} // namespace

bool Player::Add(const std::vector<GameThingInfo>& things, int sign)
{
    MsgPlayerDataRsp data = Get<MSG_PLAYER_DATA_RSP>();
    for (const GameThingInfo& thing : things) {
        std::int32_t& amount = Amount(data, thing);
        amount += sign * thing.count;
        if (amount < 0) return false;
    }
    for (const GameThingInfo& thing : things)
        if (thing.thing == GameItem) Send<MSG_ITEM_UPDATE>({.id = thing.key, .count = Amount(data, thing)});
    Send<MSG_GAME_DATA_UPDATE_NTY>({.data = GameDataSync{.resource = data.resources, .gemCurrency = data.gemCurrency}});
    Change<MSG_PLAYER_DATA_RSP>() = std::move(data);
    return true;
}

} // namespace kelmor::practice
