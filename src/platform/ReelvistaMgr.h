#pragma once

// Not used yet: whether a device can record videos of the game.

#include <string_view>

namespace kelmor
{

// Decides whether a device can record videos of the game. The settings contain parts of model names in upper or lower case.
// Allowed names take precedence over forbidden ones.
class ReelvistaMgr
{
public:
    static bool IsSupported(); // for this device
    static bool IsPlatformEnabled();
    static bool IsWhitelisted(std::string_view deviceModel);
    static bool IsBlacklisted(std::string_view deviceModel);
};

} // namespace kelmor
