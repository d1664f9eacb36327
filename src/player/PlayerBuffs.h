#pragma once

#include "engine/Event.h"

#include <string>
#include <string_view>
#include <vector>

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

    struct Running
    {
        const ResPlayerBuff& buff;
        double leftTime; // seconds, always more than 0
    };
    // The local player's, in the server's order. They change with Player::OnBuffNotify and by running out.
    static std::vector<Running> GetBuffs();
};

} // namespace kelmor
