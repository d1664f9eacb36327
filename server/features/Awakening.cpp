#include "collection/awakening/AwakeningRows.h"
#include "engine/Find.h"
#include "engine/Text.h"
#include "proto/player.pb.h"
#include "server/Battles.h"
#include "server/Command.h"
#include "server/Deeds.h"
#include "server/Handler.h"
#include "server/Sheet.h"
#include "server/Time.h"
#include "server/features/Heroes.h"

// A hero's awakening: shards make a scroll, a scroll begins a trial, and its bosses keep their wounds from try to try. The
// account keeps the trials as MSG_HERO_AWAKENING_UPDATE_RSP.
namespace kelmor::practice
{

namespace
{

const ServerSheet<ResAwakening> rows{"Awakening", &DescribeAwakening};
const ServerSheet<ResAwakeningInfo> types{"AwakeningInfo", &DescribeAwakeningInfo};
const ServerSheet<ResAwakeningTrial> places{"AwakeningTrial", &DescribeAwakeningTrial};
const ServerSetting<int> kRank{"HeroAwakeningRank", 10}, kStar{"HeroAwakeningStar", 4}, kHours{"AwakeningTrialLastHours", 168};

template <class Test>
const ResAwakening* FindRow(const Test& test)
{
    return FindIn(rows.Rows(), test);
}
const ResAwakening* RowOf(std::string_view awakeningId)
{
    return FindRow([=](const ResAwakening& row) { return row.awakeningId == awakeningId; });
}

bool HasAwakened(const MemHero& hero, std::string_view type) { return Contains(hero.awakening->awakenings, type); }

// The trials that haven't expired, and the one being fought, because a fight that was started in time counts.
std::vector<AwakeningTrial>& TrialsOf(Player& player, std::string_view fought = {})
{
    auto& trials = player.Change<MSG_HERO_AWAKENING_UPDATE_RSP>().trials;
    constexpr std::int64_t kHour = 3600;
    const MsgCombatInitRsp& battle = player.Get<MSG_COMBAT_INIT_RSP>();
    if (IsFighting(player, battle.battleId)) fought = battle.awakeningId;
    std::erase_if(trials, [fought](const AwakeningTrial& trial) {
        return trial.startTime + kHours * kHour <= Now() && trial.awakeningId != fought;
    });
    return trials;
}

// ---- the way to a trial

const Handler<MSG_SHARD_UNLOCK_SCROLL_REQ> unlock = [](Player& player, const MsgUnlockScrollReq& request) {
    const ResAwakening* row = FindRow([&](const ResAwakening& one) {
        return one.heroId == request.shard->heroId && one.awakeningType == request.shard->type;
    });
    if (!row) return player.Refuse(SHARD_UNLOCK_SCROLL_ID_NOT_EXIST);
    const int count = types.Get(row->awakeningType).count;
    if (count < 1) return player.Refuse(SHARD_UNLOCK_COUNT_NOT_EXIST);
    if (!player.Take({{.thing = GameItem, .count = count, .key = row->awakeninScrollShard}}))
        return player.Refuse(SHARD_UNLOCK_NOT_ENOUGH);
    player.Give({{.thing = GameItem, .count = 1, .key = row->awakeningScroll}});
    player.Send<MSG_SHARD_UNLOCK_SCROLL_RSP>({.scroll = row->awakeningScroll});
};

const Handler<MSG_HERO_AWAKENING_START_REQ> start = [](Player& player, const MsgHeroAwakeningStartReq& request) {
    const ResAwakening* row = RowOf(request.awakeningId);
    const ResAwakeningTrial* place = row ? places.Find(row->bossId) : nullptr;
    if (!place) return player.Refuse(AWAKENING_NOT_EXIST);
    const MemHero* hero = FindHero(player, row->heroId);
    if (!hero || hero->state != HERO_STATE_READY || hero->colorRank < kRank || hero->star < kStar)
        return player.Refuse(AWAKENING_HERO_NOT_FOUND);
    if (HasAwakened(*hero, row->awakeningType)) return player.Refuse(AWAKENING_TO_HERO_ALREADY_EXIST);
    const auto isHis = [&](const AwakeningTrial& trial) {
        const ResAwakening* other = RowOf(trial.awakeningId);
        return other && other->heroId == row->heroId;
    };
    if (std::ranges::any_of(TrialsOf(player), isHis)) return player.Refuse(AWAKENING_ALREADY_STARTED);
    if (!player.Take({{.thing = GameItem, .count = 1, .key = row->awakeningScroll}}))
        return player.Refuse(AWAKENING_NOT_ENOUGH_SCROLL);
    AwakeningTrial trial{.awakeningId = row->awakeningId, .startTime = Now()};
    for (const BattleHero& enemy : EnemiesOf(place->EncounterId(), CampaignDifficultyNormal))
        trial.heroes.push_back({.level = enemy.memHero->level, .color = enemy.memHero->colorRank, .star = enemy.memHero->star});
    TrialsOf(player).push_back(std::move(trial));
    player.Send<MSG_HERO_AWAKENING_START_RSP>(player.Get<MSG_HERO_AWAKENING_UPDATE_RSP>());
};

void Tell(Player& player) { player.Send<MSG_HERO_AWAKENING_UPDATE_RSP>({.trials = TrialsOf(player)}); }
const Handler<MSG_HERO_AWAKENING_UPDATE_REQ> refresh = &Tell;

const Handler<MSG_HERO_AWAKENING_SELECT_REQ> select = [](Player& player, const MsgHeroAwakeningSelectNty& request) {
    MemHero* hero = FindHero(player, request.heroId);
    if (!hero || !HasAwakened(*hero, request.selected)) return player.Refuse(AWAKENING_HERO_NOT_FOUND);
    hero->awakening.Make().selected = request.selected;
    player.Send<MSG_HERO_AWAKENING_SELECT_RSP>(request);
};

// ---- its battle

std::vector<GameThingInfo> Cost(const Player& player, const MsgCombatInitRsp& battle)
{
    const auto& trials = player.Get<MSG_HERO_AWAKENING_UPDATE_RSP>().trials;
    const auto* trial = FindIn(trials, battle.awakeningId, &AwakeningTrial::awakeningId);
    const ResAwakening* row = RowOf(battle.awakeningId);
    const int food = row && trial ? places.Get(row->bossId).GetFoodCost(trial->tryCount) : 0;
    return {{.thing = GameFoodCurrency, .count = food}};
}

ErrorCode Begin(Player& player, const MsgCombatInitReq& request, MsgCombatInitRsp& battle)
{
    const auto& trials = TrialsOf(player);
    const auto* trial = FindIn(trials, request.awakeningId, &AwakeningTrial::awakeningId);
    const ResAwakening* row = RowOf(request.awakeningId);
    if (!trial || !row) return AWAKENING_TRIAL_NOT_EXIST;
    if (row->bossId != request.campaignName) return AWAKENING_CAMPAIGN_NOT_MATCH;
    battle.awakeningId = row->awakeningId;
    if (!player.Has(Cost(player, battle))) return NOT_ENOUGH_FOOD;
    const ResAwakeningTrial& place = places.Get(row->bossId);
    battle.scene = place.sceneName;
    battle.configuredHeros = EnemiesOf(place.EncounterId(), CampaignDifficultyNormal);
    for (const AwakeningTrialCasualty& boss : trial->casualities)
        battle.state.push_back(
            {.heroId = boss.heroId, .casualty = boss.casualty, .defeat = boss.defeated, .ownedBy = TEAM_ENEMY});
    return battle.configuredHeros.empty() ? INCOMPLETE_CONFIG : NONE;
}

// Adds what this try has done to the bosses.
CombatAwakeningResult Count(AwakeningTrial& trial, const MsgCombatInitRsp& battle, const MsgCombatEndReq& report)
{
    std::int64_t whole = 0, lost = 0, before = 0;
    for (const BattleHero& enemy : battle.configuredHeros) {
        const auto* status = FindIn(report.heroStatus, [&](const CombatHeroStatus& one) {
            return one.ownedBy == TEAM_ENEMY && one.heroId == enemy.memHero->id;
        });
        if (!enemy.isBoss || !status) continue;
        auto known = std::ranges::find(trial.casualities, status->heroId, &AwakeningTrialCasualty::heroId);
        if (known == trial.casualities.end())
            known = trial.casualities.insert(known, AwakeningTrialCasualty{.heroId = status->heroId});
        before += known->casualty;
        known->casualty = std::max(known->casualty, status->causalty); // wounds remain between two attempts
        known->defeated = status->hp <= 0;
        lost += known->casualty;
        whole += std::int64_t{status->hp} + status->causalty;
    }
    constexpr std::int64_t kComplete = 10000;
    const auto part = [=](std::int64_t health) {
        return static_cast<std::int32_t>(whole < 1 ? 0
                                                   : std::clamp<std::int64_t>(health * kComplete / whole, 0, kComplete - 1));
    };
    return {.progress = part(lost),
            .progressInc = part(lost - before),
            .damageDealt = static_cast<std::int32_t>(std::min<std::int64_t>(lost - before, 1'000'000'000))};
}

// Whether no boss is left. The last hero may have fallen together with the last boss: then the fight was lost, but the trial is
// won.
bool IsWon(const AwakeningTrial& trial, const MsgCombatInitRsp& battle)
{
    const auto stands = [&](const BattleHero& enemy) {
        const auto* boss = FindIn(trial.casualities, enemy.memHero->id, &AwakeningTrialCasualty::heroId);
        return enemy.isBoss && !(boss && boss->defeated);
    };
    return !trial.casualities.empty() && std::ranges::none_of(battle.configuredHeros, stands);
}

void Awaken(Player& player, const ResAwakening& row)
{
    MemHero* hero = FindHero(player, row.heroId);
    if (!hero || HasAwakened(*hero, row.awakeningType)) return;
    AwakeningData& data = hero->awakening.Make();
    data.awakenings.push_back(row.awakeningType);
    data.selected = row.awakeningType;
    player.Send<MSG_HERO_AWAKENING_SUCCESS_RSP>({.heroId = hero->id, .heroData = *hero, .awakeningType = row.awakeningType});
    Did(player, {.kind = GAME_EVENT_TYPE_AWAKENINGHEROS, .id = row.heroId, .detail = row.awakeningType});
}

void End(Player& player, const MsgCombatInitRsp& battle, const MsgCombatEndReq& report, MsgCombatEndRsp& answer)
{
    auto& trials = TrialsOf(player, battle.awakeningId);
    const auto trial = std::ranges::find(trials, battle.awakeningId, &AwakeningTrial::awakeningId);
    const ResAwakening* row = RowOf(battle.awakeningId);
    if (trial == trials.end() || !row) return;
    ++trial->tryCount;
    answer.awakeningResult = Count(*trial, battle, report);
    if (IsWon(*trial, battle)) answer.result = CombatResult_Victory;
    if (answer.result == CombatResult_Victory) {
        answer.awakeningResult.Make().progress = 10000;
        trials.erase(trial);
        Awaken(player, *row);
    }
    Tell(player);
}

const BattleKind trial{{.mode = BATTLE_MODE_AWAKENING,
                        .team = BattleTeam_Awakening,
                        .begin = &Begin,
                        .cost = &Cost,
                        .end = &End,
                        .keepsCost = true}};

const Command unawakened{"unawakened", "HC007: he has never awakened", [](Player& player, const std::string& words) {
                             MemHero* hero = FindHero(player, Trim(words));
                             if (!hero) return std::string("Invalid: nobody of this name");
                             hero->awakening = {};
                             return std::string(hero->id) + " sleeps again";
                         }};

} // namespace

} // namespace kelmor::practice
