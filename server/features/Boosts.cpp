#include "server/features/Boosts.h"

#include "player/BuffRows.h"
#include "proto/player.pb.h"
#include "server/Battles.h"
#include "server/Sheet.h"
#include "server/Time.h"

#include <algorithm>

// Victories bring a player more gold or mana for some days.
namespace kelmor::practice
{

namespace
{

const ServerSheet<ResPlayerBuff> buffs{"PlayerBuffInfo", &DescribePlayerBuff};

GameThing MoreOf(const ResPlayerBuff& buff)
{
    return buff.type == "GOLD" ? GameGoldCurrency : buff.type == "MANA" ? GameAbilityCurrency : GameNone;
}

const BesidesLoot boosts{[](Player& player, const MsgCombatInitRsp&, std::vector<GameThingInfo>& rewards) {
    for (const PlayerBuffItem& item : player.Get<MSG_PLAYER_DATA_RSP>().buffs->bonus) {
        const ResPlayerBuff* buff = buffs.Find(item.id);
        if (!buff || item.endTime <= BeganAt(player) * std::int64_t{1000}) continue;
        for (GameThingInfo& reward : rewards)
            if (reward.thing == MoreOf(*buff)) reward.count += reward.count * (buff->amount / 100) / 100;
    }
}};

} // namespace

void Boost(Player& player, const std::string& id, int days)
{
    constexpr std::int64_t kDay = 86'400'000;
    PlayerBuffs& running = player.Change<MSG_PLAYER_DATA_RSP>().buffs.Make();
    std::erase_if(running.bonus, [](const PlayerBuffItem& item) { return item.endTime <= NowMilliseconds(); });
    auto item = std::ranges::find(running.bonus, id, &PlayerBuffItem::id);
    if (item == running.bonus.end()) item = running.bonus.insert(item, {.id = id, .endTime = NowMilliseconds()});
    item->endTime += days * kDay;
    player.Send<MSG_PLAYER_BUFFS_NTY>({.buffs = running});
}

} // namespace kelmor::practice
