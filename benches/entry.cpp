#include "SourceFolder.h"
#include "support/Bench.h"
#include "support/Frames.h"
#include "support/PlayerAtHome.h"

#include "assets/LooseBundles.h"
#include "battle/CombatObjMgr.h"
#include "battle/flow/CombatMgr.h"
#include "core/GameModes.h"
#include "engine/Engine.h"
#include "engine/ui/UIFollow.h"
#include "proto/battle.pb.h"
#include "ui/GameUI.h"

#include <algorithm>
#include <fmt/format.h>

using namespace kelmor;
using namespace kelmor::proto;

// From the server's answer to the loaded battlefield with ten armies.
int main()
{
    PlayerAtHome();
    UseLooseBundles(SourceFolder("data/bundles"));
    ScreenAtHome();
    GameModes::Instance().Open("the game is here");
    Frames(60);

    const auto hero = [](int number) {
        return MemHero{.id = fmt::format("HC{:03}", number),
                       .level = 20,
                       .colorRank = 3,
                       .star = 3,
                       .abilityLevels = {20, 20, 20, 1, 0},
                       .state = HERO_STATE_READY};
    };
    MsgCombatInitRsp battle{.battleId = 1, .mode = BATTLE_MODE_CAMPAIGN, .scene = "battle/Meadows"};
    for (int i = 0; i < 5; ++i) {
        battle.playerHeroes.push_back(hero(i + 1));
        battle.configuredHeros.push_back({.memHero = hero(i + 6), .row = i, .column = 0});
    }
    CombatMgr& battles = CombatMgr::Instance();
    const double begun = Spent(CLOCK_PROCESS_CPUTIME_ID);
    double longest = 0;
    battles.HandleLoadBattle(battle);
    for (int frame = 0; frame < 600 && !battles.IsInDeploy(); ++frame) {
        const double before = Spent();
        Engine::Step(1.0 / 60);
        if (!CombatObjMgr::GetAllArmies().empty()) longest = std::max(longest, Spent() - before);
    }
    Show("armies on the field", static_cast<double>(CombatObjMgr::GetAllArmies().size()), "", AtLeast(10));
    Show("from the server's word to the field", Spent(CLOCK_PROCESS_CPUTIME_ID) - begun, "s", AtMost(0.3));
    Show("the longest frame while armies come", longest * 1e3, "ms", AtMost(50));
    return Verdict();
}
