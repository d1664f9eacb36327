#pragma once

#include "core/Ask.h"
#include "engine/Event.h"
#include "proto/shared.pb.h"

#include <functional>
#include <string>
#include <vector>

namespace kelmor
{

// A price in gems, in one of the player's resources or in items.
//     const Price price = m_costs.At(refreshes);
//     if (!co_await AskToPay(price, "STORE/TITLE", "STORE/TEXT")) co_return;
// Normally the server deducts the price with the request. For changes applied before the server confirms them, deduct it here
// as well:
//     if (!Spend(StonesOf(hero))) return false;
struct Price
{
    proto::GameThing thing = proto::GameGemCurrency;
    int amount = 0;
    std::string item = {}; // for GameItem

    int Held() const; // the amount that the local player has
    bool IsHeld() const { return Held() >= amount; }
    int Limit() const; // the most that the player can hold; 0: no limit
    Text Name() const;
    std::string Icon() const;
};

// Gems and the player's resources.
std::vector<proto::GameThing> Currencies();

// Prices that change with each purchase, such as refreshes of a shop. The last one repeats.
//     Costs{GameGemCurrency, {10, 20, 50}}.At(7).amount == 50
struct Costs
{
    proto::GameThing thing = proto::GameGemCurrency;
    std::vector<int> amounts = {};
    std::string item = {};

    Price At(int times) const;
    static Costs Parse(std::string_view amounts, proto::GameThing thing = proto::GameGemCurrency); // "10;20;50"
};

// Name and icon of an item. Both are empty if the item is unknown.
struct ItemFace
{
    Text name{};
    std::string icon{};
};
void SetItemFaces(ItemFace (*faceOf)(std::string_view item)); // without it, they are derived from the item's id

// For analytics: the place from which the player is led to the shop.
constexpr std::string_view kFromRecharge = "dialog_resourcerechange_btn_ok";

// Whether the player has enough. If not, offers a way to get more.
bool Afford(const Price& price, std::string_view from = kFromRecharge);
// Like Afford, but then also asks the player to confirm. {0} in `text` is replaced by the amount. For an offer that can end
// meanwhile, see PayWhile.h.
Outcome<bool> AskToPay(Price price, Text title, Text text, std::string_view from = kFromRecharge,
                       std::function<bool()> isCurrent = {});
// Deducts the price. Returns false and deducts nothing if the player doesn't have enough. Items spent count as used for quests.
bool Spend(const Price& price);
// Raised when the player wants to get more of a currency or item, with the place where that happened. Handled by the shop.
Event<const Price&, const std::string&>& OnMoreWanted();
// Whether the shop can lead the player to more of it. Not before it handles OnMoreWanted, and only if `isSold` says so.
bool CanGetMore(const Price& price);
void SetSold(bool (*isSold)(const Price&)); // without it, everything is sold
// Whether the player's first package of food is still free.
bool IsFirstFoodFree();
Text FirstFoodHint(); // tells the player about it; empty if it isn't free

} // namespace kelmor
