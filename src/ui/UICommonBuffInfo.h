#pragma once

#include "engine/Event.h"
#include "engine/Words.h"

#include <functional>
#include <string>
#include <vector>

namespace kelmor
{

// A temporary small icon in the HUD, for example for a boost or an offer.
struct UICommonBuffInfo
{
    std::string Id, icon;
    int leftTime = 0;          // seconds; negative: no countdown; 0: hidden
    bool useSingleNum = false; // shows only the largest unit of time
    Text locDesc;              // text of the tool-tip
    bool redDot = false;
    bool showIconFrame = false;
    std::string detailDesc; // a line below
    bool showFx = false;
    // For offers that open something. Both are called, in this order.
    std::function<void(const std::string& id)> enterCallback{};
    std::function<void()> onClickCallback{};
    bool CanBePressed() const { return enterCallback || onClickCallback; }
};

class IUICommonBuffInfoProvider
{
public:
    virtual ~IUICommonBuffInfoProvider() = default;
    virtual std::vector<UICommonBuffInfo> GetBuffs() = 0;
    Event<> OnBuffInfoUpdate;
};

} // namespace kelmor
