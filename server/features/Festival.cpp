#include "server/features/Festival.h"

#include "modes/festival/EventRows.h"
#include "server/Battles.h"
#include "server/Calendar.h"
#include "server/Handler.h"
#include "server/Loot.h"
#include "server/Sheet.h"
#include "server/Time.h"
#include "server/features/City.h"

// Every third day there is a festival: the campaign gives its special currency, and in odd hours there are bosses on the
// festival ground.
namespace kelmor::practice
{

namespace
{

constexpr int kPause = 1800; // s: at first they hang lamps, at last they take them down
constexpr const char *kFestival = "Festival", *kBosses = "EventBosses";

const ServerSheet<ResEventBossInfo> bosses{"EventBossCampaign", &DescribeEventBoss};

bool IsOn(int at = Now()) // lanterns are won
{
    const auto day = Running(kFestival, at);
    return day && at >= day->start + kPause;
}

void Tell(World& world, const Occasion&) { world.Tell(MSG_SPECIAL_EVENT_REQ); }
const InCalendar festival{kFestival, {.begin = &Tell, .end = &Tell}};
const InCalendar odd{kBosses, {.begin = &Tell, .end = &Tell}};

const Handler<MSG_SPECIAL_EVENT_REQ> now = [](Player& player) {
    auto& answer = player.Send<MSG_SPECIAL_EVENT_RSP>({});
    if (const auto event = FestivalFor(player)) answer.specialEvent = *event;
};

const BesidesLoot lanterns{[](Player& player, const MsgCombatInitRsp& battle, std::vector<GameThingInfo>& rewards) {
    if (battle.mode != BATTLE_MODE_CAMPAIGN) return;
    Loot loot(static_cast<std::uint64_t>(battle.battleId));
    RollLanterns(player, BeganAt(player), loot);
    rewards.insert(rewards.end(), loot.things.begin(), loot.things.end());
}};

// ---- the bosses

std::vector<GameThingInfo> Cost(const Player&, const MsgCombatInitRsp& battle)
{
    return {{.thing = GameFoodCurrency, .count = bosses.Get(battle.campaignName).foodCost}};
}

ErrorCode Begin(Player& player, const MsgCombatInitReq& request, MsgCombatInitRsp& battle)
{
    const ResEventBossInfo* boss = bosses.Find(request.campaignName);
    if (!boss || !IsOn() || !IsOpen(player, BUILDING_EVENTAREA)) return EVENT_NOT_EXIST;
    if (!Running(kBosses)) return EVENT_NOT_START;
    if (!player.Has({{.thing = GameFoodCurrency, .count = boss->foodCost}})) return NOT_ENOUGH_FOOD;
    battle.scene = boss->sceneName;
    battle.configuredHeros = EnemiesOf(boss->EncounterId(), CampaignDifficultyNormal);
    return battle.configuredHeros.empty() ? INCOMPLETE_CONFIG : NONE;
}

void End(Player&, const MsgCombatInitRsp& battle, const MsgCombatEndReq&, MsgCombatEndRsp& answer)
{
    if (answer.result != CombatResult_Victory) return;
    Loot loot(static_cast<std::uint64_t>(battle.battleId));
    loot.Roll(bosses.Get(battle.campaignName).lootTable);
    answer.rewards = std::move(loot.things);
}

const BattleKind fight{{.mode = BATTLE_MODE_EVENT, .team = BattleTeam_Event, .begin = &Begin, .cost = &Cost, .end = &End}};

} // namespace

void RollLanterns(const Player& player, int at, Loot& loot)
{
    if (IsOn(at) && IsOpen(player, BUILDING_EVENTAREA)) loot.Roll(kFestival);
}

// endTime is the next change, when the client asks again. The festival itself lasts a day from preTime.
std::optional<SpecialEvent> FestivalFor(const Player& player)
{
    const auto day = Running(kFestival);
    if (!day || !IsOpen(player, BUILDING_EVENTAREA)) return {};
    const auto there = Running(kBosses);
    const int opens = day->start + kPause, closes = day->end - kPause;
    const auto ms = [](int second) { return std::int64_t{second} * 1000; };
    SpecialEvent event{.preTime = ms(day->start),
                       .startTime = ms(opens),
                       .eventState = Now() < opens ? PREPARE : START,
                       .eventType = there ? CHALLENGEBOSS : FARMINGFESTIVAL,
                       .eventCurrencyId = "Festival_Lantern",
                       .lootConditions = {{.battleMode = BATTLE_MODE_CAMPAIGN}},
                       .lootTable = kFestival,
                       .showNotice = true};
    if (Now() >= closes) event.url = "Ending_" + std::string(kFestival);
    int change = Now() < closes ? closes : day->end;
    if (there) change = std::min(change, there->end);
    if (const int next = NextStart(kBosses); next > 0) change = std::min(change, next);
    if (Now() >= opens) event.endTime = ms(change);
    if (there)
        for (const ResEventBossInfo& boss : bosses.Rows())
            event.bosses.push_back({.tier = static_cast<int>(event.bosses.size()) + 1, .bossName = boss.name});
    return event;
}

} // namespace kelmor::practice
