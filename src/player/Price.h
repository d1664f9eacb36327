#pragma once

#include "core/Ask.h"
#include "engine/Event.h"
#include "proto/shared.pb.h"

#include <string>
#include <vector>

namespace kelmor
{

// What something costs: gems, one of the player's resources, or an item used as money.
//     const Price price = m_costs.At(refreshes);
//     if (!co_await AskToPay(price, "STORE/TITLE", "STORE/TEXT")) co_return;
// The request takes it. What is done ahead of the server takes it here as well:
//     if (!Spend(StonesOf(hero))) return false;
struct Price
{
    proto::GameThing thing = proto::GameGemCurrency;
    int amount = 0;
    std::string item = {}; // for GameItem

    int Held() const; // by the local player
    bool IsHeld() const { return Held() >= amount; }
    int Limit() const; // how much they can hold; 0: any amount
    Text Name() const;
    std::string Icon() const;
};

// One price after the other, as for each refresh of a day; the last one repeats.
//     Costs{GameGemCurrency, {10, 20, 50}}.At(7).amount == 50
struct Costs
{
    proto::GameThing thing = proto::GameGemCurrency;
    std::vector<int> amounts = {};
    std::string item = {};

    Price At(int times) const;
    static Costs Parse(std::string_view amounts, proto::GameThing thing = proto::GameGemCurrency); // "10;20;50"
};

// Whether the player has enough. If not, they are shown the way to get more.
bool Afford(const Price& price);
// The same, and then the question; {0} in its text is the amount.
Outcome<bool> AskToPay(Price price, Text title, Text text);
// Takes it; false if the player hasn't enough, and nothing is taken. Items taken count as used for quests.
bool Spend(const Price& price);
// The player wants to get more of it: whoever sells it listens.
Event<const Price&>& OnMoreWanted();

} // namespace kelmor
