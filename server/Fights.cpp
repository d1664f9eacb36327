#include "server/Fights.h"

#include "engine/Files.h"
#include "engine/Guard.h"
#include "engine/Log.h"
#include "proto/Record.h"
#include "proto/battle_log.pb.h"
#include "proto/practice.pb.h"
#include "server/Battles.h"
#include "server/Residents.h"
#include "server/Sheet.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <filesystem>
#include <fmt/format.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

namespace kelmor::practice
{

static const ServerSetting<std::string> kScene{"PvP Scene", ""};

// Runs a program. False if it can't be started or fails.
static bool Run(std::vector<std::string> words)
{
    std::vector<char*> arguments;
    for (std::string& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);
    pid_t process = 0;
    int status = -1;
    if (posix_spawn(&process, arguments[0], nullptr, nullptr, arguments.data(), environ) == 0) waitpid(process, &status, 0);
    return status == 0;
}

std::optional<MsgCombatEndReq> FightOut(Player& owner, MsgCombatInitRsp battle, std::vector<SiegeBuilding> helpers)
{
    static std::atomic<int> count = 0;
    battle.battleId = NextBattle(owner);
    const std::string program = std::filesystem::canonical("/proc/self/exe").parent_path() / "practice_fighter";
    const std::string file = std::filesystem::temp_directory_path() / fmt::format("fight-{}-{}", getpid(), ++count);
    const std::string result = file + ".end";
    const Guard clean = [&] {
        std::error_code ignored;
        std::filesystem::remove(file, ignored);
        std::filesystem::remove(result, ignored);
    };
    const std::int64_t id = battle.battleId;
    const bool isFought = ReplaceFile(file, Write(FightOrder{.battle = std::move(battle), .helpers = std::move(helpers)})) &&
                          Run({program, file, result});
    const auto bytes = isFought ? ReadFile(result) : std::nullopt;
    auto end = bytes ? TryRead<MsgCombatEndReq>(*bytes) : std::nullopt;
    if (end)
        KeepLog(owner, id, 0, std::move(end->replayData.Make()));
    else
        LogError("{} couldn't fight battle {}", program, id);
    return end;
}

std::optional<MsgCombatEndReq> FightOut(Player& one, const Player& other)
{
    MsgCombatInitRsp battle{.mode = BATTLE_MODE_SIEGE,
                            .opponentUserId = other.Id(),
                            .scene = kScene.Get(),
                            .configuredHeros = DefendersOf(other, DefenceOf(other))};
    for (const BattleHero& hero : DefendersOf(one, DefenceOf(one))) battle.playerHeroes.push_back(hero.memHero);
    return FightOut(one, std::move(battle));
}

BattleInfoPlayer SideOf(const Player& player, int power, int ratingChange)
{
    const MsgPlayerDataRsp& data = player.Get<MSG_PLAYER_DATA_RSP>();
    return {.name = data.name,
            .icon = data.portrait,
            .alliance = data.allianceName,
            .level = data.level,
            .power = power,
            .rating = data.rating,
            .ratingChange = ratingChange,
            .frameIcon = data.portraitFrame,
            .userId = player.Id()};
}

bool Beats(int power, int other, float chance)
{
    constexpr float kSteepness =
        35; // like real fights: 92 % victories against 7 % less power, 50 % against equals, 8 % against 7 % more
    const float ratio = static_cast<float>(other) / static_cast<float>(std::max(power, 1));
    return chance < 1 / (1 + std::exp(kSteepness * (ratio - 1)));
}

} // namespace kelmor::practice
