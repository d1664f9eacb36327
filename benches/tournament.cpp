#include "SourceFolder.h"
#include "support/Bench.h"

#include "battle/flow/Arena.h"
#include "battle/flow/DeployHelper.h"
#include "collection/awakening/AwakeningTables.h"
#include "collection/heroes/HeroTables.h"
#include "config/Configurations.h"
#include "config/SheetSource.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Random.h"
#include "modes/tournament/TournamentRows.h"

#include <algorithm>
#include <map>

using namespace kelmor;
using namespace kelmor::proto;

// The balance of the tournament's heroes: random teams of five fight each other.
int main()
{
    constexpr int kFights = 300;
    SetLogLevel(4);
    SetSheetSource(std::make_shared<FolderSheets>(SourceFolder("data/sheets")));
    Engine::Begin();
    Configuration().LoadGameConfig();
    const std::vector<MemHero> copies = StandardHeroes(HeroTables::AllHeroDef(), AwakeningRes(), AwakeningInfoList());

    const auto team = [&copies](Team side) {
        std::vector<MemHero> free = copies;
        std::vector<BattleHero> heroes;
        while (heroes.size() < 5) {
            const auto drawn = free.begin() + Random::Whole(0, static_cast<int>(free.size()));
            heroes.push_back({.memHero = std::move(*drawn),
                              .heroId = (side << 24) + 1 + static_cast<int>(heroes.size()),
                              .enableProfession = true});
            free.erase(drawn);
        }
        DeployHelper::Arrange(heroes);
        return heroes;
    };
    struct Record
    {
        int fights = 0, wins = 0;
    };
    std::map<std::string, Record> records;
    std::vector<float> lengths;
    int undecided = 0;
    for (int i = 1; i <= kFights; ++i) {
        Random::Seed(static_cast<std::uint64_t>(i));
        const Arena arena{.seed = static_cast<std::uint64_t>(i),
                          .timeLimit = 300,
                          .players = team(TEAM_FRIEND),
                          .opponents = team(TEAM_ENEMY),
                          .commander = "",
                          .enemyCommander = ""};
        const Fight fight = arena.Run();
        lengths.push_back(fight.seconds);
        undecided += fight.winner == TEAM_UNKNOWN;
        for (const auto& [side, winner] : {std::pair{&arena.players, TEAM_FRIEND}, {&arena.opponents, TEAM_ENEMY}})
            for (const BattleHero& hero : *side) {
                Record& record = records[std::string(HeroTables::GetDef(hero.memHero->id)->id)];
                ++record.fights;
                record.wins += fight.winner == winner;
            }
    }
    std::ranges::sort(lengths);
    double sum = 0;
    for (const float length : lengths) sum += length;
    Show("a fight takes at least", sum / kFights, "s", AtLeast(45));
    Show("a fight takes", sum / kFights, "s", AtMost(75));
    Show("nine of ten fights are over after", lengths[kFights * 9 / 10], "s", AtMost(100));
    Show("undecided", 100.0 * undecided / kFights, "%", AtMost(2));
    for (const auto& [hero, record] : records) Show(hero + " wins", 100.0 * record.wins / record.fights, "%");
    return Verdict();
}
