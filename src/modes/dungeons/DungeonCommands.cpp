/*
 * Registers three developer console commands as file-scope constants, so they exist once the
 * program has loaded. Two of them go straight to StartBattle, past the set-up and team screens,
 * and the third prints the player's progress. Commands that need the player's dungeon records run
 * as coroutines: the lambda starts one, which awaits DungeonMgr's query before it reads anything.
 */
#include "battle/Plan.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/heroes/Teams.h"
#include "modes/dungeons/DungeonMgr.h"
#include "net/CombatMessage.h"
#include "player/Player.h"
#include "ui/tools/DebugConsoleMgr.h"

#include <fmt/format.h>

// Console command for developers: starts a dungeon with the first five ready heroes.
namespace kelmor
{
using namespace proto;

namespace
{
using Words = ConsoleCommand::Words;

// Takes heroes in the order ReadyHeroes gives them. With fewer than five ready the team is just
// smaller, and with none it is empty.
TeamBaseInfo FirstFive()
{
    constexpr std::size_t kTeam = 5;
    TeamBaseInfo team;
    for (const HeroMgr::Entry& hero : Me().Get<HeroMgr>().ReadyHeroes())
        if (team.heroes.size() < kTeam) team.heroes.push_back({.HeroId = std::string(hero->info.id)});
    return team;
}

// The id is taken by value because the coroutine outlives the lambda that starts it; a reference
// would dangle after the first wait. The query comes first because the plan's price and check read
// DungeonMgr::Item. If it fails, no battle starts.
Process Fight(DebugConsoleMgr&, std::string id)
{
    if (co_await DungeonMgr::SendDungeonQueryReq({id})) StartBattle(DungeonSetupSnapshot::Plan(id), FirstFive());
}
const ConsoleCommand fight{"testdungeon", "goblins: fights there now", [](const Words& words) {
                               const std::string id = ConsoleCommand::Fields(words)[0];
                               DebugConsoleMgr::AppendText(fmt::format("[Dungeon Battle Simulate Req] id = {}", id));
                               Fight(DebugConsoleMgr::Instance(), id);
                           }};

const ConsoleCommand fightOnRoad{
    "testrandomdungeon", "sacks: fights there now, if goblins have opened it", [](const Words& words) {
        const std::string id = ConsoleCommand::Fields(words)[0];
        DebugConsoleMgr::AppendText(fmt::format("[Random Dungeon Battle Simulate Req] id = {}", id));
        // Unlike the plan for ordinary dungeons, this one sets no cost, check or warning, and no
        // query precedes it. The id is copied into the callback, which may run after this lambda
        // has returned.
        StartBattle({.mode = BATTLE_MODE_RANDOM_DUNGEON,
                     .team = BattleTeam_Dungeon,
                     .secondary = id,
                     .ifEmpty = "ERROR/EMPTY_DUNGEON_HERO_TEAM",
                     .send = [id](std::string_view who) { CombatMessage::SendRandomDungeonCombatInitReq(id, who); }},
                    FirstFive());
    }};

Process List(DebugConsoleMgr&)
{
    if (!co_await DungeonMgr::SendDungeonQueryReq()) co_return;
    DebugConsoleMgr::AppendText("[Log Dungeon Result] dungeon list:");
    // Goes by the definitions, so lines follow the sheet's order and dungeons without a record are
    // left out. The printed tryTime is the stored number, which may date from an earlier day;
    // DungeonDay is what counts it as 0 then.
    for (const ResDungeonDef& def : DungeonMgr::AllDungeonDefs())
        if (const Dungeon* dungeon = DungeonMgr::Item(def.defId))
            DebugConsoleMgr::AppendText(fmt::format("dungeon id={},tier={},stage={},use time ={}", def.defId, dungeon->tier,
                                                    dungeon->stage, dungeon->tryTime));
    DebugConsoleMgr::AppendText("[Log Dungeon Result] end of list");
}
const ConsoleCommand list{"logdungeon", "how far the player has come in each", [](const Words&) {
                              DebugConsoleMgr::AppendText("[Log Dungeon] req progress...");
                              List(DebugConsoleMgr::Instance());
                          }};
} // namespace

} // namespace kelmor
