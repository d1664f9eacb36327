#pragma once

#include "engine/Ref.h"
#include "player/Player.h"
#include "ui/UICommonBuffInfo.h"
#include "ui/hud/HudButtons.h"

#include <vector>

namespace kelmor
{

// Fills the HUD with everything it can show, for the gallery and benchmarks. The destructor removes it.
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
    void Sell() {}                    // the action of all offers
    std::unique_ptr<Player> m_player; // the real player, replaced by a sample meanwhile
    std::vector<HudEntry> m_before;
    std::vector<HudEvent> (*m_eventsBefore)();
};

} // namespace kelmor
