#include "player/Price.h"

#include "config/Configurations.h"
#include "config/Series.h"
#include "core/Happenings.h"
#include "engine/Localisation.h"
#include "engine/Numbers.h"
#include "engine/Text.h"
#include "player/EventCurrency.h"
#include "player/PlayerMgr.h"

#include <algorithm>

namespace kelmor
{

using namespace proto;

namespace
{
const Setting<std::string> kStarIcon{"StarCurrencyIcon", "icon_star_big"}, kEventCurrency{"DefaultEventCurrency", ""};

// The currencies. For items, name and icon come from the item.
struct CurrencyRow
{
    GameThing thing;
    ResourceType type; // where the player's data stores it
    const char* name;
    const char* icon;
};
constexpr CurrencyRow kCurrencies[] = {
    {GameGemCurrency, ResNone, "GAMETHING/GEM", "icon_resgemcurrency"},
    {GameGoldCurrency, ResGoldCurrency, "GAMETHING/GOLD", "icon_resgoldcurrency"},
    {GameFoodCurrency, ResFoodCurrency, "GAMETHING/FOOD", "icon_resfoodcurrency"},
    {GameAbilityCurrency, ResAbilityCurrency, "GAMETHING/ABILITY", "icon_resabilitycurrency"},
    {GamePvpTicket, ResPvpTicket, "GAMETHING/PVPTICKET", "icon_respvpticket"},
    {GamePvpCurrency, ResPvpCurrency, "GAMETHING/PVP", "icon_respvpcurrency"},
    {GameTocCurrency, ResTocCurrency, "GAMETHING/TOC", "icon_restoccurrency"},
    {GameAllianceCurrency, ResAllianceCurrency, "GAMETHING/ALLIANCE", "icon_resalliancecurrency"},
    {GameWarToken, ResWarToken, "GAMETHING/WARTOKEN", "icon_reswartoken"},
    {GameSiegeCurrency, ResSiegeCurrency, "GAMETHING/SIEGECURRENCY", "icon_ressiegecurrency"},
    {GameRelicCoinCurrency, ResRelicCoinCurrency, "GAMETHING/RELICCOIN", "icon_herocurrency"},
    {GameTournamentToken, ResTournamentToken, "GAMETHING/TOURNAMENTTOKEN", "icon_restournamenttoken"},
    {GameStarCurrency, ResStarCurrency, "GAMETHING/STAR_CURRENCY", "icon_star_big"},
    {GameAutoChessToken, ResAutoChessToken, "GAMETHING/AUTO_CHESS_TOKEN", "icon_resautochesstoken"},
    {GameAutoChessCurrency, ResAutoChessCurrency, "GAMETHING/AUTO_CHESS_CURRENCY", "icon_resautochesscurrency"},
    {GameAutoChessCoin, ResAutoChessCoin, "GAMETHING/AUTO_CHESS_COIN", "icon_autochesscoin"},
};

const CurrencyRow* Find(GameThing thing)
{
    const auto row = std::ranges::find(kCurrencies, thing, &CurrencyRow::thing);
    return row == std::end(kCurrencies) ? nullptr : row;
}
} // namespace

std::string EventCurrency::Item()
{
    const std::string ofEvent = s_ofEvent ? s_ofEvent() : "";
    return ofEvent.empty() ? *kEventCurrency : ofEvent;
}

// Replaces the event currency by the item that it stands for.
static Price Plain(const Price& price)
{
    return price.thing == GameEventCurrency ? Price{GameItem, price.amount, EventCurrency::Item()} : price;
}

int Price::Held() const
{
    if (thing == GameEventCurrency) return Plain(*this).Held();
    if (thing == GameGemCurrency) return Me().GemCurrency();
    if (thing == GameItem) return Me().ItemCount(item);
    const CurrencyRow* row = Find(thing);
    return row ? Me().GetResource(row->type) : 0;
}

int Price::Limit() const
{
    const CurrencyRow* row = Find(thing);
    const int limit = row && row->type != ResNone ? PlayerMgr::GetResourceLimit(row->type) : 0;
    return limit == std::numeric_limits<int>::max() ? 0 : limit;
}

Text Price::Name() const
{
    if (thing == GameEventCurrency) return Plain(*this).Name();
    const CurrencyRow* row = Find(thing);
    return row ? Text(row->name) : Text("ITEM/" + item);
}

std::string Price::Icon() const
{
    if (thing == GameEventCurrency) return Plain(*this).Icon();
    if (thing == GameStarCurrency) return kStarIcon;
    const CurrencyRow* row = Find(thing);
    return row ? row->icon : "icon_item_" + ToLower(item);
}

Price Costs::At(int times) const { return {thing, ValueAfter(amounts, times), item}; }

Costs Costs::Parse(std::string_view amounts, GameThing thing)
{
    Costs costs{.thing = thing};
    for (const std::string& amount : Split(amounts, ';'))
        if (const auto number = kelmor::Parse<int>(amount)) costs.amounts.push_back(*number);
    return costs;
}

kelmor::Event<const Price&>& OnMoreWanted()
{
    static kelmor::Event<const Price&> event;
    return event;
}

static bool (*s_isSold)(const Price&) = nullptr;
void SetSold(bool (*isSold)(const Price&)) { s_isSold = isSold; }
bool CanGetMore(const Price& price) { return OnMoreWanted().HasHandlers() && (!s_isSold || s_isSold(price)); }

bool Afford(const Price& price)
{
    if (price.IsHeld()) return true;
    PlayerMgr::Instance().OfferMore(price);
    return false;
}

bool Spend(const Price& price)
{
    if (price.thing == GameEventCurrency) return Spend(Plain(price));
    Player& me = Me();
    if (price.amount < 0 || !price.IsHeld()) return false;
    const CurrencyRow* row = Find(price.thing);
    if (price.amount == 0) return true;
    if (price.thing == GameItem) {
        me.ModItem(price.item, -price.amount);
        Happened({.kind = GAME_EVENT_TYPE_USEITEM, .id = price.item, .count = price.amount});
    } else if (price.thing == GameGemCurrency)
        me.SetGemCurrency(me.GemCurrency() - price.amount);
    else if (row)
        me.AddResource(row->type, -price.amount);
    return true;
}

Process PlayerMgr::OfferMore(Price price)
{
    if (!CanGetMore(price)) {
        Toast(Text("RECHANGE_LACKING", {Localisation::Get(price.Name().Key())}), MessageType::Warning);
        co_return;
    }
    if (co_await Ask({}, Text("RECHANGE_DESC", {Localisation::Get(price.Name().Key())}), {.yes = "RECHANGE_CONFIRM"}))
        OnMoreWanted()(price);
}

Outcome<bool> AskToPay(Price price, Text title, Text text)
{
    if (!Afford(price)) return false;
    std::vector<std::string> arguments = text.Arguments();
    arguments.insert(arguments.begin(), std::to_string(price.amount));
    return Ask(title, Text(text.Key(), std::move(arguments)), {.costIcon = price.Icon(), .cost = price.amount});
}

} // namespace kelmor
