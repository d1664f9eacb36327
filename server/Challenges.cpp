#include "server/Challenges.h"

#include "proto/player.pb.h"
#include "proto/practice.pb.h"
#include "server/Calendar.h"
#include "server/Residents.h"
#include "server/Sheet.h"
#include "server/World.h"

#include <algorithm>
#include <tuple>

namespace kelmor::practice
{

bool HasWon(const Player& player, const std::string& node)
{
    return std::ranges::any_of(player.Get<MSG_PLAYER_DATA_RSP>().campaignHistory,
                               [&](const CampaignRecord& record) { return record.name == node && record.score > 0; });
}

std::vector<DailyChallengeHeroDifference> AllAs(std::size_t count, int level, int rankedAs)
{
    const int known = std::max(level, 1), ranked = rankedAs > 0 ? rankedAs : known;
    return std::vector<DailyChallengeHeroDifference>(
        count, {.level = known, .color = std::min(13, 1 + ranked / 5), .star = std::min(5, 1 + ranked / 20)});
}

ChallengePurse PurseOf(const std::string& mode)
{
    const auto setting = [&](const char* name, float usual) {
        const float value = ServerSetting<float>((mode + name).c_str(), usual).Get();
        return value > 0 ? value : usual;
    };
    return {.adjust1 = setting("ResourceAdjustParam1", 0.5f),
            .adjust2 = setting("ResourceAdjustParam2", 300'000),
            .gold = ServerSetting<float>((mode + "GoldMultiply2").c_str(), 100).Get(), // 0: no gold
            .mana = setting("ManaMultiply", 70)};
}

std::vector<SpecialPlace> SpecialRanking(World& world)
{
    const auto now = Running("SpecialChallenge");
    std::vector<SpecialPlace> places;
    for (Player* one : world.Everybody()) {
        if (const Resident* who = FindResident(*one)) {
            places.push_back({.who = one, .tier = who->challengeTier, .time = 50 + 4 * who->challengeTier});
            continue;
        }
        const Dares& dares = world.Get<Dares>(one->Id());
        if (!now || dares.specialBegan == now->start)
            places.push_back(
                {.who = one, .tier = dares.specialWon, .time = dares.specialTime, .battleId = dares.specialBattle});
    }
    std::erase_if(places, [](const SpecialPlace& one) { return one.tier < 1; });
    std::ranges::stable_sort(places, {},
                             [](const SpecialPlace& one) { return std::tuple(-one.tier, one.IsSwept(), one.time); });
    return places;
}

} // namespace kelmor::practice
