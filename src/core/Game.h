#pragma once

// What features register themselves with. Each has one Feature.cpp, its table of contents, called once from app/:
//     void RegisterShop(Game& game)
//     {
//         game.screens.Add<GameScreenStore>("Store");
//         game.answers.On(MSG_STORE_BUY_RSP, &StoreMgr::HandleStoreBuyRsp);
//         game.starts.Add("StoreMgr", &StoreMgr::Init);
//     }
// It includes the headers of the tables that it uses.
namespace kelmor
{

class Answers;         // net/Answers.h: which function takes which answer of the server
class Dialogs;         // ui/Screens.h
class Notices;         // ui/Notices.h: marks that say "something new here"
class Nodes;           // core/Nodes.h: places that the player can enter
class PlayerDataSteps; // player/PlayerData.h
class Screens;         // ui/Screens.h
class Starts;          // core/Starts.h: what start-up initialises, by name
class Things;          // ui/Things.h: how each kind of reward, cost or ware looks

// One that is new gets its line here and in app/Features.cpp.
struct Game
{
    Answers& answers;
    Starts& starts;
    PlayerDataSteps& playerData;
    Screens& screens;
    Dialogs& dialogs;
    Things& things;
    Notices& notices;
    Nodes& nodes;
};

} // namespace kelmor
