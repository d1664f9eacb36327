#include "app/EmptyCity.h"

#include "core/Game.h"
#include "core/LevelMgr.h"
#include "core/Nodes.h"
#include "ui/Screens.h"

namespace kelmor
{
namespace
{

class GameScreenManor : public Component, public IGameScreen
{
    PLAIN_COMPONENT(GameScreenManor)
};

class EmptyCity : public Singleton<EmptyCity>, public IClientState
{
    PLAIN_COMPONENT(EmptyCity)
    void OnEnterState() override {}
    void OnExitState() override {}
    void Request(const std::string& customTag) override
    {
        if (customTag.empty()) LevelMgr::Instance().LoadLevelAsync("Empty");
    }
};

} // namespace

void RegisterEmptyCity(Game& game)
{
    game.screens.Add<GameScreenManor>("Manor", {.seeThrough = true});
    game.nodes.AddMode(proto::GAMEMODE_MANOR, &EmptyCity::Instance);
}

} // namespace kelmor
