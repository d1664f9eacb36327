#include "battle/flow/CombatTracker.h"

#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/Modes.h"
#include "battle/army/Army.h"
#include "engine/Numbers.h"

namespace kelmor
{
using namespace proto;

namespace
{
constexpr std::size_t kAbilitiesTold = 3;

int Percent(float left, float most) { return most < 1 ? 0 : RoundUp(left / most * 100); }

// True damage counts as physical.
void AddDamage(const ArmyStatsCombat& done, MsgBattleTrackBattle& sum)
{
    sum.damageActivePhysical += Round(done.DamagePhysicalGivenActive + done.DamageTrueGivenActive);
    sum.damageActiveMagic += Round(done.DamageMagicalGivenActive);
    sum.damageNormalPhysical += Round(done.DamagePhysicalGivenNormal + done.DamageTrueGivenNormal);
    sum.damageNormalMagic += Round(done.DamageMagicalGivenNormal);
    sum.damageTakenActivePhysical += Round(done.DamagePhysicalTakenActive + done.DamageTrueTakenActive);
    sum.damageTakenActiveMagic += Round(done.DamageMagicalTakenActive);
    sum.damageTakenNormalPhysical += Round(done.DamagePhysicalTakenNormal) + Round(done.DamageTrueTakenNormal);
    sum.damageTakenNormalMagic += Round(done.DamageMagicalTakenNormal);
}
} // namespace

int PowerOfArmy(const Army& army) { return army.GetHero().info.power; }

MsgBattleTrack CombatTracker::LoadBattleTracking() const
{
    struct Side
    {
        float left = 0, most = 0;
        int healed = 0, power = 0;
    } friends, enemies;
    // These fields are also sent if they are 0.
    MsgBattleTrackBattle battle{.autoCombat = AutoBattleModeUsed,
                                .damageActivePhysical = 0,
                                .damageActiveMagic = 0,
                                .damageNormalPhysical = 0,
                                .damageNormalMagic = 0,
                                .damageTakenActivePhysical = 0,
                                .damageTakenActiveMagic = 0,
                                .damageTakenNormalPhysical = 0,
                                .damageTakenNormalMagic = 0};
    for (std::size_t i = 0; i < kAbilitiesTold; ++i)
        battle.skillUsed.push_back(i < abilityFired.size() ? abilityFired[i] : std::string());

    MsgBattleTrack track;
    for (const Army* army : CombatObjMgr::GetAllArmies()) {
        const ArmyStatsCombat& done = army->ICO_CombatStats;
        const bool isFriend = army->ICO_Team == TEAM_FRIEND;
        const MsgBattleTrackHero hero{.memHero = army->GetHero().info,
                                      .damageDoneNormal = Round(done.DamageTotalGivenNormalAbility()),
                                      .damageDoneAbility = Round(done.DamageTotalGivenActiveAbility()),
                                      .damageRecieved = Round(done.DamageTotalTaken()),
                                      .healingDone = Round(done.HealTotalGiven)};
        Side& side = isFriend ? friends : enemies;
        side.left += static_cast<float>(army->ICO_Stats.CurrentHp());
        side.most += static_cast<float>(army->ICO_Stats.MaxHp());
        side.healed += hero.healingDone;
        side.power += PowerOfArmy(*army);
        if (isFriend) AddDamage(done, battle);
        (isFriend ? track.trackHeroes : track.trackEnemies).push_back(hero);
    }
    battle.totalFriendHp = Truncate(friends.most);
    battle.totalFriendHealing = friends.healed;
    battle.totalEnemyHp = Truncate(enemies.most);
    battle.totalEnemyHealing = enemies.healed;
    track.trackBattle = std::move(battle);
    const std::string enemy = BattleModeFeature::EnemyIdOf(Battle::Current());
    track.trackBase = MsgBattleTrackBase{.battleDuration = CombatTime,
                                         .enemyId = enemy.empty() ? "Unknown" : enemy,
                                         .enemyPower = enemies.power,
                                         .defeatEnemyHpLeftPercent = Percent(enemies.left, enemies.most),
                                         .victoryFriendHpLeftPercent = Percent(friends.left, friends.most),
                                         .friendPower = friends.power};
    return track;
}

} // namespace kelmor
