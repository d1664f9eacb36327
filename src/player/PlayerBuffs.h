#pragma once

#include "engine/Singleton.h"
#include "player/BuffRows.h"
#include "ui/UICommonBuffInfo.h"

#include <string_view>

namespace kelmor
{

struct PlayerBuffMgr
{
    static void Init();
    static const ResPlayerBuff* GetInfo(std::string_view id);
};

// The local player's active bonuses, for the HUD.
class PlayerBuffsSnapshot : public Singleton<PlayerBuffsSnapshot>, public IUICommonBuffInfoProvider
{
    PLAIN_COMPONENT(PlayerBuffsSnapshot)
public:
    std::vector<UICommonBuffInfo> GetBuffs() override; // in the server's order

private:
    void Created() override;
    void Changed() { OnBuffInfoUpdate(); }
};

} // namespace kelmor
