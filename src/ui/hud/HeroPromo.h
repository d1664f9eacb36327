#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// The heroes' offer that greets the player in the city, once for each theme. The settings PromoEvent... say what it is.
namespace kelmor
{

struct HeroPromoBaseData // what the dialog "HeroesPromoDialog" shows
{
    std::string titleStr, iconPath, briefStr, detailStr;
};

class HeroPromo
{
public:
    static void Check();

    // The small event that the offer may be bound to; for the feature that runs it. Its times make a new theme each time.
    struct MiniEvent
    {
        bool isActive = false;
        std::int64_t startTime = 0, currentPhase = 0;
    };
    inline static MiniEvent (*s_miniEvent)() = nullptr;

    // Whether the player has seen the theme that is kept under a key. Another theme takes its place, as not seen.
    static bool GetNotifyFromPlayerPrefs(std::string_view key, std::string_view theme);
    static void SetNotify2PlayerPrefs(std::string_view key, std::string_view theme, std::string_view flag);
};

} // namespace kelmor
