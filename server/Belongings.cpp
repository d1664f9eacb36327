#include "collection/runes/RuneRows.h"
#include "engine/Find.h"
#include "engine/Numbers.h"
#include "player/LevelRows.h"
#include "player/Production.h"
#include "proto/player.pb.h"
#include "server/Deeds.h"
#include "server/Player.h"
#include "server/Sheet.h"
#include "server/Time.h"
#include "server/Units.h"

#include <algorithm>
#include <fmt/format.h>

// What a player receives and pays.
namespace kelmor::practice
{

namespace
{

const ServerSheet<LevelStaticInfo> levels{"LevelInfo", &DescribeLevel};
const ServerSheet<RuneSetDef> runeSets{"RuneSetDef", &DescribeRuneSet};
const ServerSetting<int> kPvpTicketMax{"PvpTicketMax", 0}, kPvpTicketRate{"PvpTicketProductRate", 0},
    kWarTokenMax{"AllianceWarTokenMax", 5}, kWarTokenRate{"AllianceWarTokenProductRate", 0},
    kWarTokenAmount{"AllianceWarTokenProductCount", 0}, kTournamentTokenMax{"TournamentTokenMax", 5},
    kTournamentTokenRate{"TournamentTokenProductRate", 0}, kTournamentTokenAmount{"TournamentTokenProductCount", 0};

std::int32_t& Held(MsgPlayerDataRsp& data, ResourceType type)
{
    data.resources.resize(std::max<std::size_t>(data.resources.size(), ResEnd));
    return data.resources[static_cast<std::size_t>(type)];
}

// The account's field for this kind of thing.
std::int32_t& Amount(MsgPlayerDataRsp& data, const GameThingInfo& thing)
{
    if (thing.thing == GameGemCurrency) return data.gemCurrency;
    if (thing.thing == GameExp) return data.exp;
    if (thing.thing == GameItem) {
        auto* item = FindIn(data.items, thing.key, &PropertyItem::name);
        return item ? item->number : data.items.emplace_back(PropertyItem{.name = thing.key}).number;
    }
    // All others have the same name in both enumerations: GameGoldCurrency, ResGoldCurrency.
    const std::string name = EnumName(thing.thing);
    const auto type = Parse<ResourceType>("Res" + name.substr(std::min<std::size_t>(name.size(), 4)));
    if (!type || *type == ResNone)
        throw std::logic_error("server/Belongings.cpp doesn't know yet where a player has a " + name);
    return Held(data, *type);
}

// Calls f(held, most, seconds, amount, since) for everything that is refilled over time.
template <class F>
void EachRefilled(MsgPlayerDataRsp& data, const F& f)
{
    const auto one = [&](ResourceType type, int most, int seconds, int amount, auto& since) {
        int timer = since;
        f(Held(data, type), most, seconds, amount, timer);
        since = timer;
    };
    const LevelStaticInfo& level = levels.Get(data.level);
    one(ResFoodCurrency, level.foodMax, level.foodRate, level.foodAmount, data.foodProductTime);
    one(ResPvpTicket, kPvpTicketMax, kPvpTicketRate, 1, data.pvpTicketProductTime);
    one(ResWarToken, kWarTokenMax, kWarTokenRate, kWarTokenAmount, data.warTokenProductTime);
    one(ResTournamentToken, kTournamentTokenMax, kTournamentTokenRate, kTournamentTokenAmount, data.tournamentTokenProductTime);
}

// Raises the level as far as the experience allows, and gives the reward of each new level.
void Grow(MsgPlayerDataRsp& data)
{
    std::int64_t needed = 0;
    for (int level = 1; levels.Find(level + 1); ++level) {
        needed += levels.Get(level).exp;
        if (level < data.level) continue;
        if (data.exp < needed) return;
        const LevelStaticInfo& reached = levels.Get(data.level = level + 1);
        Held(data, ResGoldCurrency) += reached.goldReward;
        Held(data, ResAbilityCurrency) += reached.manaReward;
        Held(data, ResFoodCurrency) += reached.foodReward;
        data.gemCurrency += reached.gemReward;
    }
}

template <class T>
void CopyEach(const std::vector<T>& from, std::vector<T>& to)
{
    to.resize(from.size());
    std::ranges::copy(from, to.begin());
}

// Copies everything that receiving and paying can change. The other records aren't touched, so that references to them stay
// valid.
void CopyPurse(const MsgPlayerDataRsp& from, MsgPlayerDataRsp& to)
{
    to.gemCurrency = from.gemCurrency;
    to.exp = from.exp;
    to.level = from.level;
    CopyEach(from.resources, to.resources);
    CopyEach(from.items, to.items);
    to.foodProductTime = from.foodProductTime;
    to.pvpTicketProductTime = from.pvpTicketProductTime;
    to.warTokenProductTime = from.warTokenProductTime;
    to.tournamentTokenProductTime = from.tournamentTokenProductTime;
}

// Returns a copy of these fields after the change; empty if something is lacking.
std::optional<MsgPlayerDataRsp> With(const MsgPlayerDataRsp& player, const std::vector<GameThingInfo>& things, int sign)
{
    MsgPlayerDataRsp data;
    CopyPurse(player, data);
    const auto now = Now();
    std::vector<bool> wasFull;
    EachRefilled(data, [&](std::int32_t& held, int most, int seconds, int amount, int& since) {
        held += ModProductRes(held, most, seconds, amount, now, since);
        wasFull.push_back(held >= most);
    });
    for (const GameThingInfo& thing : things) {
        if (thing.thing == GameRune) continue; // stored elsewhere
        std::int32_t& amount = Amount(data, thing);
        const std::int64_t after = amount + sign * std::int64_t{thing.count};
        if (thing.count < 0 || after < 0) return {};
        amount = static_cast<std::int32_t>(std::min<std::int64_t>(after, std::numeric_limits<std::int32_t>::max()));
    }
    Grow(data);
    std::size_t place = 0;
    EachRefilled(data, [&](std::int32_t& held, int most, int, int, int& since) {
        if (wasFull[place++] && held < most) since = now; // refilling starts now
    });
    return data;
}

} // namespace

bool Player::Has(const std::vector<GameThingInfo>& things) const
{
    return With(Get<MSG_PLAYER_DATA_RSP>(), things, -1).has_value();
}

bool Player::Add(const std::vector<GameThingInfo>& things, int sign)
{
    auto after = With(Get<MSG_PLAYER_DATA_RSP>(), things, sign);
    if (!after) return false;
    if (!m_isAhead) TellPurse(*after, things);
    const int level = Get<MSG_PLAYER_DATA_RSP>().level;
    CopyPurse(*after, Change<MSG_PLAYER_DATA_RSP>());
    for (const GameThingInfo& thing : things) {
        if (thing.thing != GameRune || sign < 0) continue;
        Change<MSG_PLAYER_DATA_RSP>().runes.push_back(thing.rune);
        if (!m_isAhead) Send<MSG_RUNE_UPDATE>({.id = thing.rune->id, .rune = thing.rune});
        Did(*this, {.kind = GAME_EVENT_TYPE_GETRUNE, .id = runeSets.Get(thing.rune->setSerial).set, .level = thing.rune->star});
    }
    for (const GameThingInfo& thing : things)
        if (thing.thing == GameItem && thing.count > 0)
            Did(*this, {.kind = sign > 0 ? GAME_EVENT_TYPE_GETITEM : GAME_EVENT_TYPE_USEITEM,
                        .id = std::string(thing.key),
                        .count = thing.count});
    for (const GameThingInfo& thing : things)
        if (sign < 0 && thing.thing == GameGemCurrency && thing.count > 0)
            Did(*this, {.kind = GAME_EVENT_TYPE_RESOURCEUSE, .id = EnumName(thing.thing), .count = thing.count});
    if (after->level != level) Did(*this, {.kind = GAME_EVENT_TYPE_PLAYERLEVEL, .level = after->level});
    return true;
}

std::vector<GameThingInfo> Player::Give(std::vector<GameThingInfo> things)
{
    NewUnits units;
    std::vector<GameThingInfo> bag;
    for (GameThingInfo& thing : things)
        if (!Welcome(*this, thing, units)) bag.push_back(thing);
    if (!bag.empty()) Add(bag, 1);
    if (!m_isAhead && !units.towers.empty()) Send<MSG_TOWER_UPDATE_RSP>({.updates = std::move(units.towers)});
    if (!m_isAhead && !units.troops.empty()) Send<MSG_TROOP_UPDATE_RSP>({.updates = std::move(units.troops)});
    return things;
}

std::vector<GameThingInfo> Player::Surprise(std::vector<GameThingInfo> things)
{
    const bool wasAhead = std::exchange(m_isAhead, false);
    things = Give(std::move(things));
    m_isAhead = wasAhead;
    return things;
}

void Player::TellPurse(MsgPlayerDataRsp& data, const std::vector<GameThingInfo>& things)
{
    for (const GameThingInfo& thing : things)
        if (thing.thing == GameItem) Send<MSG_ITEM_UPDATE>({.id = thing.key, .count = Amount(data, thing)});
    GameDataSync news{.resource = data.resources,
                      .gemCurrency = data.gemCurrency,
                      .foodProductTime = data.foodProductTime,
                      .pvpTicketProductTime = data.pvpTicketProductTime,
                      .warTokenProductTime = data.warTokenProductTime,
                      .tournamentTokenProductTime = data.tournamentTokenProductTime};
    if (const MsgPlayerDataRsp& before = Get<MSG_PLAYER_DATA_RSP>(); data.exp != before.exp) {
        news.exp = data.exp;
        if (data.level != before.level) news.level = data.level;
    }
    Send<MSG_GAME_DATA_UPDATE_NTY>({.data = std::move(news)});
}

} // namespace kelmor::practice
