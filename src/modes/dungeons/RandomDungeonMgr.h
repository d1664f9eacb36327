#pragma once

#include "battle/team/CombatSetup.h"
#include "engine/Event.h"
#include "modes/dungeons/DungeonRows.h"

#include <memory>

namespace kelmor
{

class BattleEditTeamBasicSnapshot;

// A dungeon that the server opens in a chapter of the campaign, for a limited time and a single battle.
class RandomDungeonMgr
{
public:
    static void HandleRandomDungeonUpdate(const proto::MsgRandomDungeonUpdateRsp& news);
    static void Finish();                              // call this after its battle, won or lost
    static std::string IdOf(std::string_view realmId); // id of the dungeon whose battle has this realm; empty if there is none
    static int Chapter();                              // 0 if no dungeon is open
    static bool IsTriggered(int chapter) { return chapter != 0 && Chapter() == chapter; }
    static Deadline Until();
    static std::string GetNameLocKey(std::string_view id);
    static Event<>& onRandomDungeonUpdated();

    static std::shared_ptr<PassbyRecord> Setup();
    static std::shared_ptr<BattleEditTeamBasicSnapshot> Team(); // null if it has closed
};

} // namespace kelmor
