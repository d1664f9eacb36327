#include "server/Challenges.h"

#include "proto/player.pb.h"
#include "server/Sheet.h"

namespace kelmor::practice
{

bool HasWon(const Player& player, const std::string& node)
{
    return std::ranges::any_of(player.Get<MSG_PLAYER_DATA_RSP>().campaignHistory,
                               [&](const CampaignRecord& record) { return record.name == node && record.score > 0; });
}

std::vector<DailyChallengeHeroDifference> AllAs(std::size_t count, int level)
{
    const int known = std::max(level, 1);
    return std::vector<DailyChallengeHeroDifference>(count, {.level = known, .color = 1 + known / 10, .star = 1 + known / 25});
}

ChallengePurse PurseOf(const std::string& mode)
{
    const auto setting = [&](const char* name, float usual) {
        const float value = ServerSetting<float>((mode + name).c_str(), usual).Get();
        return value > 0 ? value : usual;
    };
    return {.adjust1 = setting("ResourceAdjustParam1", 0.5f),
            .adjust2 = setting("ResourceAdjustParam2", 300'000),
            .gold = setting("GoldMultiply2", 100),
            .mana = setting("ManaMultiply", 70)};
}

} // namespace kelmor::practice
