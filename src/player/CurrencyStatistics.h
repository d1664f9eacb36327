#pragma once

#include "proto/player.pb.h"

namespace kelmor
{

// Totals of what the player has bought, spent and earned, for analytics.
struct CurrencyStatistics
{
    int gem_currency_bought = 0, gem_currency_spent = 0, gem_currency_earned = 0;
    int gold_currency_bought = 0, gold_currency_spent = 0, gold_currency_earned = 0;
    int ability_currency_bought = 0, ability_currency_spent = 0, ability_currency_earned = 0;

    // The server sends only values that have changed.
    void Take(const proto::GameDataSync& news)
    {
        const auto take = [](const proto::Opt<std::int32_t>& value, int& to) {
            if (value.Has()) to = value;
        };
        take(news.gem_currency_bought, gem_currency_bought);
        take(news.gem_currency_spent, gem_currency_spent);
        take(news.gem_currency_earned, gem_currency_earned);
        take(news.gold_currency_bought, gold_currency_bought);
        take(news.gold_currency_spent, gold_currency_spent);
        take(news.gold_currency_earned, gold_currency_earned);
        take(news.ability_currency_bought, ability_currency_bought);
        take(news.ability_currency_spent, ability_currency_spent);
        take(news.ability_currency_earned, ability_currency_earned);
    }
};

} // namespace kelmor
