#include "server/features/Days.h"

#include "engine/Text.h"
#include "modes/campaign/CampaignRows.h"
#include "modes/daily/DailyRows.h"
#include "proto/event.pb.h"
#include "proto/player.pb.h"
#include "proto/practice.pb.h"
#include "server/Battles.h"
#include "server/Challenges.h"
#include "server/Handler.h"
#include "server/Loot.h"
#include "server/Random.h"
#include "server/Sheet.h"
#include "server/Time.h"
#include "server/Visitors.h"
#include "server/World.h"

// The daily log-in reward, the daily buff, and the treasures that sometimes appear on the campaign map.
namespace kelmor::practice
{

namespace
{

const ServerSheet<ResDailyReward> dailyRewards{"DailyLoginReward", &DescribeDailyReward, {.repeated = Repeated::Collect}};
const ServerSheet<ResDailyBuff> buffs{"DailyBuff", &DescribeDailyBuff};
const ServerSetting<std::string> kRewardsFrom{"DailyLoginRewardUnlock", ""}, kBuffFrom{"DailyBuffUnlock", ""};
const ServerSetting<std::string> kUsualTable{"DefaultDailyRewardSheet", "DailyReward"};
const ServerSetting<int> kBuffSeconds{"DailyBuffSeconds", 3600}, kTreasureSeconds{"MapTreasureSeconds", 1800};
const ServerSetting<int> kTreasurePrice{"MapTreasurePrice", 10}, kTreasurePercent{"MapTreasureAllPercent", 80};
constexpr int kTreasures = 5;

// ---- rewards for logging in. A month's claims are counted; after the last row the table begins again.

// A developer may claim the next one at any time.
const Handler<MSG_DAILY_REWARD_REQ> claim = [](Player& player, const MsgDailyRewardReq& request) {
    const Days days = DaysOf(player);
    const KDate today = days.Date(), last = player.Get<MSG_PLAYER_DATA_RSP>().lastDailyLoginClaimDate;
    const bool isTest = request.debug.Has() && request.debug != 0;
    if (!isTest && (!HasWon(player, kRewardsFrom) || Days::Of(last) >= days.Today())) return player.Refuse(CLAIM_DATE_ERROR);
    MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
    const bool isNewMonth = last.year != today.year || last.month != today.month;
    data.lastDailyLoginClaimCount = isNewMonth ? 1 : data.lastDailyLoginClaimCount + 1;
    data.lastDailyLoginClaimDate = today;

    Loot loot(static_cast<std::uint64_t>(days.Today()));
    const std::string table = data.dailyRewardTableId;
    const auto rows = dailyRewards.FindAll(table.empty() ? kUsualTable.Get() : table);
    if (!rows.empty()) {
        const ResDailyReward& row = *rows[static_cast<std::size_t>(data.lastDailyLoginClaimCount - 1) % rows.size()];
        for (const DailyRewardPart& part : row.rewards) loot.Add(part.name, part.count);
        loot.Roll(row.loot);
    }
    auto& answer = player.Send<MSG_DAILY_REWARD_RSP>({.dayOfMonth = data.lastDailyLoginClaimCount, .date = today});
    answer.rewards = player.Give(loot.things);
    for (std::size_t i = 0; i < std::min(answer.rewards.size(), loot.things.size()); ++i)
        if (loot.things[i].thing == GameHero && answer.rewards[i].thing != GameHero) { // the player already has this hero
            answer.star5Hero = loot.things[i].key;
            answer.replaceItem = answer.rewards[i].key;
        }
};

const Handler<MSG_DAILY_REWARD_RESET_REQ> reset = [](Player& player) {
    MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
    data.dailyRewardTableId = kUsualTable.Get();
    data.lastDailyLoginClaimCount = 0;
    player.Send<MSG_DAILY_REWARD_RESET_RSP>({.newDailyRewardSheetId = kUsualTable.Get()});
};

// ---- a blessing, once a day

int BlessedFor(const Player& player, int at = Now())
{
    const DaysGifts& gifts = player.World().Get<DaysGifts>(player.Id());
    const int began = gifts.blessed, boostEnds = gifts.boostEnds;
    return std::max({began > 0 ? began + kBuffSeconds - at : 0, boostEnds - at, 0});
}

// What the client is told: the seconds left, 0 if the player can begin it now, or -1 if today's is over.
int TimeOfBlessing(const Player& player)
{
    const int left = BlessedFor(player), began = player.World().Get<DaysGifts>(player.Id()).blessed;
    return left == 0 && began > 0 && DaysOf(player).IsToday(began) ? -1 : left;
}

const Handler<MSG_DAILY_BUFF_REQ> bless = [](Player& player) {
    if (!HasWon(player, kBuffFrom) || TimeOfBlessing(player) != 0) return player.Refuse(DAILY_BUFF_ALREADY_TRIGGER);
    player.World().Change<DaysGifts>(player.Id()).blessed = Now();
    player.Send<MSG_DAILY_BUFF_RSP>({.remainingTime = BlessedFor(player)});
};
const Handler<MSG_DAILY_BUFF_UPDATE_REQ> howLong = [](Player& player) {
    player.Send<MSG_DAILY_BUFF_RSP>({.remainingTime = TimeOfBlessing(player)});
};

void TellOfBlessing(Player& player)
{
    player.Send<MSG_GAME_DATA_UPDATE_NTY>({.data = GameDataSync{.dailyBuffRemainingTime = TimeOfBlessing(player)}});
}

const BesidesLoot blessing{[](Player& player, const MsgCombatInitRsp&, std::vector<GameThingInfo>& rewards) {
    if (BlessedFor(player, BeganAt(player)) < 1) return;
    for (const ResDailyBuff& buff : buffs.Rows())
        for (GameThingInfo& reward : rewards)
            if (buff.enable && reward.thing == GlobalConfig::ParseContainEnum<GameThing>(buff.type))
                reward.count += reward.count * buff.amount / 100;
}};

// ---- a treasure on the road

int TreasureStaysFor(const Player& player)
{
    return std::max(player.World().Get<DaysGifts>(player.Id()).treasureLeaves - Now(), 0);
}

int LeftIn(const MsgMapTreasureRsp& offer)
{
    return static_cast<int>(std::ranges::count(offer.items, false, [](const MapTreasureItem& one) { return bool(one.isBuy); }));
}

// Buying several remaining items together is cheaper.
int PriceOfAll(const MsgMapTreasureRsp& offer)
{
    const int left = LeftIn(offer), price = offer.unitPrice * left;
    return left > 1 ? price * kTreasurePercent / 100 : price;
}

void Show(Player& player)
{
    MsgMapTreasureRsp offer = player.Get<MSG_MAP_TREASURE_RSP>();
    offer.activeTime = TreasureStaysFor(player);
    offer.totalPrice = PriceOfAll(offer);
    player.Send<MSG_MAP_TREASURE_RSP>(std::move(offer));
}

const Visitor treasure{Visitor::Treasure, [](Player& player, const ResCampaignInfo& node) {
                           if (TreasureStaysFor(player) > 0 && LeftIn(player.Get<MSG_MAP_TREASURE_RSP>()) > 0) return false;
                           Loot loot(static_cast<std::uint64_t>(Now()));
                           for (int i = 1; i <= kTreasures; ++i) loot.Roll("Treasure_" + std::to_string(i));
                           if (loot.things.empty()) return false;
                           MsgMapTreasureRsp& offer = player.Change<MSG_MAP_TREASURE_RSP>();
                           offer = {.chapter = node.chapter, .unitPrice = int(kTreasurePrice)};
                           for (GameThingInfo& thing : loot.things) offer.items.push_back({.item = std::move(thing)});
                           player.World().Change<DaysGifts>(player.Id()).treasureLeaves = Now() + kTreasureSeconds;
                           Show(player);
                           return true;
                       }};

void Buy(Player& player, bool all)
{
    const MsgMapTreasureRsp offer = player.Get<MSG_MAP_TREASURE_RSP>();
    const int left = LeftIn(offer);
    if (TreasureStaysFor(player) < 1) return player.Refuse(MAP_TREASURE_NOT_ACTIVE);
    if (left < 1) return player.Refuse(all ? MAP_TREASURE_BUY_TOTAL_FAIL : MAP_TREASURE_BUY_ONE_FAIL);
    const int price = all ? PriceOfAll(offer) : int(offer.unitPrice);
    const std::vector<GameThingInfo> cost{{.thing = GameGemCurrency, .count = price}};
    if (!player.Has(cost)) return player.Refuse(MAP_TREASURE_NOT_ENOUGH_GEM);

    int chosen = all ? -1 : ServerRandom(0, left);
    std::vector<GameThingInfo> bought;
    auto& items = player.Change<MSG_MAP_TREASURE_RSP>().items;
    for (MapTreasureItem& item : items) {
        if (item.isBuy || (!all && chosen-- != 0)) continue;
        item.isBuy = true;
        bought.push_back(item.item);
    }
    player.Send<MSG_MAP_TREASURE_BUY_RSP>({.items = items});
    player.Take(cost);
    player.Give(std::move(bought));
    Show(player); // the rest has another price together
}
const Handler<MSG_MAP_TREASURE_BUY_REQ> buyOne = [](Player& player) { Buy(player, false); };
const Handler<MSG_MAP_TREASURE_BUY_TOTAL_REQ> buyAll = [](Player& player) { Buy(player, true); };

const AtEntry gifts{[](Player& player) {
    if (HasWon(player, kBuffFrom) || BlessedFor(player) > 0) TellOfBlessing(player);
    if (TreasureStaysFor(player) > 0 && LeftIn(player.Get<MSG_MAP_TREASURE_RSP>()) > 0) Show(player);
}};

} // namespace

void Boost(Player& player, int hours)
{
    const int end = Now() + BlessedFor(player) + hours * kBuffSeconds;
    player.World().Change<DaysGifts>(player.Id()).boostEnds = end;
    TellOfBlessing(player);
}

} // namespace kelmor::practice
