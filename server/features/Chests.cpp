#include "collection/items/ChestRows.h"
#include "collection/items/ItemRows.h"
#include "proto/player.pb.h"
#include "proto/shop.pb.h"
#include "server/Handler.h"
#include "server/Loot.h"
#include "server/Sheet.h"
#include "server/Time.h"

// Chests: their contents, keys and free openings.
namespace kelmor::practice
{

namespace
{

const ServerSheet<ResChestInfo> chests{"ChestInfo", &DescribeChest};
const ServerSetting<std::string> kFirstLoot{"FirstChestLoot", ""}, kSecondLoot{"SecondChestLoot", ""};

// The columns of the sheet that only the server reads.
struct Content
{
    std::string id, loot, best; // loot tables; `best` replaces one of ten that are opened together
    int freeHours = 0;          // between two free openings; 0: never free
};
const ServerSheet<Content> contents{"ChestInfo", [](Columns<Content>& column) {
                                        column("ID", &Content::id).Key();
                                        column("Loot Table", &Content::loot);
                                        column("Loot Table Ten", &Content::best);
                                        column("Free Hours", &Content::freeHours);
                                    }};

Opt<std::int64_t>& NextFree(FreeChestSnapshot& free, std::string_view chest)
{
    return chest == "Gold" ? free.nextFreeGolden : chest == "Silver" ? free.nextFreeSilver : free.nextFreeBronze;
}

const Handler<MSG_OPEN_CHEST_REQ> open = [](Player& player, const MsgOpenChestReq& request) {
    const ResChestInfo* chest = chests.Find(request.chest);
    const Content& content = contents.Get(request.chest);
    const int count = request.number;
    if (!chest || count < 1 || count > 10) return player.Refuse(CHEST_NOT_EXIST);
    const int level = player.Get<MSG_PLAYER_DATA_RSP>().level;
    if (level < chest->playerLvMin || level > chest->playerLvMax) return player.Refuse(CHEST_PLAYER_LEVEL_OUT_OF_RANGE);
    if (request.isFree) {
        const std::int64_t now = NowMilliseconds();
        auto& next = NextFree(player.Change<MSG_PLAYER_DATA_RSP>().freeChest.Make(), chest->id);
        if (count != 1 || content.freeHours < 1 || next > now) return player.Refuse(CHEST_FREE_CHANCE_NULL);
        next = now + std::int64_t{content.freeHours} * 3'600'000;
    } else if (!chest->keyItemId.empty() && !player.Take({{.thing = GameItem, .count = count, .key = chest->keyItemId}})) {
        return player.Refuse(CHEST_KEY_NOT_ENOUGH);
    }

    auto& opened = player.Change<MSG_PLAYER_BEHAVIOUR_INFO_RSP>().chestsOpened;
    Loot loot(std::hash<std::string>()(player.Id()) + static_cast<std::uint64_t>(opened));
    if (opened == 0) loot.Roll(kFirstLoot.Get());
    if (opened < 2 && opened + count > 1) loot.Roll(kSecondLoot.Get());
    loot.Roll(content.loot, count == 10 ? 9 : count);
    if (count == 10) loot.Roll(content.best);
    opened += count;

    auto& answer = player.Send<MSG_OPEN_CHEST_RSP>({.freeChest = player.Get<MSG_PLAYER_DATA_RSP>().freeChest});
    answer.rewards = player.Surprise(std::move(loot.things));
};

const Handler<MSG_CHEST_KEY_PURCHASE> buyKeys = [](Player& player, const MsgChestKeyPurchaseReq& request) {
    const ResChestInfo* chest = chests.Find(request.chest);
    const int count = request.number;
    if (!chest || chest->keyItemId.empty() || count < 1 || count > 1000) return player.Refuse(CHEST_NOT_EXIST);
    if (!player.Take({{.thing = GameGemCurrency, .count = count * chest->keyValue}}))
        return player.Refuse(PLAYER_GEM_CURRENCY_NOT_ENOUGH);
    player.Give({{.thing = GameItem, .count = count, .key = chest->keyItemId}});
};

} // namespace

} // namespace kelmor::practice
