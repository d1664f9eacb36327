#pragma once

#include "battle/team/CombatSetup.h"
#include "engine/Event.h"
#include "modes/dungeons/DungeonRows.h"

#include <memory>

namespace kelmor
{

class BattleEditTeamBasicSnapshot;

// A dungeon that has opened somewhere on the road, for a while and for one fight.
class RandomDungeonMgr
{
public:
    static void HandleRandomDungeonUpdate(const proto::MsgRandomDungeonUpdateRsp& news);
    static void Finish();                              // its fight is over, won or lost
    static std::string IdOf(std::string_view realmId); // of the one that is fought there; empty: none is
    static int Chapter();                              // where it is; 0: nowhere
    static bool IsTriggered(int chapter) { return chapter != 0 && Chapter() == chapter; }
    static Deadline Until();
    static std::string GetNameLocKey(std::string_view id);
    static Event<>& onRandomDungeonUpdated();

    static std::shared_ptr<PassbyRecord> Setup();
    static std::shared_ptr<BattleEditTeamBasicSnapshot> Team(); // null: it has closed
};

} // namespace kelmor
