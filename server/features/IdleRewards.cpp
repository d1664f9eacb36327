#include "engine/Numbers.h"
#include "engine/Text.h"
#include "proto/event.pb.h"
#include "proto/player.pb.h"
#include "proto/practice.pb.h"
#include "server/Deeds.h"
#include "server/Handler.h"
#include "server/Sheet.h"
#include "server/Time.h"
#include "server/World.h"

#include <algorithm>

// The rewards that heroes collect while the player is offline. Calculated for each request.
namespace kelmor::practice
{

namespace
{

const ServerSetting<std::string> kBeginsAfter{"IdleGenerateAfter", ""};
const ServerSetting<int> kLimit{"IdleGenerateLimit", 0}, kGold{"IdleGoldMinute", 0},
    kLeast{"AutoClaimIdleRewardIntervalTime", 300};
constexpr int kFirst = 600; // seconds for which the first chest already contains rewards

struct Source
{
    GameThingInfo thing;
    int growth, cycle; // `growth` pieces in `cycle` seconds
};

// "C2_E3_Elite"
struct Place
{
    int difficulty = 0, chapter = 0, number = 0;
    auto operator<=>(const Place&) const = default;
};
Place PlaceOf(std::string_view node)
{
    const std::vector<std::string> parts = Split(node, '_');
    if (parts.size() < 3) return {};
    const auto number = [](const std::string& part) { return Parse<int>(part.substr(1)).value_or(0); };
    return {parts[2] == "Hell" ? 3 : parts[2] == "Elite" ? 2 : 1, number(parts[0]), number(parts[1])};
}

std::vector<Source> SourcesAt(std::string_view node)
{
    const Place place = PlaceOf(node);
    return {{{.thing = GameGoldCurrency, .count = 1}, kGold * (place.chapter + 3 * (place.difficulty - 1)), 60},
            {{.thing = GameItem, .count = 1, .key = "Elixir_Small"}, 1, 600}};
}

int Passed(const IdleChest& chest) { return std::clamp(Now() - chest.since, 0, kLimit.Get()); }

std::optional<IdleGenerateNetwork> Told(Player& player)
{
    const IdleChest& chest = player.World().Get<IdleChest>(player.Id());
    if (chest.since == 0) return {};
    IdleGenerateInfo info{.idleId = chest.node, .duration = Passed(chest), .maxTime = kLimit.Get()};
    for (const Source& source : SourcesAt(chest.node)) {
        info.rewards.push_back(source.thing);
        info.growth.push_back(source.growth);
        info.cycle.push_back(source.cycle);
    }
    return IdleGenerateNetwork{
        .chapter = PlaceOf(chest.node).chapter, .info = std::move(info), .lastAttackCampaignId = chest.node};
}

void Tell(Player& player)
{
    if (auto told = Told(player)) player.Send<MSG_IDLE_GENERATE_UPDATE_RSP>({.idleInfo = std::move(*told)});
}

// Each new node increases the rewards; the first chest isn't empty.
bool Reached(Player& player, const std::string& node)
{
    const IdleChest& known = player.World().Get<IdleChest>(player.Id());
    if (PlaceOf(node) < PlaceOf(kBeginsAfter.Get()) || PlaceOf(node) <= PlaceOf(known.node)) return false;
    const int since = known.since == 0 ? Now() - kFirst : known.since.Get();
    player.World().Change<IdleChest>(player.Id()) = {.since = since, .node = node};
    return true;
}

const Counter road{[](Player& player, const Happening& deed) {
    if (deed.kind == GAME_EVENT_TYPE_CAMPAIGN && Reached(player, deed.id)) Tell(player);
}};

const AtEntry entry{[](Player& player) {
    for (const CampaignRecord& node : player.Get<MSG_PLAYER_DATA_RSP>().campaignHistory)
        if (node.score > 0) Reached(player, std::string(node.name));
    Tell(player);
}};

const Handler<MSG_CLAIM_IDLE_GEN_REQ> claim = [](Player& player) {
    const IdleChest chest = player.World().Get<IdleChest>(player.Id());
    const int passed = Passed(chest);
    if (chest.since == 0 || passed < kLeast) return player.Refuse(IDLE_GEN_CLAIM_FAILED);
    std::vector<GameThingInfo> things;
    for (const Source& source : SourcesAt(chest.node)) {
        things.push_back(source.thing);
        things.back().count = static_cast<int>(std::int64_t{source.growth} * passed / source.cycle);
        if (things.back().count < 1) things.pop_back();
    }
    player.World().Change<IdleChest>(player.Id()).since = Now();
    auto& answer = player.Send<MSG_CLAIM_IDLE_GEN_RSP>({});
    answer.idleInfo = *Told(player);
    answer.reward = player.Give(std::move(things));
};

} // namespace

} // namespace kelmor::practice
