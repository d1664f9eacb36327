#include "server/Battles.h"

#include "battle/EncounterRows.h"
#include "collection/heroes/HeroRows.h"
#include "collection/troops/TroopIds.h"
#include "engine/Find.h"
#include "player/LevelRows.h"
#include "server/Alliances.h"
#include "server/Residents.h"
#include "server/Sheet.h"
#include "server/features/Heroes.h"
#include "server/features/Runes.h"

#include <algorithm>
#include <cmath>

namespace kelmor::practice
{

namespace
{
const ServerSheet<EncounterInfo> encounterRows{"Encounters", &DescribeEncounter};
const FromSheets<EncounterTable> encounters{[] {
    EncounterTable table;
    table.Add(encounterRows.Rows());
    return table;
}};
const ServerSheet<HeroAbilityUnlockDef> unlocks{"AbilityUnlock", &DescribeAbilityUnlock};
const ServerSheet<HeroDef> defs{"HeroDef", &DescribeHero};
const ServerSheet<LevelStaticInfo> levels{"LevelInfo", &DescribeLevel};

// Most enemies have fewer abilities than heroes. Without this, their power would count all slots.
MemHero WithOwnAbilities(MemHero hero)
{
    const std::vector<std::string>& own = defs.Get(hero.id).ability;
    for (std::size_t slot = 1; slot < hero.abilityLevels.size(); ++slot)
        if (slot >= own.size() || own[slot].empty()) hero.abilityLevels[slot] = -1;
    return hero;
}

// A boss has the health of several heroes, but the attack of one.
struct Body
{
    std::string id;
    float health = 1;
};
const ServerSheet<Body> bodies{"HeroStatsDef", [](Columns<Body>& column) {
                                   column("Identifier", &Body::id).Key();
                                   column("Health", &Body::health);
                               }};
int PowerOfBoss(const MemHero& boss)
{
    constexpr const char* kUsual = "HC001";
    const float many = bodies.Get(defs.Get(boss.id).heroStatID).health / bodies.Get(defs.Get(kUsual).heroStatID).health;
    return static_cast<int>(static_cast<float>(PowerOf(boss)) * std::sqrt(std::max(many, 1.0f)));
}

constexpr int kFirstEnemyId = (TEAM_ENEMY << 24) + 1; // the upper byte of an army's id is its side
} // namespace

std::vector<MemHero> TeamOf(const Player& player, BattleTeamType type, std::string_view key, std::size_t most)
{
    const MsgPlayerDataRsp& data = player.Get<MSG_PLAYER_DATA_RSP>();
    std::vector<MemHero> heroes;
    const auto team = std::ranges::find_if(
        data.battleTeam, [&](const MemBattleTeam& one) { return one.type == type && one.secondaryType == key; });
    if (team == data.battleTeam.end()) return heroes;
    for (const BattleTeamHero& member : team->heroes) {
        if (auto hired = HiredHero(player, member.heroId); hired && heroes.size() < most)
            if (!Contains(heroes, member.heroId, &MemHero::id)) {
                Lead(*hired, FindTroop(player, member.troopId));
                heroes.push_back(std::move(*hired));
            }
        const MemHero* owned = FindHero(player, member.heroId);
        if (!owned || owned->state != HERO_STATE_READY) continue;
        if (Contains(heroes, member.heroId, &MemHero::id) || heroes.size() >= most) continue;
        heroes.push_back(*owned);
        Lead(heroes.back(), FindTroop(player, member.troopId));
    }
    return heroes;
}

void DropIfFull(const Player& player, GameThing kind, std::initializer_list<std::vector<GameThingInfo>*> rewards)
{
    const MsgPlayerDataRsp& data = player.Get<MSG_PLAYER_DATA_RSP>();
    const int mana = data.resources.size() > ResAbilityCurrency ? data.resources[ResAbilityCurrency] : 0;
    const bool isFull = kind == GameRune ? std::cmp_greater_equal(data.runes.size(), RuneBagOf(player))
                                         : mana >= levels.Get(data.level).manaMax;
    if (!isFull) return;
    for (std::vector<GameThingInfo>* things : rewards)
        std::erase_if(*things, [&](const auto& thing) { return thing.thing == kind; });
}

bool TakeOne(Player& player, std::vector<GameThingInfo>& drops, const GameThingInfo& wish)
{
    const auto* chosen = FindIn(drops, [&](const GameThingInfo& drop) {
        return drop.thing == wish.thing && drop.key == wish.key && drop.count == wish.count;
    });
    if (!chosen) return false;
    const GameThingInfo thing = *chosen;
    drops.clear();
    player.Give({thing});
    return true;
}

int AddWounds(std::vector<CombatHeroState>& wounds, const MsgCombatInitRsp& battle, const MsgCombatEndReq& report)
{
    int damage = 0;
    for (const CombatHeroStatus& after : report.heroStatus) {
        auto* known = FindIn(wounds, after.heroId, &CombatHeroState::heroId);
        if (after.ownedBy != TEAM_ENEMY || !known) continue;
        const auto* before = FindIn(battle.state, after.heroId, &CombatHeroState::heroId);
        const int done = std::clamp(after.causalty - (before ? before->casualty.Get() : 0), 0, known->maxHp - known->casualty);
        known->casualty += done;
        known->defeat = known->casualty >= known->maxHp;
        damage += done;
    }
    return damage;
}

int AddWounds(std::vector<CombatHeroState>& wounds, int damage)
{
    int left = damage;
    for (CombatHeroState& one : wounds) {
        const int done = std::min(left, one.maxHp - one.casualty);
        one.casualty += done;
        one.defeat = one.casualty >= one.maxHp;
        left -= done;
    }
    return damage - left;
}

std::vector<BattleHero> EnemiesOf(std::string_view encounter, CampaignDifficulty difficulty)
{
    return EnemiesOf(encounter, difficulty, {});
}

std::vector<BattleHero> EnemiesOf(std::string_view encounter, CampaignDifficulty difficulty,
                                  const std::vector<DailyChallengeHeroDifference>& as, const EnemyStrength& strength,
                                  bool allowUnknown)
{
    std::vector<BattleHero> enemies;
    for (EncounterInfo row : encounters->Find(encounter, difficulty, allowUnknown)) {
        const std::int32_t number = static_cast<std::int32_t>(enemies.size());
        if (std::cmp_less(number, as.size())) {
            const DailyChallengeHeroDifference& he = as[static_cast<std::size_t>(number)];
            int open = 0;
            for (const HeroAbilityUnlockDef& slot : unlocks.Rows())
                if (slot.color <= he.color) open = std::max(open, slot.unlock);
            Strengthen(row, he, open, strength);
        }
        enemies.push_back({.memHero = WithOwnAbilities(HeroOf(row)),
                           .row = row.Row,
                           .column = row.Column,
                           .heroId = kFirstEnemyId + number,
                           .enableProfession = row.EnableProfession});
        if (row.IsBoss) enemies.back().isBoss = true;
    }
    return enemies;
}

int PowerOf(const std::vector<BattleHero>& army)
{
    int power = 0;
    for (const BattleHero& one : army) power += one.isBoss ? PowerOfBoss(one.memHero) : PowerOf(one.memHero);
    return power;
}
int PowerOf(const std::vector<MemHero>& heroes)
{
    int power = 0;
    for (const MemHero& hero : heroes) power += PowerOf(hero);
    return power;
}

} // namespace kelmor::practice
