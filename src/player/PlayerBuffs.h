#pragma once

#include "engine/Singleton.h"
#include "ui/UICommonBuffInfo.h"

#include <string>
#include <string_view>

namespace kelmor
{

// A bonus for a while: more gold, more food.
struct ResPlayerBuff
{
    std::string id, icon, locTag;
    std::string type; // a PlayerBuffType
    int amount = 0;   // in ten-thousandths: 10000 doubles
};

struct PlayerBuffMgr
{
    static void Init();
    static const ResPlayerBuff* GetInfo(std::string_view id);
};

// What runs for the local player, for the HUD.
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
