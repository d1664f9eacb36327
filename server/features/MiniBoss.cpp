#include "collection/troops/TroopIds.h"
#include "engine/Find.h"
#include "modes/campaign/CampaignRows.h"
#include "proto/alliance.pb.h"
#include "proto/practice.pb.h"
#include "server/Alliances.h"
#include "server/Battles.h"
#include "server/Calendar.h"
#include "server/Challenges.h"
#include "server/Deeds.h"
#include "server/Handler.h"
#include "server/Loot.h"
#include "server/People.h"
#include "server/Residents.h"
#include "server/Sheet.h"
#include "server/Time.h"
#include "server/Visitors.h"
#include "server/World.h"

// A boss in three forms that stays on the campaign map for half an hour. Heroes that have fought it can't fight it again. On
// the days of the small event, victories also bring points.
namespace kelmor::practice
{

namespace
{

const ServerSheet<ResMiniBossInfo> faces{"MiniBossInfo", &DescribeMiniBoss};
const ServerSetting<int> kSeconds{"MiniBossSeconds", 1800};
constexpr std::array kIds{"Plate", "Hymn", "Ember"};
constexpr std::array kDifficulties{CampaignDifficultyNormal, CampaignDifficultyElite, CampaignDifficultyHell};
constexpr int kLevelsAFace = 2;
constexpr std::array kPhases{0, 12, 18, 21}; // the hours in which they begin
constexpr const char* kEvent = "MiniEvent";

const ResMiniBossInfo* FaceOf(std::string_view id)
{
    const auto found = std::ranges::find(kIds, id);
    if (found == kIds.end()) return nullptr;
    return faces.Find(std::string(id), EnumName(kDifficulties[static_cast<std::size_t>(found - kIds.begin())]));
}
std::size_t PlaceOf(std::string_view id) { return static_cast<std::size_t>(std::ranges::find(kIds, id) - kIds.begin()); }

std::vector<BattleHero> EnemiesFor(const Player& player, std::size_t face)
{
    const std::string encounter = "MiniBoss_" + std::string(kIds[face]);
    const int level = player.Get<MSG_PLAYER_DATA_RSP>().level + kLevelsAFace * (static_cast<int>(face) - 1);
    return EnemiesOf(encounter, CampaignDifficultyNormal, AllAs(EnemiesOf(encounter, CampaignDifficultyNormal).size(), level));
}

MiniBossData DataOf(const Player& player)
{
    const Dares& state = player.World().Get<Dares>(player.Id());
    MiniBossData data{.contribution = state.miniPoints, .miniBossState = state.miniBeaten};
    if (state.miniBoss.Has()) {
        MiniBoss boss = *state.miniBoss;
        boss.remainingTime = std::max<std::int64_t>(boss.endTime - NowMilliseconds(), 0);
        const std::array heroes{&data.normalHeroes, &data.eliteHeroes, &data.hellHeroes};
        const std::array powers{&boss.normalPower, &boss.elitePower, &boss.hellPower};
        for (std::size_t face = 0; face < kIds.size(); ++face) {
            const auto enemies = EnemiesFor(player, face);
            for (const BattleHero& enemy : enemies)
                heroes[face]->push_back(
                    {.level = enemy.memHero->level, .color = enemy.memHero->colorRank, .star = enemy.memHero->star});
            *powers[face] = PowerOf(enemies);
        }
        data.currentMiniBoss = std::move(boss);
    }
    if (const auto event = Running(kEvent)) {
        const int hour = (Now() - event->start) / 3600;
        const auto next = std::ranges::upper_bound(kPhases, hour);
        data.enableMiniEvent = true;
        data.startTime = event->start;
        data.currentPhase = next - kPhases.begin();
        const int end = next == kPhases.end() ? event->end : event->start + *next * 3600;
        data.currentPhaseEndTime = std::int64_t{end - Now()} * 1000;
    }
    return data;
}

void Tell(Player& player, bool isNews)
{
    player.Send<MSG_MINI_EVENT_RSP>({.data = DataOf(player), .enableCenterMessage = isNews});
}

const AtEntry atEntry{[](Player& player) {
    if (player.World().Get<Dares>(player.Id()).miniBoss.Has() || Running(kEvent)) Tell(player, false);
}};
const Handler<MSG_MINI_EVENT_REQ> all = [](Player& player) { Tell(player, false); };
const Counter rises{[](Player& player, const Happening& deed) { // the boss grows with the player
    if (deed.kind == GAME_EVENT_TYPE_PLAYERLEVEL && player.World().Get<Dares>(player.Id()).miniBoss.Has())
        player.TellLater(MSG_MINI_EVENT_REQ);
}};
const Handler<MSG_MINI_EVENT_UPDATE_REQ> points = [](Player& player) {
    const MiniBossData data = DataOf(player);
    player.Send<MSG_MINI_EVENT_UPDATE_RSP>({.point = data.contribution, .phase = data.currentPhase});
};
const Handler<MSG_MINI_EVENT_POINT_REQ> members = [](Player& player) {
    MsgMiniEventPointRsp answer;
    const StandingAlliance* alliance = AllianceOf(player);
    for (const Player* one : alliance ? MembersOf(player.World(), *alliance) : std::vector{&player})
        answer.memInfo.push_back({.memberInfo = CardOf(*one),
                                  .point = IsPlayed(*one) ? player.World().Get<Dares>(one->Id()).miniPoints.Get()
                                                          : std::int64_t{20} * one->Get<MSG_PLAYER_DATA_RSP>().level});
    player.Send<MSG_MINI_EVENT_POINT_RSP>(std::move(answer));
};
void TellAll(World& world, const Occasion&) { world.Tell(MSG_MINI_EVENT_REQ); }
void BeginAnew(World& world, const Occasion& now)
{
    for (const std::string& player : world.Names<Dares>()) world.Change<Dares>(player).miniPoints = 0; // of the last event
    TellAll(world, now);
}
const InCalendar event{kEvent, {.begin = &BeginAnew, .step = &TellAll, .end = &TellAll}};

const Visitor boss{Visitor::MiniBoss, [](Player& player, const ResCampaignInfo& node) {
                       Dares& state = player.World().Change<Dares>(player.Id());
                       if (state.miniBoss.Has() && state.miniBoss->endTime > NowMilliseconds()) return false;
                       state.miniBeaten.assign(kIds.size(), false);
                       state.miniBoss = MiniBoss{.miniBossId = kIds[0],
                                                 .endTime = NowMilliseconds() + std::int64_t{kSeconds} * 1000,
                                                 .chapter = node.chapter,
                                                 .secondMiniBossId = kIds[1],
                                                 .thirdMiniBossId = kIds[2]};
                       Tell(player, true);
                       return true;
                   }};

// ---- the fight

std::vector<MemHero> TeamFor(const Player& player, const MsgCombatInitReq&)
{
    std::vector<MemHero> team = TeamOf(player, BattleTeam_MiniBoss);
    const auto& tired = player.World().Get<Dares>(player.Id()).miniBoss->usedHeroId;
    const auto isTired = [&](std::string_view id) { return Contains(tired, id); };
    std::erase_if(team, [&](const MemHero& hero) { return isTired(hero.id); });
    for (MemHero& hero : team)
        if (isTired(TroopIdOf(hero))) hero.troopId = {}; // the usual soldiers come instead
    return team;
}

std::vector<GameThingInfo> Cost(const Player&, const MsgCombatInitRsp& battle)
{
    const ResMiniBossInfo* face = FaceOf(battle.campaignName);
    return {{.thing = GameFoodCurrency, .count = face ? face->foodCost : 0}};
}

ErrorCode Begin(Player& player, const MsgCombatInitReq& request, MsgCombatInitRsp& battle)
{
    const Dares& state = player.World().Get<Dares>(player.Id());
    const ResMiniBossInfo* face = FaceOf(request.campaignName);
    if (!face || !state.miniBoss.Has() || state.miniBoss->endTime <= NowMilliseconds()) return MINI_BOSS_NOT_EXIST;
    const std::size_t place = PlaceOf(request.campaignName);
    if (place < state.miniBeaten.size() && state.miniBeaten[place]) return MINI_BOSS_NOT_EXIST;
    if (!player.Has({{.thing = GameFoodCurrency, .count = face->foodCost}})) return NOT_ENOUGH_FOOD;
    battle.scene = face->sceneName;
    battle.configuredHeros = EnemiesFor(player, place);
    return battle.configuredHeros.empty() ? INCOMPLETE_CONFIG : NONE;
}

void End(Player& player, const MsgCombatInitRsp& battle, const MsgCombatEndReq&, MsgCombatEndRsp& answer)
{
    Dares& state = player.World().Change<Dares>(player.Id());
    const ResMiniBossInfo* face = FaceOf(battle.campaignName);
    if (!face || !state.miniBoss.Has()) return;
    auto& tired = state.miniBoss.Make().usedHeroId;
    for (const MemHero& hero : battle.playerHeroes)
        for (const std::string& unit : {std::string(hero.id), TroopIdOf(hero)}) // the usual soldiers never tire
            if (!unit.empty()) tired.push_back(unit);
    if (answer.result == CombatResult_Victory) {
        const std::size_t place = PlaceOf(battle.campaignName);
        if (place < state.miniBeaten.size()) state.miniBeaten[place] = true;
        if (Running(kEvent, BeganAt(player))) state.miniPoints += face->contributioin;
        Loot loot(static_cast<std::uint64_t>(battle.battleId));
        loot.things = PurseOf("MiniBoss").For(PowerOf(battle.configuredHeros));
        loot.Roll(face->guarteedLootTable);
        if (face->guarteedRollSacale > 1 && loot.things.size() > 2) loot.things.back().count = face->guarteedRollSacale;
        loot.Roll(face->lootTable);
        answer.rewards = std::move(loot.things);
    }
    Tell(player, false);
}
const BattleKind fight{{.mode = BATTLE_MODE_MINIBOSS,
                        .team = BattleTeam_MiniBoss,
                        .heroes = &TeamFor,
                        .begin = &Begin,
                        .cost = &Cost,
                        .end = &End}};

} // namespace

} // namespace kelmor::practice
