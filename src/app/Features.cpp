#include "app/Features.h"

#include "assets/Feature.h"
#include "core/Feature.h"
#include "core/LevelMgr.h"
#include "core/Nodes.h"
#include "net/Answers.h"
#include "net/Feature.h"
#include "platform/KAccount.h"
#include "platform/KBi.h"
#include "player/Feature.h"
#include "player/PlayerData.h"
#include "ui/Screens.h"

namespace kelmor
{
namespace
{
class GameScreenManor : public Component, public IGameScreen
{
    PLAIN_COMPONENT(GameScreenManor)
};

// A place without anything in it, until the city stands there.
class EmptyPlace : public Singleton<EmptyPlace>, public IClientState
{
    PLAIN_COMPONENT(EmptyPlace)
    void OnEnterState() override {}
    void OnExitState() override {}
    void Request(const std::string&) override { LevelMgr::Instance().LoadLevelAsync("Empty"); }
};

void RegisterFeatures(Game& game)
{
    RegisterConnection(game.answers);
    RegisterCore(game.answers);
    RegisterAssets(game.starts);
    RegisterAccounts(game.answers);
    RegisterAnalytics(game.answers);
    RegisterPlayer(game.answers, game.playerData, game.starts);
    game.screens.Add<GameScreenManor>("Manor", {.seeThrough = true});
    game.nodes.AddMode(proto::GAMEMODE_MANOR, &EmptyPlace::Instance);
}
} // namespace

Game& TheGame()
{
    static Starts starts;
    static PlayerDataSteps playerData;
    static Screens screens;
    static Dialogs dialogs;
    static Nodes nodes;
    static Game game{Answers::Instance(), starts, playerData, screens, dialogs, nodes};
    static const bool isRegistered = (RegisterFeatures(game), true);
    static_cast<void>(isRegistered);
    return game;
}

} // namespace kelmor
