#include "player/Price.h"

#include "config/Configurations.h"
#include "config/Series.h"
#include "core/Happenings.h"
#include "core/Lessons.h"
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
const Setting<bool> kFreeFood{"FreeBuyPackageOn", false};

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

ItemFace (*s_faceOf)(std::string_view) = nullptr;
ItemFace FaceOf(std::string_view item)
{
    ItemFace face = s_faceOf ? s_faceOf(item) : ItemFace();
    if (face.name.IsEmpty()) face.name = Text("ITEM/" + std::string(item));
    if (face.icon.empty()) face.icon = "icon_item_" + ToLower(item);
    return face;
}
} // namespace

std::vector<GameThing> Currencies()
{
    std::vector<GameThing> currencies;
    for (const CurrencyRow& row : kCurrencies) currencies.push_back(row.thing);
    return currencies;
}

void SetItemFaces(ItemFace (*faceOf)(std::string_view item)) { s_faceOf = faceOf; }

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
    return row ? Text(row->name) : FaceOf(item).name;
}

std::string Price::Icon() const
{
    if (thing == GameEventCurrency) return Plain(*this).Icon();
    if (thing == GameStarCurrency) return kStarIcon;
    const CurrencyRow* row = Find(thing);
    if (!row) return FaceOf(item).icon;
    if (thing == GameRelicCoinCurrency) return row->icon;
    // All other icons can be replaced by a setting that is named after the currency, such as GEMCURRENCY_ICON.
    const std::string own = Configuration().Get(ToUpper(EnumName(thing).substr(std::string_view("Game").size())) + "_ICON");
    return own.empty() ? row->icon : own;
}

Price Costs::At(int times) const { return {thing, ValueAfter(amounts, times), item}; }

Costs Costs::Parse(std::string_view amounts, GameThing thing)
{
    Costs costs{.thing = thing};
    for (const std::string& amount : Split(amounts, ';'))
        if (const auto number = kelmor::Parse<int>(amount)) costs.amounts.push_back(*number);
    return costs;
}

kelmor::Event<const Price&, const std::string&>& OnMoreWanted()
{
    static kelmor::Event<const Price&, const std::string&> event;
    return event;
}

static bool (*s_isSold)(const Price&) = nullptr;
void SetSold(bool (*isSold)(const Price&)) { s_isSold = isSold; }
bool CanGetMore(const Price& price) { return OnMoreWanted().HasHandlers() && (!s_isSold || s_isSold(price)); }

bool IsFirstFoodFree() { return kFreeFood && !Lessons::IsDone("FIRST_FREE_BUY_FOOD_PACKAGE"); }
Text FirstFoodHint() { return IsFirstFoodFree() ? Text("GAMETHING/FOOD_FIRST_TIME_FREE") : Text(); }

bool Afford(const Price& price, std::string_view from)
{
    if (price.IsHeld()) return true;
    PlayerMgr::Instance().OfferMore(price, std::string(from));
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

Process PlayerMgr::OfferMore(Price price, std::string from)
{
    const std::string name = price.Name().Shown();
    if (!CanGetMore(price)) {
        Toast(Text("RECHANGE_LACKING", {name}), MessageType::Warning);
        co_return;
    }
    Text question("RECHANGE_DESC", {name});
    if (const Text hint = FirstFoodHint(); price.thing == GameFoodCurrency && !hint.IsEmpty())
        question = Text::Ready(question.Shown() + "\n\n" + hint.Shown());
    if (co_await Ask("RECHANGE_TITLE", question, {.yes = "RECHANGE_CONFIRM", .no = "CANCEL"})) OnMoreWanted()(price, from);
}

Outcome<bool> AskToPay(Price price, Text title, Text text, std::string_view from, std::function<bool()> isCurrent)
{
    if (!Afford(price, from)) return false;
    std::vector<std::string> arguments = text.Arguments();
    arguments.insert(arguments.begin(), std::to_string(price.amount));
    return Ask(title, Text(text.Key(), std::move(arguments)),
               {.costIcon = price.Icon(), .cost = price.amount, .isCurrent = std::move(isCurrent)});
}

} // namespace kelmor
