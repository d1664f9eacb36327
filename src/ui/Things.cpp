#include "ui/Things.h"

#include "config/GlobalConfig.h"
#include "engine/Numbers.h"
#include "engine/Text.h"
#include "player/Price.h"
#include "proto/player.pb.h"
#include "ui/UIGameResourcePanel.h"
#include "ui/UIUtility.h"

#include <algorithm>
#include <array>
#include <fmt/format.h>
#include <map>

namespace kelmor
{

using namespace proto;

namespace
{
std::map<GameThing, Things::Kind> s_kinds; // outlive restarts, as the screens do

constexpr std::array kCurrencies{GameGemCurrency,  GameGoldCurrency,   GameFoodCurrency,      GameAbilityCurrency,
                                 GamePvpTicket,    GamePvpCurrency,    GameTocCurrency,       GameAllianceCurrency,
                                 GameWarToken,     GameSiegeCurrency,  GameRelicCoinCurrency, GameTournamentToken,
                                 GameStarCurrency, GameAutoChessToken, GameAutoChessCurrency, GameAutoChessCoin};

int Held(const Thing& thing) { return Price{.thing = thing.thing, .item = thing.id}.Held(); }
int Limit(const Thing& thing) { return Price{.thing = thing.thing}.Limit(); }

void CurrencyLook(Thing& thing, const GameThingInfo&)
{
    thing.itemType = UIItemType::Resource;
    thing.name = Price{.thing = thing.thing}.Name();
    thing.resourceType = GlobalConfig::TransResourceType(thing.thing);
    thing.icon = Price{.thing = thing.thing}.Icon();
}

void ExperienceLook(Thing& thing, const GameThingInfo&)
{
    thing.itemType = UIItemType::EXP;
    thing.name = thing.thing == GameExp ? "GAMETHING/PLAYER_EXP" : "GAMETHING/HERO_EXP";
    thing.icon = "icon_exp";
}

// What can be told of an item without its table.
void ItemLook(Thing& thing, const GameThingInfo& info)
{
    thing.icon = Price{.thing = GameItem, .item = thing.id}.Icon();
    thing.name = Text::Plain(thing.id);
}

// Packages and gifts of which the player sees one picture.
template <int Kind>
void PlainLook(Thing& thing, const GameThingInfo& info)
{
    thing.isHideFrame = true;
    thing.count = 0;
    if constexpr (Kind == GamePerpetualPackage) {
        thing.icon = "pkg_gem_100";
        thing.name = "GAMETHING/GEM";
    } else {
        thing.icon = "icon_daily_buff";
        thing.name = "GAMETHING/DAILY_BOOST";
    }
}
} // namespace

std::string Thing::Key() const { return fmt::format("{}_{}_{}", id, name.Key(), EnumName(thing)); }

void Things::Add(GameThing thing, const Kind& kind)
{
    Kind& known = s_kinds[thing];
    if (kind.look) known.look = kind.look;
    if (kind.owned) known.owned = kind.owned;
    if (kind.limit) known.limit = kind.limit;
    if (kind.tip) known.tip = kind.tip;
}

const Things::Kind& Things::Of(GameThing thing)
{
    static const Kind kNone;
    const auto found = s_kinds.find(thing);
    return found == s_kinds.end() ? kNone : found->second;
}

Thing ThingOf(const GameThingInfo& info)
{
    Thing thing{.thing = info.thing, .id = info.key, .count = info.count};
    if (const auto look = Things::Of(info.thing).look)
        look(thing, info);
    else {
        thing.itemType = UIItemType::Common;
        thing.name = Text::Plain(info.key.Has() ? std::string(info.key.Get()) : EnumName(info.thing));
    }
    return thing;
}

Thing ThingOf(GameThing thing, int count, std::string id)
{
    GameThingInfo info;
    info.thing = thing;
    info.count = count;
    if (!id.empty()) info.key = std::move(id);
    return ThingOf(info);
}

std::vector<Thing> ThingsOf(const std::vector<GameThingInfo>& infos)
{
    std::vector<Thing> things;
    std::map<std::string, std::size_t> places;
    for (const GameThingInfo& info : infos) {
        Thing thing = ThingOf(info);
        const auto [place, isNew] = places.emplace(thing.Key(), things.size());
        if (isNew)
            things.push_back(std::move(thing));
        else
            things[place->second].count += thing.count;
    }
    return things;
}

int Owned(const Thing& thing)
{
    const auto owned = Things::Of(thing.thing).owned;
    return owned ? owned(thing) : 0;
}

std::string GetCampaignDropRateLocTag(int rate)
{
    static constexpr std::array kBands{100, 500, 2000, 5000, 10000};
    const auto band = std::upper_bound(kBands.begin(), kBands.end(), rate) - kBands.begin() + 1;
    return fmt::format("GAMETHING/DESC_DROP_RATE_{}", band);
}

void RegisterCurrencies(Things& things)
{
    for (const GameThing currency : kCurrencies)
        things.Add(currency, {.look = &CurrencyLook, .owned = &Held, .limit = &Limit, .tip = &GetResRateTips});
    for (const GameThing experience : {GameExp, GameHeroExp}) things.Add(experience, {.look = &ExperienceLook});
    things.Add(GameItem, {.look = &ItemLook, .owned = &Held});
    things.Add(GamePerpetualPackage, {.look = &PlainLook<GamePerpetualPackage>});
    things.Add(GameDailyBoost, {.look = &PlainLook<GameDailyBoost>});
}

} // namespace kelmor
