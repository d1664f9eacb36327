#pragma once

#include "engine/Event.h"
#include "engine/Words.h"

#include <functional>
#include <string>
#include <vector>

namespace kelmor
{

// One of the small icons that stand in the HUD for a while: a boost that runs, an offer that ends.
struct UICommonBuffInfo
{
    std::string Id, icon;
    int leftTime = 0;          // seconds; below 0: no countdown; 0: not shown
    bool useSingleNum = false; // only the largest unit of the time
    Text locDesc;              // what a held finger is told
    bool redDot = false;
    bool showIconFrame = false;
    std::string detailDesc; // a line below
    bool showFx = false;
    // An offer leads somewhere; both are called, in this order.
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
