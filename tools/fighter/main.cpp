#include "SourceFolder.h"
#include "battle/CombatObjMgr.h"
#include "battle/CommandRunner.h"
#include "battle/army/Army.h"
#include "battle/flow/Arena.h"
#include "battle/flow/CreateArmy.h"
#include "battle/flow/DeployHelper.h"
#include "config/Configurations.h"
#include "config/SheetSource.h"
#include "engine/Engine.h"
#include "engine/Files.h"
#include "engine/Resources.h"
#include "proto/Record.h"
#include "proto/battle.pb.h"
#include "proto/practice.pb.h"

using namespace kelmor;
using namespace kelmor::proto;

namespace
{

// Prepares the heroes as in the game. Those that fell in the previous fight are removed.
void Prepare(std::vector<BattleHero>& heroes, Team team, const std::vector<CombatHeroState>& before)
{
    std::erase_if(heroes, [&](BattleHero& hero) { return !Equip(hero, team, before); });
    for (BattleHero& hero : heroes) hero.heroId = CommandRunner::CreateHeroId(team);
    DeployHelper::Arrange(heroes);
}

MsgCombatEndReq FightOut(MsgCombatInitRsp battle, std::vector<SiegeBuilding> helpers)
{
    Arena arena{.seed = static_cast<std::uint64_t>(battle.battleId),
                .opponents = std::move(battle.configuredHeros),
                .commander = std::string(battle.playerCmdHeroId),
                .enemyCommander = std::string(battle.opponentCmdHeroId),
                .helpers = std::move(helpers)};
    for (MemHero& hero : battle.playerHeroes) arena.players.push_back({.memHero = std::move(hero)});
    Prepare(arena.players, TEAM_FRIEND, battle.state);
    Prepare(arena.opponents, TEAM_ENEMY, battle.state);
    Fight fight = arena.Run();

    MsgCombatEndReq end{.battleId = battle.battleId,
                        .result = fight.winner == TEAM_FRIEND ? CombatResult_Victory : CombatResult_Defeat,
                        .duration = static_cast<int>(fight.seconds)};
    for (const Army* army : CombatObjMgr::GetAllArmies())
        end.heroStatus.push_back({.heroId = army->GetHero().info.id,
                                  .hp = army->Health(),
                                  .causalty = army->ICO_Stats.MaxHp() - army->Health(),
                                  .ownedBy = army->ICO_Team});
    MsgCombatCommandSetHeader& header = fight.log.header.Make();
    header.battleId = battle.battleId;
    header.mode = battle.mode;
    header.scene = battle.scene;
    header.opponentUserId = battle.opponentUserId;
    end.replayData = std::move(fight.log);
    return end;
}

} // namespace

// practice_fighter BATTLE END: simulates the battle in the first file, and writes a client's report to the second.
int main(int count, char** words)
{
    if (count != 3) return 2;
    const auto bytes = ReadFile(words[1]);
    const auto order = bytes ? TryRead<FightOrder>(*bytes) : std::nullopt;
    if (!order) return 1;
    SetSheetSource(std::make_shared<FolderSheets>(SourceFolder("data/sheets")));
    SetResourceFolder(SourceFolder("data"));
    Engine::Begin();
    Configuration().LoadGameConfig();
    return ReplaceFile(words[2], Write(FightOut(*order->battle, order->helpers))) ? 0 : 1;
}
