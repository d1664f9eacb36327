#include "server/features/Campaign.h"

#include "engine/Find.h"
#include "engine/Text.h"
#include "modes/campaign/CampaignNodes.h"
#include "player/Stars.h"
#include "proto/player.pb.h"
#include "server/Battles.h"
#include "server/Command.h"
#include "server/Deeds.h"
#include "server/Handler.h"
#include "server/Loot.h"
#include "server/Sheet.h"
#include "server/Time.h"
#include "server/Visitors.h"
#include "server/features/Festival.h"
#include "server/features/Troops.h"

// The campaign: the enemies of nodes, rewards and sweeps.
namespace kelmor::practice
{

namespace
{

template <CampaignDifficulty difficulty>
const ServerSheet<ResCampaignInfo> rows{"CampaignInfo", &DescribeNode<difficulty>};
const FromSheets<CampaignNodes> nodes{[] {
    return CampaignNodes(rows<CampaignDifficultyNormal>.Rows(), rows<CampaignDifficultyElite>.Rows(),
                         rows<CampaignDifficultyHell>.Rows());
}};
const ServerSheet<ResChapterInfo> chapters{"CampaignChapterInfo", &DescribeChapter};

// The columns of the sheet that only the server reads.
struct Spoils
{
    std::string name, scene;
    int exp = 0, gold = 0, mana = 0;
};
const ServerSheet<Spoils> spoils{"CampaignInfo", [](Columns<Spoils>& column) {
                                     column("Name", &Spoils::name).Key();
                                     column("Scene", &Spoils::scene);
                                     column("Player Xp", &Spoils::exp);
                                     column("Gold", &Spoils::gold);
                                     column("Mana", &Spoils::mana);
                                 }};
const ServerSetting<int> kElitePercent{"CampaignElitePercent", 100}, kHellPercent{"CampaignHellPercent", 100};
const ServerSetting<std::string> kRaidTicket{"Raid Ticket Item", ""}, kChallengeTicket{"Challenge Ticket Item", ""};

CampaignRecord RecordOfNode(const Player& player, const std::string& node)
{
    const auto& history = player.Get<MSG_PLAYER_DATA_RSP>().campaignHistory;
    const auto* known = FindIn(history, node, &CampaignRecord::name);
    if (!known) return {.name = node};
    CampaignRecord record = *known;
    if (!DaysOf(player).IsToday(record.time / 1000)) record.playCount = 0;
    return record;
}

void Put(Player& player, const CampaignRecord& record)
{
    auto& history = player.Change<MSG_PLAYER_DATA_RSP>().campaignHistory;
    auto* known = FindIn(history, record.name, &CampaignRecord::name);
    (known ? *known : history.emplace_back()) = record;
}

// ---- ambushes on the campaign's map, as strong as the node's enemies

struct Challenge
{
    const char *id, *loot; // whichever of it the player chooses
};
constexpr std::array kChallenges{Challenge{"Ambush", "Stones_C1"}, Challenge{"Poachers", "Stones_C2"},
                                 Challenge{"Deserters", "Stones_C3"}};
const ServerSetting<int> kChallengeSeconds{"RandomChallengeSeconds", 3600};
constexpr int kChallengeFood = 6, kChallengeGold = 300, kChoices = 3;

std::vector<BattleHero> ChallengersOf(std::string_view id, const std::vector<DailyChallengeHeroDifference>& as = {})
{
    return EnemiesOf("RandomChallenge_" + std::string(id), CampaignDifficultyNormal, as);
}

bool OfferChallenge(Player& player, const ResCampaignInfo& node)
{
    const auto& last = player.Get<MSG_RANDOM_CHALLENGE_RSP>().info;
    if (last.Has() && last->endTime > NowMilliseconds()) return false;
    const std::size_t chapter = static_cast<std::size_t>(node.chapter);
    if (chapter < 1 || chapter > kChallenges.size()) return false;
    const Challenge& challenge = kChallenges[chapter - 1];
    const MemHero usual = EnemiesOf(node.name, node.difficulty).front().memHero;
    RandomChallengeInfo info{.challengeId = challenge.id,
                             .remainingTime = std::int64_t(int(kChallengeSeconds)),
                             .loot = challenge.loot,
                             .foodCost = kChallengeFood,
                             .chapter = node.chapter,
                             .icon = "icon_fight",
                             .endTime = NowMilliseconds() + std::int64_t(int(kChallengeSeconds)) * 1000,
                             .normalLoot = node.baseLootTable,
                             .goldReward = kChallengeGold * node.chapter};
    info.heroes.assign(ChallengersOf(challenge.id).size(),
                       {.level = usual.level, .color = usual.colorRank, .star = usual.star});
    info.power = PowerOf(ChallengersOf(challenge.id, info.heroes));
    player.Change<MSG_RANDOM_CHALLENGE_RSP>().info = info;
    player.Send<MSG_RANDOM_CHALLENGE_RSP>({.info = std::move(info), .sendMessage = true});
    return true;
}
const Visitor ambush{Visitor::Ambush, &OfferChallenge};
const AtEntry remind{[](Player& player) {
    if (const auto& info = player.Get<MSG_RANDOM_CHALLENGE_RSP>().info; info.Has() && info->endTime > NowMilliseconds())
        player.Send<MSG_RANDOM_CHALLENGE_RSP>({.info = info});
}};

std::vector<GameThingInfo> CostOfChallenge(const Player& player, const MsgCombatInitRsp&)
{
    return {{.thing = GameFoodCurrency, .count = player.Get<MSG_RANDOM_CHALLENGE_RSP>().info->foodCost}};
}

ErrorCode BeginChallenge(Player& player, const MsgCombatInitReq& request, MsgCombatInitRsp& battle)
{
    const auto& offered = player.Get<MSG_RANDOM_CHALLENGE_RSP>().info;
    if (!offered.Has() || offered->challengeId != request.campaignName || offered->endTime <= NowMilliseconds())
        return RANDOM_CHALLENGE_NOT_EXIST;
    if (!player.Has(CostOfChallenge(player, battle))) return NOT_ENOUGH_FOOD;
    battle.scene = spoils.Get("C" + std::to_string(int(offered->chapter)) + "_E1").scene;
    battle.configuredHeros = ChallengersOf(offered->challengeId, offered->heroes);
    return NONE;
}

void EndChallenge(Player& player, const MsgCombatInitRsp& battle, const MsgCombatEndReq& report, MsgCombatEndRsp& answer)
{
    int damage = 0;
    for (const CombatHeroStatus& status : report.heroStatus)
        if (status.ownedBy == TEAM_ENEMY) damage += std::max<int>(status.causalty, 0);
    RandomChallengeInfo info = player.Get<MSG_RANDOM_CHALLENGE_RSP>().info;
    auto& result = answer.randomChallengeCampaignResult.Make();
    if (answer.result == CombatResult_Victory) {
        Loot loot(static_cast<std::uint64_t>(battle.battleId));
        loot.Add(GameGoldCurrency, info.goldReward);
        loot.Roll(std::string(info.normalLoot), 2);
        answer.rewards = std::exchange(loot.things, {});
        loot.Offer(std::string(info.loot), kChoices);
        result.progress = result.progressInc = 10000; // all of it
        result.damageDealt = damage;
        result.lootDrops = std::move(loot.things);
        info.endTime = NowMilliseconds();
        player.Change<MSG_RANDOM_CHALLENGE_RSP>().info = info;
        player.Send<MSG_RANDOM_CHALLENGE_RSP>({.info = std::move(info)});
    }
    player.Change<MSG_COMBAT_END_RSP>().randomChallengeCampaignResult = result; // what may still be chosen from
}
const BattleKind challenge{{.mode = BATTLE_MODE_RANDOM_CHALLENGE,
                            .team = BattleTeam_RandomChallenge,
                            .begin = &BeginChallenge,
                            .cost = &CostOfChallenge,
                            .end = &EndChallenge}};

const Handler<MSG_RANDOM_CHALLENGE_LOOT_REQUEST_REQ> choose =
    [](Player& player, const RecordOf<MSG_RANDOM_CHALLENGE_LOOT_REQUEST_REQ>& request) {
        auto& drops = player.Change<MSG_COMBAT_END_RSP>().randomChallengeCampaignResult.Make().lootDrops;
        if (!TakeOne(player, drops, request.loot)) player.Refuse(RANDOM_CHALLENGE_NOT_EXIST);
    };

// ---- the campaign

// The rewards of a victory.
void Collect(const ResCampaignInfo& node, Loot& loot)
{
    const int percent = node.difficulty == CampaignDifficultyElite  ? kElitePercent
                        : node.difficulty == CampaignDifficultyHell ? kHellPercent
                                                                    : 100;
    const Spoils& plain = spoils.Get(node.name);
    loot.Add(GameExp, plain.exp * percent / 100);
    loot.Add(GameGoldCurrency, plain.gold * percent / 100);
    loot.Add(GameAbilityCurrency, plain.mana * percent / 100);
    loot.Roll(node.baseLootTable, node.baseLootRolls);
    loot.Roll(node.lootTable);
}

// A defeat is free: try again.
std::vector<GameThingInfo> CostOf(const ResCampaignInfo& node, const CampaignRecord& record)
{
    std::vector<GameThingInfo> cost{{.thing = GameFoodCurrency, .count = node.GetFoodCost(record.playCount)}};
    // In Elite and Hell, each fight at a node that can be repeated costs a ticket.
    if (node.difficulty > CampaignDifficultyNormal && node.rechallenge)
        cost.push_back({.thing = GameItem, .count = 1, .key = kChallengeTicket.Get()});
    return cost;
}

std::vector<GameThingInfo> Cost(const Player& player, const MsgCombatInitRsp& battle)
{
    const ResCampaignInfo* node = nodes->Find(battle.campaignName);
    return node ? CostOf(*node, RecordOfNode(player, node->uniqueName)) : std::vector<GameThingInfo>();
}

ErrorCode Begin(Player& player, const MsgCombatInitReq& request, MsgCombatInitRsp& battle)
{
    const std::string name(request.campaignName);
    const ResCampaignInfo* node = nodes->Find(name);
    if (!node) return CAMPAIGN_NOT_EXIST;
    if (!IsNodeOpen(player, name)) return CAMPAIGN_PRE_NODE_NOT_ALLOW;
    if (player.Get<MSG_PLAYER_DATA_RSP>().level < chapters.Get(node->chapter).minLv) return CAMPAIGN_PLAYER_LV_NOT_ENOUGH;
    const CampaignRecord record = RecordOfNode(player, name);
    if (!node->rechallenge && StarsOf(record.score) == 3) return CAMPAIGN_CANNOT_RECHALLENGE;
    const auto cost = CostOf(*node, record);
    if (!player.Has(cost)) return player.Has({cost.front()}) ? NOT_ENOUGH_ITEM : NOT_ENOUGH_FOOD;
    battle.scene = spoils.Get(node->name).scene;
    battle.configuredHeros = EnemiesOf(node->name, node->difficulty);
    return battle.configuredHeros.empty() ? INCOMPLETE_CONFIG : NONE;
}

void End(Player& player, const MsgCombatInitRsp& battle, const MsgCombatEndReq&, MsgCombatEndRsp& answer)
{
    const ResCampaignInfo* node = nodes->Find(battle.campaignName);
    if (!node) return;
    CampaignRecord record = RecordOfNode(player, node->uniqueName);
    const int stars = StarsOf(answer.score), before = StarsOf(record.score);
    answer.oldStar = before;
    answer.starNum = stars;
    if (answer.result == CombatResult_Victory) {
        Loot loot(static_cast<std::uint64_t>(battle.battleId));
        Collect(*node, loot);
        answer.rewards = std::exchange(loot.things, {});
        if (before == 0) {
            answer.firstTimeVictory = true;
            loot.Roll(node->firstConqueringLoot);
            answer.rewardsFirstConquering = std::exchange(loot.things, {});
        }
        if (before < 3 && stars == 3) {
            loot.Roll(node->fullStarLoot);
            answer.rewardsFullStar = std::move(loot.things);
        }
        GrowCloser(player, answer.resultHeroes);
        ++record.playCount;
        record.score = std::max(record.score, answer.score);
        record.time = NowMilliseconds();
        Put(player, record);
        Did(player, {.kind = GAME_EVENT_TYPE_CAMPAIGN,
                     .id = node->uniqueName,
                     .detail = before == 0 ? kFirstVictory : "",
                     .count = record.score});
        VisitRoad(player, *node, before == 0);
    }
    answer.record = std::move(record);
}

const BattleKind campaign{{.mode = BATTLE_MODE_CAMPAIGN,
                           .team = BattleTeam_Campaign,
                           .begin = &Begin,
                           .cost = &Cost,
                           .end = &End,
                           .limited = GameAbilityCurrency}};

const Handler<MSG_CAMPAIGN_RAID_REQ> sweep = [](Player& player, const MsgCampaignRaidReq& request) {
    const ResCampaignInfo* node = nodes->Find(request.raidCampaign);
    if (!node || request.raidCount < 1 || request.raidCount > kMostSweeps) return player.Refuse(CAMPAIGN_NOT_EXIST);
    CampaignRecord record = RecordOfNode(player, node->uniqueName);
    if (StarsOf(record.score) < 3) return player.Refuse(CAMPAIGN_RECORD_NOT_SUPPORT_RAID);
    if (!node->rechallenge) return player.Refuse(CAMPAIGN_NOT_SUPPORT_RAID);
    std::vector<GameThingInfo> cost{{.thing = GameItem, .count = request.raidCount, .key = kRaidTicket.Get()}};
    for (int i = 0; i < request.raidCount; ++i, ++record.playCount) {
        const auto one = CostOf(*node, record);
        cost.insert(cost.end(), one.begin(), one.end());
    }
    if (!player.Take(cost)) return player.Refuse(NOT_ENOUGH_ITEM);
    record.time = NowMilliseconds();
    Put(player, record);
    // The client has to know how often it was played today: that makes the next prices.
    player.Send<MSG_PVE_REFRESH_NTY>({.update = record});
    Loot loot(static_cast<std::uint64_t>(record.time));
    for (int i = 0; i < request.raidCount; ++i) {
        Collect(*node, loot);
        RollLanterns(player, Now(), loot);
    }
    DropIfFull(player, GameAbilityCurrency, {&loot.things});
    player.Send<MSG_CAMPAIGN_RAID_RSP>({.rewards = loot.things});
    player.Give(loot.things);
    Did(player, {.kind = GAME_EVENT_TYPE_CAMPAIGN_RAID, .id = node->uniqueName, .count = 1}); // one for each request
    for (int i = 0; i < request.raidCount; ++i) VisitRoad(player, *node, false);
};

const Command win{
    "win", "chapter, all, or C2_E3_Normal: won with three stars, and all that stands before it",
    [](Player& player, const std::string& words) {
        std::vector<const ResCampaignInfo*> road;
        for (const CampaignDifficulty difficulty : {CampaignDifficultyNormal, CampaignDifficultyElite, CampaignDifficultyHell})
            for (const ResChapterInfo& chapter : chapters) {
                const auto stretch = nodes->Of(chapter.chapter, difficulty);
                road.insert(road.end(), stretch.begin(), stretch.end());
            }
        const std::string wanted(Trim(words));
        auto end = road.end();
        if (wanted == "chapter") { // the one that the player has reached
            const auto next = std::ranges::find_if(
                road, [&](const ResCampaignInfo* node) { return RecordOfNode(player, node->uniqueName).score == 0; });
            end = std::find_if(next, end, [&](const ResCampaignInfo* node) { return node->chapter != (*next)->chapter; });
        } else if (wanted != "all") {
            end = std::ranges::find_if(
                road, [&](const ResCampaignInfo* node) { return EqualsIgnoringCase(node->uniqueName, wanted); });
            if (end == road.end()) return "Invalid: there is no node \"" + wanted + '"';
            ++end;
        }
        for (auto node = road.begin(); node != end; ++node) {
            CampaignRecord record = RecordOfNode(player, (*node)->uniqueName);
            if (StarsOf(record.score) == 3) continue;
            const bool isFirst = record.score == 0;
            record.score = 90;
            record.time = NowMilliseconds();
            Put(player, record);
            Did(player, {.kind = GAME_EVENT_TYPE_CAMPAIGN,
                         .id = (*node)->uniqueName,
                         .detail = isFirst ? kFirstVictory : "",
                         .count = record.score});
        }
        return "Won up to " + (*std::prev(end))->uniqueName;
    }};

const Command visitor{"visitor", "Ambush, Treasure, Trader, Goblins or MiniBoss: stops where the player won last",
                      [](Player& player, const std::string& words) {
                          const auto& history = player.Get<MSG_PLAYER_DATA_RSP>().campaignHistory;
                          const auto last = std::ranges::max_element(history, {}, &CampaignRecord::time);
                          const ResCampaignInfo* node = last == history.end() ? nullptr : nodes->Find(last->name);
                          const bool comes = node && VisitRoad(player, *node, Trim(words));
                          return comes ? "Waits in chapter " + std::to_string(node->chapter)
                                       : std::string("Invalid: can't come");
                      }};

} // namespace

bool IsNodeOpen(const Player& player, const std::string& node)
{
    return nodes->IsOpen(node, [&](const std::string& before) { return RecordOfNode(player, before).score > 0; });
}

} // namespace kelmor::practice
