#include "battle/flow/Arena.h"

#include "battle/Battle.h"
#include "battle/Battlefield.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/CommandRunner.h"
#include "battle/EnergyMgr.h"
#include "battle/Modes.h"
#include "battle/abilities/AbilityBots.h"
#include "battle/abilities/EnemyBot.h"
#include "battle/ai/ArmyAI.h"
#include "battle/flow/CreateArmy.h"
#include "battle/flow/OwnRules.h"
#include "collection/heroes/HeroRows.h"
#include "engine/Engine.h"
#include "engine/Random.h"
#include "proto/Record.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

namespace
{
constexpr int kRows = 5;

void Place(const BattleHero& hero, Team team, const std::optional<std::string>& commander)
{
    ArmyPlan plan = PlanOf(hero, team, commander.value_or(hero.memHero->id));
    plan.isSeen = false;
    CreateArmy(plan);
}

// Continues until the survivors have finished their last animation; only then the log is complete.
void PlayOut(bool friendsWin)
{
    constexpr double kLongest = 6; // seconds
    const std::vector<ArmyAI*> minds = CombatObjMgr::GetAllAIs();
    const auto isBusy = [](const ArmyAI* mind) { return mind->IsRunning(); };
    for (ArmyAI* mind : minds)
        if (mind->IsRunning()) (mind->MyArmy->ICO_Team == TEAM_FRIEND) == friendsWin ? mind->Victory() : mind->Retreat();
    for (const double until = Clock::Game() + kLongest; Clock::Game() < until && std::ranges::any_of(minds, isBusy);)
        Engine::Step(1.0 / 30);
    Engine::Step(1.0 / 30);
}

Fight Result(float seconds)
{
    Fight fight{.seconds = seconds};
    for (const ICombatObject* fighter : CombatObjMgr::GetFighters())
        fight.left[fighter->ICO_Id] = fighter->ICO_IsAlive() ? fighter->ICO_Stats.CurrentHp() : 0;
    const bool friendsStand = Battlefield::HasEnemies(TEAM_ENEMY), enemiesStand = Battlefield::HasEnemies(TEAM_FRIEND);
    if (!friendsStand || !enemiesStand) fight.winner = friendsStand ? TEAM_FRIEND : TEAM_ENEMY; // no survivors at all: a defeat
    return fight;
}

void BeginReplay(const MsgCombatCommandSet& log)
{
    Battle::Enter().isReplay = true;
    CombatTimebase::Instance();
    CommandRunner::LoadStreamData(log);
    const MsgCombatCommandSetHeader& header = CommandRunner::CombatInitData();
    for (const BattleHero& hero : header.playerHeroes) Place(hero, TEAM_FRIEND, {});
    for (const BattleHero& hero : header.enemyHeroes) Place(hero, TEAM_ENEMY, {});
    SpellAbilityBot::Bring(header);
}
} // namespace

Fight Arena::Run() const
{
    Battle& battle = Battle::Enter();
    battle.mode = &ModeOf(realm.empty() ? BATTLE_MODE_CAMPAIGN : BATTLE_MODE_DUNGEON);
    battle.realm = realm;
    const BattleModeFeature::Functions& mode = BattleModeFeature::Of(battle.mode->mode);
    Random::Seed(seed);
    CombatTimebase::Instance();
    EnergyMgr::ResetBoth();
    const auto drilled = [this](const std::string& id, Team team) { // two abilities at the level of the hero
        const int own = team == TEAM_ENEMY && enemyLevel ? enemyLevel : level;
        MemHero hero = NewHero(id, 1);
        hero.level = own;
        hero.colorRank = 2;
        hero.abilityLevels = {1, own, own, -1, -1};
        return hero;
    };
    const auto lineUp = [&](const std::vector<std::string>& ids, Team team) {
        std::vector<BattleHero> heroes;
        for (std::size_t i = 0; i < ids.size(); ++i)
            if (!ids[i].empty())
                heroes.push_back({.memHero = drilled(ids[i], team),
                                  .row = static_cast<int>(i) % kRows,
                                  .column = static_cast<int>(i) / kRows,
                                  .heroId = CommandRunner::CreateHeroId(team),
                                  .enableProfession = true});
        return heroes;
    };
    MsgCombatCommandSetHeader& header = CommandRunner::CombatInitData();
    header.mode = battle.mode->mode;
    header.playerHeroes = players.empty() ? lineUp(friends, TEAM_FRIEND) : players;
    header.enemyHeroes = opponents.empty() ? lineUp(enemies, TEAM_ENEMY) : opponents;
    if (!realm.empty() && mode.enemies) {
        header.enemyHeroes = mode.enemies(battle);
        for (BattleHero& hero : header.enemyHeroes) hero.heroId = CommandRunner::CreateHeroId(TEAM_ENEMY);
        battle.enemyHeroes = header.enemyHeroes;
    }
    for (const BattleHero& hero : header.playerHeroes) Place(hero, TEAM_FRIEND, commander);
    for (const BattleHero& hero : header.enemyHeroes) Place(hero, TEAM_ENEMY, enemyCommander);
    if (!realm.empty() && mode.rules) battle.rules = mode.rules(battle);
    for (ArmyAI* mind : CombatObjMgr::GetAllAIs()) mind->BeginCombat();
    EnemyBot::EnableCombat(TEAM_FRIEND, true);
    EnemyBot::StartCombat();
    SiegeTowerAbilityBot::Stand(helpers);
    header.siegeTowerBotId = SiegeTowerAbilityBot::Standing();

    OwnRules::Standing standing;
    while (battle.rules ? standing.result == CombatResult_Unknown
                        : CombatTimebase::TotalTime() < timeLimit && Battlefield::HasEnemies(TEAM_FRIEND) &&
                              Battlefield::HasEnemies(TEAM_ENEMY)) {
        Engine::Step(frame);
        if (battle.rules) standing = battle.rules->Update(CombatTimebase::DeltaTime());
    }
    const float seconds = CombatTimebase::TotalTime();
    EnemyBot::StopCombat();
    CommandRunner::EndCombat();
    PlayOut(battle.rules ? standing.result == CombatResult_Victory : Battlefield::HasEnemies(TEAM_ENEMY));
    Fight fight = Result(seconds);
    if (battle.rules) fight.winner = standing.result == CombatResult_Victory ? TEAM_FRIEND : TEAM_ENEMY;
    fight.score = standing.score;
    fight.progress = standing.progress;
    fight.log = Read<MsgCombatCommandSet>(Write(CommandRunner::GetReplayData()));
    return fight;
}

Fight Replay(const MsgCombatCommandSet& log, double frame)
{
    BeginReplay(log);
    CommandRunner::InitializeTime();
    CommandRunner::StartReplay();
    while (!CommandRunner::IsReplayDone()) Engine::Step(frame);
    return Result(CombatTimebase::TotalTime());
}

Fight Fold(const MsgCombatCommandSet& log)
{
    BeginReplay(log);
    Battle::Current().catchingUp = true; // without effects and sounds
    CommandRunner::RunAll();
    return Result(CombatTimebase::TotalTime());
}

} // namespace kelmor
