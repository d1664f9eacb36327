#include "app/Features.h"

#include "assets/Feature.h"
#include "core/Nodes.h"
#include "net/Answers.h"
#include "net/Feature.h"
#include "platform/KAccount.h"
#include "platform/KBi.h"
#include "player/Feature.h"
#include "player/PlayerData.h"
#include "proto/city.pb.h"
#include "ui/Screens.h"

namespace kelmor
{
namespace
{
bool s_lessons = false;

class GameScreenManor : public Component, public IGameScreen
{
    PLAIN_COMPONENT(GameScreenManor)
};

void RegisterFeatures(Game& game)
{
    RegisterConnection(game.answers);
    RegisterAssets(game.starts);
    RegisterAccounts(game.answers);
    RegisterAnalytics(game.answers);
    RegisterPlayer(game.answers, game.playerData, game.starts);
    game.answers.On(proto::MSG_TUTORIAL_LESSON_UPDATE, [] { s_lessons = true; });
    game.screens.Add<GameScreenManor>("Manor", {.seeThrough = true});
}
} // namespace

bool AreLessonsKnown() { return s_lessons; }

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
