#pragma once

#include <string_view>

namespace kelmor
{

// Which devices may record how somebody plays: by parts of their models' names, whatever the case. The allowed ones come first.
class ReelvistaMgr
{
public:
    static bool IsSupported(); // this device
    static bool IsPlatformEnabled();
    static bool IsWhitelisted(std::string_view deviceModel);
    static bool IsBlacklisted(std::string_view deviceModel);
};

} // namespace kelmor
