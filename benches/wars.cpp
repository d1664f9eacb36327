#include "support/Bench.h"

#include "collection/heroes/HeroRows.h"
#include "proto/player.pb.h"
#include "server/Alliances.h"
#include "server/PracticeServer.h"
#include "server/Residents.h"
#include "server/Time.h"
#include "server/Wars.h"

#include <algorithm>
#include <filesystem>
#include <fmt/format.h>

using namespace kelmor;
using namespace kelmor::practice;

// The results of alliance wars, with and without the player's help.
namespace
{
constexpr int kStart = 1'766'563'200;

void MakeHeroes(Player& player)
{
    MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
    data.level = 12;
    data.heroInfo.clear();
    for (const char* id : {"HC001", "HC002", "HC003", "HC004", "HC005", "HC006", "HC007", "HC008", "HC009", "HC010"}) {
        MemHero hero = NewHero(id, 1);
        hero.level = 12;
        for (std::int32_t& ability : hero.abilityLevels)
            if (ability > 0) ability = 12;
        data.heroInfo.push_back({.heroInfo = std::move(hero)});
    }
}

struct Outcome
{
    int wars = 0, wins = 0, ours = 0, theirs = 0, held = 0, lost = 0; // held, lost: attacks on the player's places
};

// One war, in which the player takes `places` places, one of each tier from the bridges on. Two heroes defend each of the
// first two.
void Fight(Player& player, std::size_t opponent, int places, Outcome& outcome)
{
    // The player joins today, so that the leader doesn't declare a war as well.
    for (AllianceSeat& seat : ChangeAlliance(player.World(), player.Get<MSG_PLAYER_DATA_RSP>().allianceId).seats)
        if (seat.userId == player.Id()) seat.since = Now();
    const auto opponents = WarOpponents(player);
    const std::int64_t id = Declare(player, opponents.at(opponent)->detail->allianceId);
    const std::int64_t own = player.Get<MSG_PLAYER_DATA_RSP>().allianceId;
    int taken = 0;
    for (int minute = 0; minute < 22 && FindWar(player.World(), id)->detail->state == AllianceWarInProcess; ++minute) {
        s_saidTime = s_saidTime + 60;
        player.World().CatchUp();
        if (minute % 4 != 3 || taken >= places) continue;
        StandingWar& war = ChangeWar(player.World(), id);
        for (AllianceWarNode& place : war.detail.Make().nodes) {
            if (place.ownerId == own || IsShielded(place) || TierOf(place).tier != 3 + taken) continue;
            Take(war, place, player);
            if (taken == 0)
                place.defenderInfo.Make().heros = {{.id = "HC007", .row = 1}, {.id = "HC008", .row = 3, .column = 1}};
            if (taken == 1)
                place.defenderInfo.Make().heros = {{.id = "HC010", .row = 1}, {.id = "HC009", .row = 3, .column = 1}};
            ++taken;
            break;
        }
    }
    const StandingWar& war = *FindWar(player.World(), id);
    for (const AllianceWarNode& place : war.detail->nodes) {
        if (place.defenderId == player.Id()) outcome.held += place.defendedCount;
        outcome.lost += static_cast<int>(place.defenderInfoRecords.size());
    }
    ++outcome.wars;
    outcome.wins += war.detail->alliances[0].win;
    outcome.ours += war.detail->alliances[0].warPoint;
    outcome.theirs += war.detail->alliances[1].warPoint;
    s_saidTime = s_saidTime + 300;
}
} // namespace

int main(int argc, char** argv)
{
    const int wars = argc > 1 ? std::atoi(argv[1]) : 200;
    std::string folder = std::filesystem::temp_directory_path() / "kelmor-wars-XXXXXX";
    if (!mkdtemp(folder.data())) return 1;
    s_saidTime = kStart;
    {
        PracticeServer server({.data = folder});
        server.With("player", [&](Player& player) {
            MakeHeroes(player);
            Seat(ChangeAlliance(player.World(), AlliancesAround(player).front()->detail->allianceId), player,
                 AlliancePosOfficer);
            for (std::size_t opponent = 0; opponent < 3; ++opponent) {
                const std::string name(WarOpponents(player)[opponent]->detail->name);
                Outcome alone;
                for (int i = 0; i < wars; ++i) Fight(player, opponent, 0, alone);
                Show(fmt::format("{} beaten without the player, {} : {}", name, alone.ours / alone.wars,
                                 alone.theirs / alone.wars),
                     100.0 * alone.wins / alone.wars, "%");
                Outcome helped;
                const int few = std::max(wars / 5, 1); // attacks on the player's places are real battles, which take longer
                for (int i = 0; i < few; ++i) Fight(player, opponent, 3, helped);
                Show(fmt::format("{} beaten after he has taken three places, {} : {}", name, helped.ours / helped.wars,
                                 helped.theirs / helped.wars),
                     100.0 * helped.wins / helped.wars, "%");
                Show("his places held", 100.0 * helped.held / std::max(helped.held + helped.lost, 1), "%");
            }
        });
    }
    std::filesystem::remove_all(folder);
    return Verdict();
}
