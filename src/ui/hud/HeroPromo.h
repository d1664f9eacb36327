#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// An offer with heroes that opens in the city, once for each theme. Defined by the settings PromoEvent...
namespace kelmor
{

struct HeroPromoBaseData // the content of the dialog "HeroesPromoDialog"
{
    std::string titleStr, iconPath, briefStr, detailStr;
};

class HeroPromo
{
public:
    static void Check();

    // The event to which the offer can be bound, set by the event's feature. Each run of the event counts as a new theme.
    struct MiniEvent
    {
        bool isActive = false;
        std::int64_t startTime = 0, currentPhase = 0;
    };
    inline static MiniEvent (*s_miniEvent)() = nullptr;

    // Whether the player has seen the theme stored under this key. A different theme is stored as not seen.
    static bool GetNotifyFromPlayerPrefs(std::string_view key, std::string_view theme);
    static void SetNotify2PlayerPrefs(std::string_view key, std::string_view theme, std::string_view flag);
};

} // namespace kelmor
