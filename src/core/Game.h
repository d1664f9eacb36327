#pragma once

#include <source_location>

// The tables in which features register. Each feature has one Feature.cpp; a `const Feature` there is enough:
//     const Feature shop = [](Game& game) {
//         game.screens.Add<GameScreenStore>("Store");
//         game.answers.On(MSG_STORE_BUY_RSP, &StoreMgr::HandleStoreBuyRsp);
//         game.starts.Add("StoreMgr", &StoreMgr::Init);
//     };
// Feature.cpp includes the headers of the tables that it uses.
namespace kelmor
{

class Answers;         // net/Answers.h: which function takes which answer of the server
class Dialogs;         // ui/Screens.h
class Notices;         // ui/Notices.h: marks that say "something new here"
class ItemKinds;       // collection/items/ItemKinds.h: what can be done with each kind of item
class ItemSources;     // collection/items/Sources.h: where an item is found
class ItemUses;        // collection/units/UseItem.h: what happens when an item is used on a hero, troop or tower
class Nodes;           // core/Nodes.h: places that the player can enter
class PlayerDataSteps; // player/PlayerData.h
class Screens;         // ui/Screens.h
class Stages;          // ui/stage/Stages.h: how each kind of viewer shows a character
class Starts;          // core/Starts.h: start-up steps, by name
class Things;          // ui/Things.h: how each kind of reward, cost or ware looks

// To add a table, add it here and in app/Features.cpp.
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
    ItemUses& uses;
    ItemKinds& itemKinds;
    ItemSources& sources;
    Stages& stages;
};

class Feature
{
public:
    using Register = void (*)(Game& game);
    template <class Lambda>
    Feature(Lambda add, std::source_location place = std::source_location::current())
        : m_register(add), m_file(place.file_name()), m_next(s_first)
    {
        s_first = this;
    }
    static void RegisterAll(Game& game); // ordered by file name

private:
    Register m_register;
    const char* m_file;
    const Feature* m_next;
    inline static const Feature* s_first = nullptr;
};

} // namespace kelmor
