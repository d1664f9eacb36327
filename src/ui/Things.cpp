#include "ui/Things.h"

#include "config/Configurations.h"
#include "config/GlobalConfig.h"
#include "engine/Numbers.h"
#include "engine/Text.h"
#include "player/EventCurrency.h"
#include "player/Player.h"
#include "player/PlayerBuffs.h"
#include "player/PlayerTables.h"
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

int Held(const Thing& thing) { return Price{.thing = thing.thing, .item = thing.id}.Held(); }
int Limit(const Thing& thing) { return Price{.thing = thing.thing}.Limit(); }

void CurrencyLook(Thing& thing, const GameThingInfo&)
{
    thing.itemType = UIItemType::Resource;
    thing.name = Price{.thing = thing.thing}.Name();
    thing.resourceType = GlobalConfig::TransResourceType(thing.thing);
    thing.icon = Price{.thing = thing.thing}.Icon();
}

// An event's money is an item.
void EventMoneyLook(Thing& thing, const GameThingInfo&)
{
    if (const std::string item = EventCurrency::Item(); !item.empty())
        thing = ThingOf(GameItem, thing.count, item);
    else
        thing.name = "GAMETHING/UNKNOWN";
}

// Kinds of things that always have the same picture.
struct FixedRow
{
    GameThing thing;
    const char* name;
    const char* icon;
    UIItemType itemType = UIItemType::Item;
    bool isCounted = true, isHideFrame = false;
};
constexpr std::array kFixed{
    FixedRow{GameCashCurrency, "GAMETHING/CASH", "icon_cash_coin", UIItemType::Common},
    FixedRow{GameEventPoint, "GAMETHING/EVENT_POINT", "icon_event_star", UIItemType::Common},
    FixedRow{GameMonthlyPackage, "GAMETHING/MONTHLY_PACKAGE", "icon_calendar", UIItemType::Common},
    FixedRow{GameExp, "GAMETHING/PLAYER_EXP", "icon_exp", UIItemType::EXP},
    FixedRow{GameHeroExp, "GAMETHING/HERO_EXP", "icon_exp", UIItemType::EXP},
    FixedRow{GameTroopExp, "GAMETHING/TROOP_EXP", "icon_exp", UIItemType::Common},
    FixedRow{GameTroopTacit, "GAMETHING/TROOP_TACIT", "icon_heart", UIItemType::Common},
    FixedRow{GameRuneSlot, "GAMETHING/RUNE_SLOT", "icon_rune", UIItemType::Common},
    FixedRow{GameHeroRelicGen, "GAMETHING/HERO_RELIC_GEN", "icon_quest_relics"},
    FixedRow{GameHeroStone, "GAMETHING/UNKONW_HERO_STONE", "icon_quest_relics", UIItemType::Stone},
    FixedRow{GameHeroRank, "GAMETHING/UNKONW_HERO_RANK", nullptr, UIItemType::HeroRank},
    FixedRow{GameTroopStar, "GAMETHING/TROOP_STAR_UP", "icon_troop_soulstone", UIItemType::TroopUpStar},
    FixedRow{GamePerpetualPackage, "GAMETHING/GEM", "pkg_gem_100", UIItemType::Item, false, true},
    FixedRow{GameAdCurrency, "GAMETHING/UNKNOWN", ""},
    FixedRow{GameDailyBoost, "GAMETHING/DAILY_BOOST", "icon_daily_buff", UIItemType::Item, false, true},
};
const Setting<std::string> kHeroRankIcon{"GameHeroRankIcon", ""};

void FixedLook(Thing& thing, const GameThingInfo&)
{
    const FixedRow& row = *std::ranges::find(kFixed, thing.thing, &FixedRow::thing);
    thing.name = row.name;
    thing.icon = row.icon ? row.icon : std::string(kHeroRankIcon);
    thing.itemType = row.itemType;
    thing.isHideFrame = row.isHideFrame;
    if (!row.isCounted) thing.count = 0;
}

int HeldExperience(const Thing&) { return Me().Exp(); }

void LootLook(Thing& thing, const GameThingInfo&)
{
    thing.name = "LOOT/" + thing.id;
    thing.icon = "icon_quest_supplies";
}

void BuffLook(Thing& thing, const GameThingInfo&)
{
    const ResPlayerBuff* buff = PlayerBuffMgr::GetInfo(thing.id);
    thing.name = buff ? buff->locTag : "GAMETHING/UNKNOWN";
    if (buff) thing.icon = buff->icon;
}

void PortraitLook(Thing& thing, const GameThingInfo&)
{
    const auto number = Parse<int>(thing.id);
    if (!number) return;
    const bool isFrame = thing.thing == GamePortraitFrame;
    const ResPlayerDefaultFrameIcon* row = isFrame ? PlayerTables::GetFrameIconDef(*number) : PlayerTables::GetIconDef(*number);
    thing.id = (isFrame ? "Frame_" : "Portrait_") + thing.id;
    thing.name = row ? row->nameLocTag : isFrame ? "PLAYER_FRAME_NAME" : "PLAYER_NAME";
    if (row) thing.icon = row->frameIcon;
    if (row) thing.description = row->descLocTag;
    thing.isHideFrame = true;
}

// The look of an item without its row in the sheet.
void ItemLook(Thing& thing, const GameThingInfo& info)
{
    thing.icon = Price{.thing = GameItem, .item = thing.id}.Icon();
    thing.name = Text::Plain(thing.id);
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
    if (kind.explain) known.explain = kind.explain;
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
    if (!id.empty()) info.key = id;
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

void RegisterCommonThings(Things& things)
{
    for (const GameThing currency : Currencies())
        things.Add(currency, {.look = &CurrencyLook, .owned = &Held, .limit = &Limit, .tip = &GetResRateTips});
    for (const FixedRow& row : kFixed) things.Add(row.thing, {.look = &FixedLook});
    things.Add(GameEventCurrency, {.look = &EventMoneyLook});
    things.Add(GameExp, {.owned = &HeldExperience});
    things.Add(GameItem, {.look = &ItemLook, .owned = &Held});
    things.Add(GameLoot, {.look = &LootLook});
    things.Add(GamePlayerBuff, {.look = &BuffLook});
    things.Add(GamePortraitFrame, {.look = &PortraitLook});
    things.Add(GamePortrait, {.look = &PortraitLook});
}

} // namespace kelmor
