#pragma once

#include "engine/Singleton.h"
#include "ui/UICommonBuffInfo.h"

#include <string>
#include <string_view>

namespace kelmor
{

// A temporary bonus, for example on gold or food.
struct ResPlayerBuff
{
    std::string id, icon, locTag;
    std::string type; // name of a PlayerBuffType
    int amount = 0;   // in 1/10000: 10000 doubles the income
};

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
