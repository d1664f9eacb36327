#include "battle/report/RaidReport.h"

#include "battle/Battle.h"
#include "battle/Modes.h"
#include "battle/report/CombatReport.h"
#include "battle/report/ReportFacts.h"
#include "core/Refuse.h"
#include "engine/Find.h"
#include "player/Player.h"
#include "proto/alliance.pb.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

namespace kelmor
{
using namespace proto;

namespace
{
constexpr float kWhole = 10000;

// The reward for damage as it was paid out: an event may have increased it.
Thing PaidOut(const GameThingInfo& reward, const std::vector<GameThingInfo>& paid)
{
    const auto isIt = [&](const GameThingInfo& one) { return one.thing == reward.thing && one.key == reward.key; };
    const auto found = std::ranges::find_if(paid, isIt);
    return ThingOf(found == paid.end() ? reward : *found);
}

template <class Result>
void Read(RaidReport& report, const Result& result, [[maybe_unused]] const MsgCombatEndRsp& end)
{
    report.progress = static_cast<float>(result.progress) / kWhole;
    report.addProgress = static_cast<float>(result.progressInc) / kWhole;
    report.damage = result.damageDealt;
    if constexpr (requires { result.lootDrops; }) {
        if (result.damageReward.Has()) report.rewards = {PaidOut(*result.damageReward, end.rewards)};
        report.drops = result.lootDrops;
    }
}

template <MessageId id>
Outcome<Answer> Claim(const GameThingInfo& loot, const std::string&)
{
    return Send<id>({.loot = loot});
}

Text PlaceInQueue(const Answer& answer)
{
    const auto& people = answer.Get<MSG_ALLIANCE_RAIDS_LOOT_REQUEST_RSP>().queue->userIds;
    const auto own = std::ranges::find(people, Me().UserId());
    return {"RAID/YOU_WAIT", {std::to_string(own - people.begin() + 1)}};
}
} // namespace

std::string PercentOf(float progress, int decimals)
{
    const float most = progress < 1 ? 100 - std::pow(10.0f, static_cast<float>(-decimals)) : 100;
    return fmt::format("{:.{}f}", std::min(progress * 100, most), decimals);
}

RaidReport GetRaidReport(const Battle& battle, const MsgCombatEndRsp& end)
{
    RaidReport report{.campaign = battle.campaign};
    switch (battle.mode->mode) {
    case BATTLE_MODE_ALLIANCE_CAMPAIGN:
        Read(report, *end.allianceCampaignResult, end);
        report.claim = [](const GameThingInfo& loot, const std::string& campaign) {
            return Send<MSG_ALLIANCE_RAIDS_LOOT_REQUEST_REQ>({.campaign = campaign, .loot = loot});
        };
        report.wait = &PlaceInQueue;
        break;
    case BATTLE_MODE_AWAKENING:
        Read(report, *end.awakeningResult, end);
        break;
    case BATTLE_MODE_WORLDBOSS:
        Read(report, *end.worldBossCampaignResult, end);
        report.claim = &Claim<MSG_WORLDBOSS_LOOT_REQUEST_REQ>;
        break;
    case BATTLE_MODE_ALLIANCE_MINIBOSS:
        Read(report, *end.allianceMiniBossResult, end);
        report.claim = &Claim<MSG_ALLIANCE_MINI_LOOT_REQUEST_REQ>;
        break;
    case BATTLE_MODE_TEN_HERO:
        Read(report, *end.tenHeroCampaignResult, end);
        report.claim = &Claim<MSG_TENHERO_LOOT_REQUEST_REQ>;
        break;
    case BATTLE_MODE_RANDOM_CHALLENGE: {
        Read(report, *end.randomChallengeCampaignResult, end);
        report.claim = &Claim<MSG_RANDOM_CHALLENGE_LOOT_REQUEST_REQ>;
        report.showAddProgress = false;
        std::vector<GameThingInfo> won = end.rewards;
        std::erase_if(won, [](const GameThingInfo& reward) { return reward.thing == GameFoodCurrency; });
        report.rewards = SortedRewards(std::move(won));
        const auto* food = FindIn(end.rewards, GameFoodCurrency, &GameThingInfo::thing);
        if (end.result == CombatResult_Victory && food) report.refundFood = food->count;
        break;
    }
    default:
        break;
    }
    // Fights against the other bosses cost food even if they are lost, but not if they can't count any more.
    const auto* food = FindIn(end.rewards, GameFoodCurrency, &GameThingInfo::thing);
    if (food && battle.mode->isBoss) {
        report.refundFood = food->count;
        report.inVain =
            WhyInVain(battle, ErrorText(report.progress >= 1 ? ALLIANCE_RAIDS_CAMPAIGN_HAS_BEEN_DONE
                                        : battle.mode->mode == BATTLE_MODE_ALLIANCE_CAMPAIGN ? ALLIANCE_RAIDS_NOT_STARTED
                                                                                             : WORLDBOSS_NOT_EXIST));
    }
    for (const GameThingInfo& drop : report.drops) report.loot.push_back(ThingOf(drop));
    if (report.loot.size() == 1) report.selected = 0;
    return report;
}

// Currencies have no id and are compared by type.
bool RaidReport::SetSelectedItem(const Thing& thing)
{
    if (hasChoose) return false;
    const auto found = std::ranges::find_if(
        loot, [&](const Thing& drop) { return drop.thing == thing.thing && drop.id == thing.id && drop.count == thing.count; });
    if (found == loot.end()) return false;
    selected = static_cast<int>(found - loot.begin());
    return true;
}

bool RaidReport::SaveSelectedThing()
{
    if (selected < 0 || std::exchange(hasChoose, true)) return false;
    if (claim) answer = claim(drops[static_cast<std::size_t>(selected)], campaign);
    return true;
}

} // namespace kelmor
