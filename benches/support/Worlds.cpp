#include "support/Worlds.h"

#include "core/LevelMgr.h"
#include "engine/Engine.h"
#include "support/Bench.h"
#include "ui/GameUI.h"

namespace kelmor
{

double Entering(proto::GameMode mode, const std::string& screen, const Passby& provider)
{
    constexpr int kSettles = 60, kPatience = 600;
    const auto frames = [](int count) {
        const double begun = Spent();
        for (int i = 0; i < count; ++i) Engine::Step(1.0 / 60);
        return Spent() - begun;
    };
    GameModes::Instance().Open();
    frames(kSettles);
    const double begun = Spent();
    GameModes::Instance().ChangeGameMode(mode);
    int waited = 1;
    frames(1);
    while (!LevelMgr::Instance().IsFinished() && ++waited < kPatience) frames(1);
    GameUI::SwitchScreen(screen, false, provider);
    frames(kSettles);
    const double spent = Spent() - begun;
    frames(2 * kSettles);
    return (spent - frames(waited + kSettles)) * 1e3;
}

} // namespace kelmor
