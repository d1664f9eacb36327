#pragma once

#include "engine/Ref.h"
#include "ui/UICommonBuffInfo.h"
#include "ui/hud/HudButtons.h"

#include <vector>

namespace kelmor
{

// The HUD with everything that it can show, as if all features were there: for pictures and measurements. It ends with this.
class HudSample
{
public:
    HudSample();
    ~HudSample();
    HudSample(const HudSample&) = delete;
    HudSample& operator=(const HudSample&) = delete;

    struct Bar final : Living, IUICommonBuffInfoProvider
    {
        std::vector<UICommonBuffInfo> GetBuffs() override { return infos; }
        std::vector<UICommonBuffInfo> infos;
    };
    Bar boosts, offers;

private:
    std::vector<HudEntry> m_before;
};

} // namespace kelmor
