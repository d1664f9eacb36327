#include "SourceFolder.h"
#include "support/Bench.h"

#include "battle/Encounters.h"
#include "battle/flow/Arena.h"
#include "battle/flow/DeployHelper.h"
#include "collection/heroes/HeroRows.h"
#include "collection/heroes/HeroTables.h"
#include "config/Configurations.h"
#include "config/SheetSource.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Random.h"

#include <algorithm>
#include <fmt/format.h>
#include <map>

using namespace kelmor;
using namespace kelmor::proto;

namespace
{
constexpr int kHealth = 10'000'000, kTeams = 15, kLevel = 12;

MemHero Drilled(const std::string& id, int level)
{
    MemHero hero = NewHero(id, 3);
    hero.level = level;
    hero.colorRank = 4;
    hero.abilityLevels = {1, level, level, -1, -1};
    return hero;
}

// The damage that a team does to an encounter's enemies until it is defeated or time is up.
double Damage(const std::string& encounter, const std::vector<std::string>& team, std::uint64_t seed)
{
    Arena arena{.seed = seed, .commander = "", .enemyCommander = ""};
    for (const EncounterInfo& unit : Encounters::GetEncounterData(encounter, CampaignDifficultyNormal)) {
        arena.opponents.push_back({.memHero = HeroOf(unit),
                                   .row = unit.Row,
                                   .column = unit.Column,
                                   .heroId = (TEAM_ENEMY << 24) + 1 + static_cast<int>(arena.opponents.size()),
                                   .isBoss = unit.IsBoss,
                                   .maxHp = kHealth,
                                   .enableProfession = true});
    }
    for (const std::string& hero : team)
        arena.players.push_back(
            {.memHero = Drilled(hero, kLevel), .heroId = (TEAM_FRIEND << 24) + 1 + static_cast<int>(arena.players.size())});
    DeployHelper::Arrange(arena.players);
    const Fight fight = arena.Run();
    double damage = 0;
    for (const BattleHero& foe : arena.opponents) damage += kHealth - fight.left.at(foe.heroId);
    return damage;
}
} // namespace

// Each boss has a hero that counters it: with this hero as the fifth, a team does more damage than with most others.
//     build/play/bench_answers Thorn          all heroes against this one
int main(int count, char** words)
{
    SetLogLevel(4);
    SetSheetSource(std::make_shared<FolderSheets>(SourceFolder("data/sheets")));
    Engine::Begin();
    Configuration().LoadGameConfig();
    std::vector<std::string> heroes;
    for (const HeroDef& def : HeroTables::AllHeroDef())
        if (def.id.size() == 5 && def.id.starts_with("HC")) heroes.push_back(def.id);
    struct
    {
        const char *encounter, *answer;
    } const bosses[]{{"WorldBoss_Thorn", "HC002"}, {"AllianceMini_Frost", "HC006"}};
    for (const auto& boss : bosses) {
        if (count > 1 && !std::string_view(boss.encounter).ends_with(words[1])) continue;
        std::map<std::string, std::pair<double, int>> taken; // with whom, in how many fights
        for (int i = 1; i <= kTeams; ++i) {
            Random::Seed(static_cast<std::uint64_t>(i));
            std::vector<std::string> others = heroes, team;
            while (team.size() < 4) {
                const auto drawn = others.begin() + Random::Whole(0, static_cast<int>(others.size()));
                team.push_back(*drawn);
                others.erase(drawn);
            }
            team.emplace_back();
            for (const std::string& fifth : others) {
                team.back() = fifth;
                taken[fifth].first += Damage(boss.encounter, team, static_cast<std::uint64_t>(i));
                ++taken[fifth].second;
            }
        }
        double all = 0;
        std::vector<std::pair<double, std::string>> order;
        for (const auto& [hero, sum] : taken) {
            order.emplace_back(sum.first / sum.second, hero);
            all += order.back().first;
        }
        std::ranges::sort(order, std::greater());
        if (count > 1) Show("on average", all / static_cast<double>(order.size()), "");
        if (count > 1)
            for (const auto& [damage, hero] : order)
                Show("with " + hero, damage * 100 * static_cast<double>(order.size()) / all, "%");
        const auto place = std::ranges::find(order, boss.answer, &std::pair<double, std::string>::second) - order.begin() + 1;
        Show(fmt::format("against {} this place has {}", boss.encounter, boss.answer), static_cast<double>(place), "",
             AtMost(3));
    }
    return Verdict();
}
