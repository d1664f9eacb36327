#include "SourceFolder.h"
#include "support/Bench.h"

#include "battle/flow/Arena.h"
#include "config/Configurations.h"
#include "config/SheetSource.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Random.h"

#include <algorithm>
#include <map>

using namespace kelmor;

// Shows how often each hero wins, from a thousand fights between random teams of three heroes in front and two behind.
int main()
{
    constexpr int kFights = 1000;
    SetLogLevel(4);
    SetSheetSource(std::make_shared<FolderSheets>(SourceFolder("data/sheets")));
    Engine::Begin();
    Configuration().LoadGameConfig();

    struct Record
    {
        int fights = 0, wins = 0;
    };
    std::map<std::string, Record> heroes;
    const auto draw = [](std::vector<std::string> from, std::size_t count, std::vector<std::string>& team) {
        for (; count > 0; --count) {
            const auto drawn = from.begin() + Random::Whole(0, static_cast<int>(from.size()));
            team.push_back(*drawn);
            from.erase(drawn);
        }
    };
    const auto team = [&draw] {
        std::vector<std::string> drawn;
        draw({"HC001", "HC004", "HC005", "HC006", "HC007", "HC010", "HC011"}, 3, drawn);
        draw({"HC002", "HC003", "HC008", "HC009", "HC012"}, 2, drawn);
        return std::vector<std::string>{"", drawn[0], drawn[1], drawn[2], "", // row by row, first those in front
                                        "", drawn[3], "",       drawn[4], ""};
    };
    double seconds = 0;
    int undecided = 0;
    const double begun = Spent();
    for (int i = 1; i <= kFights; ++i) {
        Random::Seed(static_cast<std::uint64_t>(i));
        const Arena arena{.friends = team(), .enemies = team(), .seed = static_cast<std::uint64_t>(i)};
        const Fight fight = arena.Run();
        seconds += fight.seconds;
        undecided += fight.winner == proto::TEAM_UNKNOWN;
        for (const auto& [side, winner] : {std::pair{&arena.friends, proto::TEAM_FRIEND}, {&arena.enemies, proto::TEAM_ENEMY}})
            for (const std::string& hero : *side) {
                if (hero.empty()) continue;
                ++heroes[hero].fights;
                heroes[hero].wins += fight.winner == winner;
            }
    }
    Show("a fight takes", seconds / kFights, "s", AtMost(75));
    Show("and of the processor's time", (Spent() - begun) / kFights, "s", AtMost(0.5));
    Show("undecided", 100.0 * undecided / kFights, "%", AtMost(2));
    double most = 0;
    for (const auto& [hero, record] : heroes) {
        const double wins = 100.0 * record.wins / record.fights;
        Show(hero + " wins", wins, "%", AtLeast(45));
        most = std::max(most, wins);
    }
    Show("nobody wins more than", most, "%", AtMost(55));
    return Verdict();
}
