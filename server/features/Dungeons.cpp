#include "collection/items/ItemDef.h"
#include "config/Days.h"
#include "engine/Find.h"
#include "modes/campaign/CampaignRows.h"
#include "modes/dungeons/DungeonRows.h"
#include "modes/dungeons/RealmRows.h"
#include "server/Battles.h"
#include "server/BestFights.h"
#include "server/Challenges.h"
#include "server/Deeds.h"
#include "server/Handler.h"
#include "server/Loot.h"
#include "server/Sheet.h"
#include "server/Time.h"
#include "server/Visitors.h"
#include "server/features/Merchants.h"

// Dungeons: their enemies, the rewards for each quarter of the fight, and those that goblins open on the campaign's map.
namespace kelmor::practice
{

namespace
{

const ServerSheet<ResDungeonDef> defs{"DungeonDef", &DescribeDungeon};
const ServerSheet<ResDungeonTier> tiers{"DungeonTierDef", &DescribeDungeonTier};
const ServerSheet<ResDungeonStage> stages{"DungeonStageDef", &DescribeDungeonStage};
const ServerSheet<RandomDungeonTier> randomTiers{"RandomDungeonTier", &DescribeRandomDungeonTier};
const ServerSetting<int> kBonus{"ROLGemBonus", 0}, kRandomSeconds{"RandomDungeonSeconds", 1800},
    kRandomFood{"RandomDungeonFood", 0}, kRandomGold{"RandomDungeonGold", 0}, kTimeBonus{"RandomDungeonTimeBonus", 0};
constexpr int kQuarters = 4;

bool IsOpen(const Player& player, const ResDungeonDef& def)
{
    return std::ranges::all_of(def.preCampaignsOverride, [&](const std::string& node) { return HasWon(player, node); });
}

const Dungeon* Find(const Player& player, std::string_view id)
{
    const auto& all = player.Get<MSG_PLAYER_DATA_RSP>().dungeons;
    return FindIn(all, id, &Dungeon::defId);
}

int CostOf(const Player& player, const Dungeon& dungeon, int at = Now())
{
    const auto open = std::ranges::count_if(defs, [&](const ResDungeonDef& def) { return IsOpen(player, def); });
    return DungeonCost(tiers.Get(std::string(dungeon.defId), int(dungeon.tier)), DungeonDay(DaysOf(player, at), dungeon),
                       static_cast<int>(open));
}

const Handler<MSG_DUNGEON_QUERY_REQ> query = [](Player& player, const MsgDungeonQueryReq& request) {
    for (const auto& id : request.open) {
        const ResDungeonDef* def = defs.Find(std::string(id));
        if (!def || !IsOpen(player, *def)) return player.Refuse(DUNGEON_NOT_UNLOCKED);
        if (!Find(player, id))
            player.Change<MSG_PLAYER_DATA_RSP>().dungeons.push_back({.defId = id, .tier = 1, .stage = 0, .tryTime = 0});
    }
    player.Send<MSG_DUNGEON_NTY>({.dungeons = player.Get<MSG_PLAYER_DATA_RSP>().dungeons});
};

std::vector<BattleHero> UnitsOf(const std::string& encounter) { return EnemiesOf(encounter, CampaignDifficultyNormal); }
std::vector<MemHero> TeamFor(const Player& player, const MsgCombatInitReq& request)
{
    return TeamOf(player, BattleTeam_Dungeon, request.dungeonId);
}

ErrorCode Fill(MsgCombatInitRsp& battle, const std::string& realmId)
{
    const RealmRow* realm = FindRealm<ServerSheet>(realmId);
    if (!realm) return DUNGEON_TIER_NOT_EXIST;
    battle.realmId = realmId;
    battle.scene = realm->scene;
    battle.configuredHeros = EnemiesIn(*realm, &UnitsOf);
    return battle.configuredHeros.empty() ? INCOMPLETE_CONFIG : NONE;
}

// ---- a dungeon's own fight

std::vector<GameThingInfo> Cost(const Player& player, const MsgCombatInitRsp&)
{
    const Dungeon* dungeon = Find(player, player.Get<MSG_COMBAT_INIT_REQ>().dungeonId);
    const int food = dungeon ? CostOf(player, *dungeon) : 0;
    return food > 0 ? std::vector<GameThingInfo>{{.thing = GameFoodCurrency, .count = food}} : std::vector<GameThingInfo>();
}

ErrorCode Begin(Player& player, const MsgCombatInitReq& request, MsgCombatInitRsp& battle)
{
    const Dungeon* dungeon = Find(player, request.dungeonId);
    if (!dungeon) return DUNGEON_NOT_UNLOCKED;
    if (!player.Has({{.thing = GameFoodCurrency, .count = CostOf(player, *dungeon)}})) return NOT_ENOUGH_FOOD;
    battle.shareDescId = std::string(dungeon->defId) + ';' + std::to_string(int(dungeon->tier));
    return Fill(battle, tiers.Get(std::string(dungeon->defId), int(dungeon->tier)).realmId);
}

void End(Player& player, const MsgCombatInitRsp& battle, const MsgCombatEndReq& report, MsgCombatEndRsp& answer)
{
    const Dungeon* known = Find(player, player.Get<MSG_COMBAT_INIT_REQ>().dungeonId);
    if (!known) return;
    Dungeon dungeon = *known;
    const int began = BeganAt(player);
    const DungeonDay today(DaysOf(player, began), dungeon);
    const ResDungeonTier& tier = tiers.Get(std::string(dungeon.defId), int(dungeon.tier));
    const bool isWon = answer.result == CombatResult_Victory;
    const float progress = isWon ? 1 : std::clamp<float>(report.progress, 0, 0.99f);
    const int reached = std::min(static_cast<int>(progress * kQuarters), tier.stageCount);
    answer.realmResult = CombatRealmResult{.dungeonDefId = dungeon.defId,
                                           .tier = dungeon.tier,
                                           .stage = reached,
                                           .previousStage = dungeon.stage,
                                           .progress = progress,
                                           .maxProgress = std::max<float>(progress, dungeon.realmProgress)};
    Loot loot(static_cast<std::uint64_t>(battle.battleId));
    const int bonus = tier.IsFreeDay(today.weekday) ? std::max<int>(kBonus, 1) : 1;
    for (int stage = 1; stage <= reached; ++stage) {
        const ResDungeonStage& chest = stages.Get(std::string(dungeon.defId), int(dungeon.tier), stage);
        if (const auto thing = Parse<GameThing>(chest.reward1Type)) loot.Add(*thing, chest.reward1Qty * bonus);
        loot.Roll(chest.table);
    }
    answer.rewards = std::move(loot.things);

    if (CostOf(player, dungeon, began) == 0) dungeon.freeUpdateTime = began * 1000LL;
    dungeon.tryTime = today.tries + 1;
    dungeon.time = began * 1000LL;
    dungeon.stage = std::max<int>(dungeon.stage, reached);
    dungeon.realmProgress = answer.realmResult->maxProgress;
    Did(player, {.kind = GAME_EVENT_TYPE_DUNGEON_END_BATTLE, .id = std::string(dungeon.defId), .level = dungeon.tier});
    answer.merchantNotice = isWon && Follow(player, "RoLTriggerMerchant");
    if (isWon) NoteWon(player, std::string(dungeon.defId), dungeon.tier, report.duration, battle.battleId);
    if (isWon && tiers.Find(std::string(dungeon.defId), dungeon.tier + 1)) {
        dungeon.tier += 1;
        dungeon.stage = 0;
        dungeon.realmProgress = 0;
    }
    *std::ranges::find(player.Change<MSG_PLAYER_DATA_RSP>().dungeons, std::string(dungeon.defId), &Dungeon::defId) = dungeon;
    answer.dungeon = std::move(dungeon);
}

const BattleKind fights{{.mode = BATTLE_MODE_DUNGEON,
                         .heroes = &TeamFor,
                         .begin = &Begin,
                         .cost = &Cost,
                         .end = &End,
                         .keepsCost = true,
                         .limited = GameRune}};

// ---- goblins on the road

bool IsThere(const MsgRandomDungeonUpdateRsp& goblins) { return !goblins.id.empty() && goblins.closeTime > NowMilliseconds(); }

bool Appear(Player& player, const ResCampaignInfo& node)
{
    if (IsThere(player.Get<MSG_RANDOM_DUNGEON_UPDATE_RSP>())) return false;
    const auto* tier = FindIn(randomTiers, node.difficulty, &RandomDungeonTier::difficulty);
    if (!tier) return false;
    const std::int64_t now = NowMilliseconds();
    MsgRandomDungeonUpdateRsp goblins{.id = tier->id,
                                      .difficulty = node.difficulty,
                                      .triggerChapter = node.chapter,
                                      .triggerTime = now,
                                      .closeTime = now + std::int64_t{int(kRandomSeconds)} * 1000,
                                      .foodCost = int(kRandomFood)};
    player.Change<MSG_RANDOM_DUNGEON_UPDATE_RSP>() = goblins;
    player.Send<MSG_RANDOM_DUNGEON_UPDATE_RSP>(std::move(goblins));
    return true;
}
const Visitor goblins{Visitor::Goblins, &Appear};
const AtEntry remind{[](Player& player) {
    if (const auto& goblins = player.Get<MSG_RANDOM_DUNGEON_UPDATE_RSP>(); IsThere(goblins))
        player.Send<MSG_RANDOM_DUNGEON_UPDATE_RSP>(goblins);
}};

std::vector<GameThingInfo> RandomCost(const Player& player, const MsgCombatInitRsp&)
{
    return {{.thing = GameFoodCurrency, .count = player.Get<MSG_RANDOM_DUNGEON_UPDATE_RSP>().foodCost}};
}

ErrorCode BeginRandom(Player& player, const MsgCombatInitReq& request, MsgCombatInitRsp& battle)
{
    const auto& open = player.Get<MSG_RANDOM_DUNGEON_UPDATE_RSP>();
    if (!IsThere(open) || open.id != request.dungeonId) return DUNGEON_NOT_TRIGGERED;
    if (!player.Has(RandomCost(player, battle))) return NOT_ENOUGH_FOOD;
    return Fill(battle, randomTiers.Get(std::string(open.id), CampaignDifficulty(open.difficulty)).realmId);
}

void EndRandom(Player& player, const MsgCombatInitRsp& battle, const MsgCombatEndReq& report, MsgCombatEndRsp& answer)
{
    const MsgRandomDungeonUpdateRsp open = std::exchange(player.Change<MSG_RANDOM_DUNGEON_UPDATE_RSP>(), {});
    const RealmRow* realm = FindRealm<ServerSheet>(std::string(battle.realmId));
    const bool isWon = answer.result == CombatResult_Victory;
    const float progress = isWon ? 1 : std::clamp<float>(report.progress, 0, 0.99f);
    const int left = isWon && realm ? std::max(static_cast<int>(realm->duration) - report.duration, 0) : 0;
    const int bonus = left * kTimeBonus;
    answer.randomDungeonResult = CombatRandomDungeonResult{
        .dungeonDefId = open.id, .difficulty = open.difficulty, .progress = progress, .timeBonusGold = bonus};
    Loot loot(static_cast<std::uint64_t>(battle.battleId));
    loot.Add(GameGoldCurrency,
             static_cast<int>(static_cast<float>(kRandomGold * std::max<int>(open.triggerChapter, 1)) * progress) + bonus);
    loot.Roll(std::string(open.id), static_cast<int>(progress * kQuarters));
    answer.rewards = std::move(loot.things);
}

const BattleKind randomFights{{.mode = BATTLE_MODE_RANDOM_DUNGEON,
                               .heroes = &TeamFor,
                               .begin = &BeginRandom,
                               .cost = &RandomCost,
                               .end = &EndRandom,
                               .keepsCost = true,
                               .limited = GameRune}};

} // namespace

} // namespace kelmor::practice
