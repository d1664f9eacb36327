#pragma once

#include "engine/Ref.h"
#include "player/Player.h"
#include "ui/UICommonBuffInfo.h"
#include "ui/hud/HudButtons.h"

#include <vector>

namespace kelmor
{

// The HUD with everything that it can show, as if all features were there: for pictures and measurements. It ends with this.
class HudSample : public Living
{
public:
    HudSample();
    ~HudSample() override;
    HudSample(const HudSample&) = delete;
    HudSample& operator=(const HudSample&) = delete;

    struct Bar final : Living, IUICommonBuffInfoProvider
    {
        std::vector<UICommonBuffInfo> GetBuffs() override { return infos; }
        std::vector<UICommonBuffInfo> infos;
    };
    Bar boosts, offers;

private:
    void Sell() {}                    // whatever the bars offer
    std::unique_ptr<Player> m_player; // whom the sample's takes the place of
    std::vector<HudEntry> m_before;
    std::vector<HudEvent> (*m_eventsBefore)();
};

} // namespace kelmor
