#include "battle/Battle.h"
#include "battle/CommandRunner.h"
#include "battle/deploy/Deploying.h"
#include "battle/flow/CombatMgr.h"
#include "battle/flow/CombatStates.h"
#include "battle/flow/CreateArmy.h"
#include "collection/Hero.h"
#include "config/Configurations.h"

// The armies come to the field, a few in each frame.
namespace kelmor
{
using namespace proto;

namespace
{
const Setting<int> kCreateArmyWaitInterval{"CreateArmyWaitInterval", 3};

bool ShouldWaitForUpdate(int created)
{
    const int interval = kCreateArmyWaitInterval;
    return interval < 1 || created % interval == interval - 1;
}
} // namespace

Process CombatMgr::InstallBattleProcess()
{
    Battle& battle = Battle::Current();
    const auto isOver = [this, id = battle.id] { return !m_sm->IsState(kInstall) || Battle::Current().id != id; };
    const auto units = static_cast<float>(std::max<std::size_t>(battle.playerHeroes.size() + battle.enemyHeroes.size(), 1));
    int created = 0;
    for (std::size_t i = 0; i < battle.enemyHeroes.size(); ++i) {
        const BattleHero enemy = battle.enemyHeroes[i];
        CreateArmy({.hero = MakeHero(*enemy.memHero),
                    .id = enemy.heroId,
                    .team = TEAM_ENEMY,
                    .row = enemy.row,
                    .column = enemy.column,
                    .maxHp = enemy.maxHp,
                    .casualty = enemy.casualty,
                    .isBoss = enemy.isBoss});
        m_progress = static_cast<float>(++created) / units;
        if (ShouldWaitForUpdate(created)) co_await NextFrame();
        if (isOver()) co_return;
    }
    for (std::size_t i = 0; i < battle.playerHeroes.size(); ++i) {
        BattleHero& hero = battle.playerHeroes[i];
        hero.heroId = CommandRunner::CreateHeroId(TEAM_FRIEND);
        const Hero who = MakeHero(*hero.memHero);
        const DeployGridPosition cell = DeployArea::FindCell(who);
        hero.row = cell.y;
        hero.column = cell.x;
        CreateArmy({.hero = who, .id = hero.heroId, .row = hero.row, .column = hero.column});
        m_progress = static_cast<float>(++created) / units;
        if (ShouldWaitForUpdate(created)) co_await NextFrame();
        if (isOver()) co_return;
    }
    m_progress = 1;
    m_sm->Transition(kDeploy);
}

} // namespace kelmor
