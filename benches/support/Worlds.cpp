#include "support/Worlds.h"

#include "core/LevelMgr.h"
#include "support/Bench.h"
#include "support/Frames.h"
#include "ui/GameUI.h"

namespace kelmor
{

double Entering(proto::GameMode mode, const std::string& screen, const Passby& provider)
{
    constexpr int kSettles = 60, kPatience = 600;
    GameModes::Instance().Open();
    Frames(kSettles);
    const double begun = Spent();
    GameModes::Instance().ChangeGameMode(mode);
    int waited = 1;
    Frames(1);
    while (!LevelMgr::Instance().IsFinished() && ++waited < kPatience) Frames(1);
    if (!LevelMgr::Instance().IsFinished()) return 1e9; // the world never opens
    GameUI::SwitchScreen(screen, false, provider);
    Frames(kSettles);
    const double spent = Spent() - begun;
    Frames(2 * kSettles);
    return (spent - Frames(waited + kSettles)) * 1e3;
}

} // namespace kelmor
