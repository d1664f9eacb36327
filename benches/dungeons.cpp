#include "SourceFolder.h"
#include "support/Bench.h"

#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/CommandRunner.h"
#include "battle/Modes.h"
#include "battle/ai/ArmyAI.h"
#include "battle/flow/CreateArmy.h"
#include "config/Configurations.h"
#include "config/SheetSource.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "modes/dungeons/Realms.h"

#include <algorithm>

using namespace kelmor;
using namespace kelmor::proto;

// The time that a realm's own rules take, without any attacks on its enemies.
int main()
{
    constexpr int kFrames = 1200;
    SetLogLevel(4);
    SetResourceFolder(SourceFolder("data"));
    SetSheetSource(std::make_shared<FolderSheets>(SourceFolder("data/sheets")));
    Engine::Begin();
    Configuration().LoadGameConfig();
    for (const char* realm : {"goblins_1", "defendlord_1", "teleport_1", "armored_1", "sacks_1"}) {
        double least = 1;
        for (int round = 0; round < 3; ++round) {
            Battle& battle = Battle::Enter();
            battle.mode = &ModeOf(BATTLE_MODE_DUNGEON);
            battle.realm = realm;
            CombatTimebase::Instance();
            battle.enemyHeroes = RealmMgr::EnemiesOf(battle);
            for (BattleHero& hero : battle.enemyHeroes) {
                hero.heroId = CommandRunner::CreateHeroId(TEAM_ENEMY);
                CreateArmy({.hero = MakeHero(*hero.memHero),
                            .id = hero.heroId,
                            .team = TEAM_ENEMY,
                            .row = hero.row,
                            .column = hero.column,
                            .isSeen = false});
            }
            battle.rules = RealmMgr::RulesOf(battle);
            for (ArmyAI* mind : CombatObjMgr::GetAllAIs()) mind->BeginCombat();
            double spent = 0;
            for (int frame = 0; frame < kFrames; ++frame) {
                Engine::Step(1.0 / 60);
                const double before = Spent();
                battle.rules->Update(CombatTimebase::DeltaTime());
                spent += Spent() - before;
            }
            least = std::min(least, spent / kFrames);
        }
        Show((std::string("the rules of ") + realm + ", a frame").c_str(), least * 1e3, "ms", AtMost(0.01));
    }
    return Verdict();
}
