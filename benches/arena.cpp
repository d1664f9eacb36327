#include "support/Bench.h"
#include "support/Frames.h"
#include "support/PlayerAtHome.h"
#include "support/Visitor.h"

#include "collection/heroes/HeroRows.h"
#include "modes/arena/PvpRanking.h"
#include "player/Player.h"
#include "proto/battle.pb.h"
#include "proto/player.pb.h"
#include "server/Battles.h"
#include "server/Deeds.h"
#include "server/Fights.h"
#include "server/PracticeServer.h"
#include "server/Residents.h"
#include "server/Time.h"
#include "social/Rankings.h"
#include "ui/GameUI.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <sys/resource.h>

using namespace kelmor;
using namespace kelmor::proto;

// An arena with a thousand players, and the first log-in after a day away.
namespace
{
constexpr int kPeople = 1000;

MsgPvpLeaderBoardRsp Board(int shift)
{
    MsgPvpLeaderBoardRsp board;
    board.pvpType = Pvp;
    board.pvpLevel = board.ownPvpLevel = LeagueBronze;
    board.rank = 57;
    board.rating = 1100;
    for (int i = 0; i < kPeople; ++i)
        board.pvpLeaderBoard.push_back({.userId = std::to_string(1000 + (i + shift) % kPeople),
                                        .name = "Player " + std::to_string(i),
                                        .level = 10 + i % 40,
                                        .rating = 2000 - i,
                                        .rank = i + 1});
    return board;
}

// Processor time of this process and of all processes that it has started and that have ended.
double SpentByAll()
{
    double seconds = 0;
    for (const int who : {RUSAGE_SELF, RUSAGE_CHILDREN}) {
        rusage usage{};
        getrusage(who, &usage);
        for (const timeval& time : {usage.ru_utime, usage.ru_stime})
            seconds += static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_usec) / 1e6;
    }
    return seconds;
}

void MeasureBoard()
{
    PlayerAtHome().pvpInfo.pvpLevel = LeagueBronze;
    ScreenAtHome();
    GameUI::SwitchScreen("PvpRanking", false, FindRankingBoard("PvpRanking"));
    Frames(60);
    constexpr int kSettles = 20;
    double busy = 1, idle = 1;
    for (int i = 0; i < 10; ++i) {
        const MsgPvpLeaderBoardRsp board = Board(i);
        const double begun = Spent();
        PvpTiersSnapshot::HandleLeaderBorardRsp(board);
        busy = std::min(busy, Spent() - begun + Frames(kSettles));
        idle = std::min(idle, Frames(kSettles));
    }
    const auto lists = Object::FindAll<UIRankingList>();
    Show("rows of the board", lists.empty() ? 0 : lists.front()->rankListRoot->Records().size(), "", AtLeast(kPeople));
    Show("answered anew", (busy - idle) * 1e3, "ms", AtMost(5));
}

// A player who only casts abilities should beat most teams of Mill Street, but not all of Salt Road.
void MeasureRivals(practice::Player& me)
{
    constexpr int kFights = 4;
    MsgPlayerDataRsp& data = me.Change<MSG_PLAYER_DATA_RSP>();
    data.level = 9;
    data.heroInfo.clear();
    for (const char* id : {"HC001", "HC002", "HC003", "HC004", "HC005"}) {
        MemHero hero = NewHero(id, 2);
        hero.level = 9;
        for (std::int32_t& ability : hero.abilityLevels)
            if (ability > 0) ability = 9;
        data.heroInfo.push_back({.heroInfo = std::move(hero)});
    }
    std::map<std::string, std::pair<int, int>> wins; // victories and fights, by the rival's alliance
    for (practice::Player* rival : practice::Rivals(me)) {
        auto& [won, all] = wins[std::string(rival->Get<MSG_PLAYER_DATA_RSP>().allianceName)];
        for (int i = 0; i < kFights; ++i) {
            MsgCombatInitRsp battle{.mode = BATTLE_MODE_SIEGE, .opponentUserId = rival->Id(), .scene = "battle/Meadows"};
            battle.configuredHeros = practice::DefendersOf(*rival, practice::DefenceOf(*rival));
            for (const MsgHeroInfo& hero : data.heroInfo) battle.playerHeroes.push_back(hero.heroInfo);
            const auto end = practice::FightOut(me, std::move(battle));
            won += end && end->result == CombatResult_Victory;
            ++all;
        }
    }
    for (const auto& [alliance, result] : wins)
        Show("victories over " + alliance, 100.0 * result.first / result.second, "%",
             alliance == "Mill Street" ? AtLeast(50) : AtMost(70));
}

void MeasureLogIn()
{
    constexpr int kDay = 86'400;
    std::string folder = std::filesystem::temp_directory_path() / "kelmor-bench-XXXXXX";
    if (!mkdtemp(folder.data())) return;
    practice::s_saidTime = 1'766'577'600;
    {
        practice::PracticeServer server({.data = folder});
        server.With("ansa", [](practice::Player& player) {
            Did(player, {.kind = GAME_EVENT_TYPE_CAMPAIGN, .id = "C1_E7_Normal", .count = 90});
        });
        server.With("ansa", &MeasureRivals);
        const auto enter = [&] {
            Visitor ansa(server.Address(), "ansa");
            ansa.Ask(MSG_PLAYER_DATA_REQ);
            ansa.Ask(MSG_COMBAT_BATTLE_LIST_REQ); // after the player has seen the list, rivals attack again
        };
        const auto fights = [&] {
            std::size_t count = 0;
            server.With("ansa", [&](practice::Player& player) {
                count = player.Get<MSG_COMBAT_BATTLE_LIST_RSP>().pvpDefendHistory.size();
            });
            return count;
        };
        enter();
        double least = 1e9;
        std::size_t fought = 0;
        for (int day = 0; day < 5; ++day) {
            const std::size_t before = fights();
            practice::s_saidTime = practice::s_saidTime + kDay;
            const double begun = SpentByAll();
            enter();
            least = std::min(least, SpentByAll() - begun);
            fought = std::max(fought, fights() - before);
        }
        Show("fights while he was away for a day", fought, "", AtLeast(3));
        Show("the log-in after it", least, "s", AtMost(0.3));
    }
    practice::s_saidTime = 0;
    std::filesystem::remove_all(folder);
}
} // namespace

int main()
{
    MeasureLogIn();
    MeasureBoard();
    return Verdict();
}
