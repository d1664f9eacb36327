#include "battle/flow/Arena.h"

#include "battle/Battle.h"
#include "battle/Battlefield.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/CommandRunner.h"
#include "battle/EnergyMgr.h"
#include "battle/Modes.h"
#include "battle/abilities/EnemyBot.h"
#include "battle/ai/ArmyAI.h"
#include "engine/Engine.h"
#include "engine/Random.h"
#include "proto/Record.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

namespace
{
constexpr float kCell = 8, kBetweenFronts = 36;
constexpr int kRows = 5;

// The twelve as the arena knows them, until the hero sheets do.
struct Known
{
    const char *id, *race, *profession, *basic, *active, *passive;
};
constexpr Known kHeroes[]{
    {"HC001", "Varn", "Defender", "Strike", "DoorSlam", "StandBehindMe"},
    {"HC002", "Varn", "Supporter", "Bolt", "LanternLight", "SteadyGlow"},
    {"HC003", "Weald", "RangedFighter", "Arrow", "ThreeArrows", "FourthArrow"},
    {"HC004", "Varn", "MeleeFighter", "Strike", "LanceCharge", "FirstBlow"},
    {"HC005", "Weald", "SupportiveDefender", "Strike", "ShieldRing", "SideBySide"},
    {"HC006", "Weald", "MeleeFighter", "Strike", "SilentKnives", "LynxHunger"},
    {"HC007", "Delve", "Defender", "Strike", "SpikedBulwark", "StoneShoulders"},
    {"HC008", "Delve", "RangedFighter", "Jar", "BurningGround", "FlyingSparks"},
    {"HC009", "Delve", "Supporter", "Bolt", "LastBell", "ClearVoice"},
    {"HC010", "Pass", "MeleeFighter", "Strike", "FellingBlow", "NoPause"},
    {"HC011", "Pass", "SupportiveDefender", "Strike", "GreatHorn", "MarchingBeat"},
    {"HC012", "Pass", "RangedFighter", "Bolt", "LeapingStorm", "StormWell"},
};
constexpr std::pair<std::string_view, const char*> kPeoples[]{
    {"Varn", "VarnHearth"}, {"Weald", "WealdWind"}, {"Delve", "DelveStone"}, {"Pass", "PassBreath"}};

// As the server would tell him. A blow is 100 and 10 more with each level.
Hero HeroOf(const MemHero& info)
{
    const auto* known = std::ranges::find(kHeroes, info.id, &Known::id);
    if (known == std::end(kHeroes)) known = kHeroes;
    Hero hero{.info = info, .race = known->race, .profession = known->profession};
    const std::string_view profession = known->profession;
    const bool isShield = profession.ends_with("Defender"), isFighter = profession == "MeleeFighter";
    const int blow = 90 + 10 * info.level;
    hero.stats.Set(HeroStatsEnum::Health, blow * (isShield ? 45 : isFighter ? 30 : 20));
    hero.stats.Set(HeroStatsEnum::BasicAttackDamage, static_cast<float>(blow));
    hero.stats.Set(HeroStatsEnum::PhysicalPower, blow);
    hero.stats.Set(HeroStatsEnum::MagicalPower, blow);
    hero.stats.Set(HeroStatsEnum::AttackRange, isShield || isFighter ? 0.0f : 28.0f);
    hero.stats.Set(HeroStatsEnum::BasicAttackCycleTime, 2.0f);
    hero.stats.Set(HeroStatsEnum::Speed, 3.6f);
    hero.stats.Set(HeroStatsEnum::EnergyRate, 0.5f);
    hero.stats.Set(HeroStatsEnum::CriticalChance, 5.0f);
    hero.stats.Set(HeroStatsEnum::CriticalBonus, 1.5f);
    hero.statsNoBonus = hero.stats;
    const auto* people = std::ranges::find(kPeoples, known->race, &std::pair<std::string_view, const char*>::first);
    hero.abilities = {{AS_Default, known->basic, 0},
                      {AS_Active, known->active, info.level},
                      {AS_Passive1, known->passive, info.level},
                      {AS_Synergy, people->second, 1},
                      {AS_Profession, std::string(profession) + "Craft", 1}};
    return hero;
}

void Place(const BattleHero& hero, Team team)
{
    Object& object = Object::Make(std::string(hero.memHero->id));
    Army& army = object.Add<Army>();
    army.CreateArmyFrom(HeroOf(*hero.memHero), hero.heroId, team, hero.row, hero.column);
    const float side = team == TEAM_ENEMY ? 1.0f : -1.0f;
    object.SetLocalPosition(
        {(static_cast<float>(hero.row) - 2) * kCell, 0, side * (kBetweenFronts / 2 + static_cast<float>(hero.column) * kCell)});
    ArmyAI& mind = object.Add<ArmyAI>();
    mind.MyArmy = army;
    CombatObjMgr::Add(army, army, &mind);
}

void PlaceAll(const MsgCombatCommandSetHeader& header)
{
    for (const BattleHero& hero : header.playerHeroes) Place(hero, TEAM_FRIEND);
    for (const BattleHero& hero : header.enemyHeroes) Place(hero, TEAM_ENEMY);
}

Fight Result()
{
    Fight fight{.seconds = CombatTimebase::TotalTime()};
    for (const ICombatObject* fighter : CombatObjMgr::GetFighters())
        fight.left[fighter->ICO_Id] = fighter->ICO_IsAlive() ? fighter->ICO_Stats.CurrentHp() : 0;
    const bool friendsStand = Battlefield::HasEnemies(TEAM_ENEMY), enemiesStand = Battlefield::HasEnemies(TEAM_FRIEND);
    if (friendsStand != enemiesStand) fight.winner = friendsStand ? TEAM_FRIEND : TEAM_ENEMY;
    return fight;
}

void BeginReplay(const MsgCombatCommandSet& log)
{
    Battle::Enter().isReplay = true;
    CombatTimebase::Instance();
    CommandRunner::LoadStreamData(log);
    PlaceAll(*log.header);
}
} // namespace

Fight Arena::Run() const
{
    Battle& battle = Battle::Enter();
    battle.mode = &ModeOf(BATTLE_MODE_CAMPAIGN);
    Random::Seed(seed);
    CombatTimebase::Instance();
    EnergyMgr::ResetBoth();
    const auto lineUp = [this](const std::vector<std::string>& ids, Team team) {
        std::vector<BattleHero> heroes;
        for (std::size_t i = 0; i < ids.size(); ++i)
            heroes.push_back({.memHero = MemHero{.id = ids[i], .level = level},
                              .row = static_cast<int>(i) % kRows,
                              .column = static_cast<int>(i) / kRows,
                              .heroId = CommandRunner::CreateHeroId(team)});
        return heroes;
    };
    MsgCombatCommandSetHeader& header = CommandRunner::CombatInitData();
    header.mode = BATTLE_MODE_CAMPAIGN;
    header.playerHeroes = lineUp(friends, TEAM_FRIEND);
    header.enemyHeroes = lineUp(enemies, TEAM_ENEMY);
    PlaceAll(header);
    for (ArmyAI* mind : CombatObjMgr::GetAllAIs()) mind->BeginCombat();
    EnemyBot::EnableCombat(TEAM_FRIEND, true);
    EnemyBot::StartCombat();

    while (CombatTimebase::TotalTime() < timeLimit && Battlefield::HasEnemies(TEAM_FRIEND) &&
           Battlefield::HasEnemies(TEAM_ENEMY))
        Engine::Step(frame);
    CommandRunner::EndCombat();
    Fight fight = Result();
    fight.log = Read<MsgCombatCommandSet>(Write(CommandRunner::GetReplayData()));
    return fight;
}

Fight Replay(const MsgCombatCommandSet& log, double frame)
{
    BeginReplay(log);
    CommandRunner::InitializeTime();
    CommandRunner::StartReplay();
    while (!CommandRunner::IsReplayDone()) Engine::Step(frame);
    return Result();
}

Fight Fold(const MsgCombatCommandSet& log)
{
    BeginReplay(log);
    CommandRunner::RunAll();
    return Result();
}

} // namespace kelmor
