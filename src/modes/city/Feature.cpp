#include "collection/chests/ChestSnapshot.h"
#include "collection/heroscreen/HeroSnapshot.h"
#include "collection/troops/TroopSnapshot.h"
#include "core/Game.h"
#include "core/Nodes.h"
#include "core/Starts.h"
#include "modes/city/BuildingBehavior.h"
#include "modes/city/BuildingDialogs.h"
#include "modes/city/CityFeatures.h"
#include "modes/city/GameScreenManor.h"
#include "modes/city/ManorMgr.h"
#include "net/Answers.h"
#include "player/PlayerData.h"
#include "ui/Notices.h"

namespace kelmor
{

using namespace proto;

namespace
{
// A screen without widgets, which only shows the city.
class GameScreenEmpty : public Component, public IGameScreen
{
    PLAIN_COMPONENT(GameScreenEmpty)
};
} // namespace

const Feature city = [](Game& game) {
    game.screens.Add<GameScreenManor>("Manor",
                                      {.prefab = "Game/screen_manor", .chatPos = ChatPosition::Bottom, .seeThrough = true});
    game.screens.Add<GameScreenEmpty>("Empty", {.seeThrough = true});
    AddBuildingDialogs(game);
    game.nodes.AddMode(GAMEMODE_MANOR, &ManorMgr::Instance);
    game.nodes.Add(ContextNodeType::Manor, {.passby = &ManorMgr::Instance});
    game.answers.On(MSG_MANOR_ENTER_RSP, &ManorMgr::HandleManorEnterRsp);
    game.answers.OnError(MSG_MANOR_ENTER_RSP, [](ErrorCode error) { ManorMgr::Instance().SafeEnterManor(error); });
    game.starts.Add("BuildingBehavior", &BuildingBehavior::Init);
    game.notices.Add("City", &ManorMgr::HasNews);
    CityFeatures::Of(BUILDING_TREASURE).hasNews = &ChestSnapshot::HasNews;
    CityFeatures::Of(BUILDING_HEROTEMPLE).hasNews = [] { return HeroSnapshot::CanCallSomebody() || TroopSnapshot::HasNews(); };
    game.playerData.At(LoadStep::Buildings,
                       [](Player&, MsgPlayerDataRsp&) { BuildingBehavior::Instance().InitPlayerRegister(); });
};

} // namespace kelmor
