#include "SourceFolder.h"
#include "support/Bench.h"

#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/CommandRunner.h"
#include "battle/EnergyMgr.h"
#include "battle/Modes.h"
#include "battle/ai/ArmyAI.h"
#include "battle/flow/CreateArmy.h"
#include "collection/heroes/HeroRows.h"
#include "config/Configurations.h"
#include "config/SheetSource.h"
#include "engine/BehaviorTree.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Resources.h"

#include <algorithm>

using namespace kelmor;
using namespace kelmor::proto;

namespace
{
void PlaceArmies()
{
    Battle::Enter().mode = &ModeOf(BATTLE_MODE_CAMPAIGN);
    CombatTimebase::Instance();
    EnergyMgr::ResetBoth();
    for (const Team team : {TEAM_FRIEND, TEAM_ENEMY})
        for (int i = 0; i < 6; ++i) {
            MemHero hero = NewHero(i % 2 ? "HC002" : "HC001", 1);
            hero.level = 10;
            CreateArmy({.hero = MakeHero(hero),
                        .id = CommandRunner::CreateHeroId(team),
                        .team = team,
                        .row = i % 5,
                        .column = i / 5,
                        .isSeen = false});
        }
    for (ArmyAI* mind : CombatObjMgr::GetAllAIs()) mind->BeginCombat();
}
} // namespace

// Measures the behaviour trees alone: each frame of a fight updates them once more.
int main()
{
    constexpr int kFrames = 1200; // 20 seconds: the march and the first attacks
    SetLogLevel(4);
    SetResourceFolder(SourceFolder("data"));
    SetSheetSource(std::make_shared<FolderSheets>(SourceFolder("data/sheets")));
    Engine::Begin();
    Configuration().LoadGameConfig();
    double least = 1;
    for (int round = 0; round < 5; ++round) { // other programs disturb some
        PlaceArmies();
        double spent = 0;
        for (int frame = 0; frame < kFrames; ++frame) {
            Engine::Step(1.0 / 60);
            const double before = Spent();
            for (ArmyAI* mind : CombatObjMgr::GetAllAIs()) mind->GetObject().Get<BehaviorTree>()->Tick(0);
            spent += Spent() - before;
        }
        least = std::min(least, spent / kFrames);
    }
    Show("12 trees in a fight, a frame", least * 1e3, "ms", AtMost(0.02));
    return Verdict();
}
