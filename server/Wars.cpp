#include "server/Wars.h"

#include "battle/SiegeRows.h"
#include "collection/heroes/HeroRows.h"
#include "collection/towers/TowerRows.h"
#include "engine/Find.h"
#include "engine/Random.h"
#include "proto/player.pb.h"
#include "server/Alliances.h"
#include "server/Battles.h"
#include "server/Calendar.h"
#include "server/Chat.h"
#include "server/Fights.h"
#include "server/Mail.h"
#include "server/Residents.h"
#include "server/Sheet.h"
#include "server/Time.h"

#include <algorithm>
#include <map>

namespace kelmor::practice
{

namespace
{

const ServerSheet<ResAllianceWarNode> nodeRows{"AllianceWar", &DescribeWarNode};
const ServerSheet<ResAllianceWarTier> tierRows{"AllianceWarTier", &DescribeWarTier};
const ServerSheet<SiegeTiersInfo> rewardRows{"AllianceWarTiers", &DescribeSiegeTier, {.repeated = Repeated::Collect}};

const ServerSheet<HeroAbilityUnlockDef> abilitySlots{"AbilityUnlock", &DescribeAbilityUnlock};

const ServerSheet<ResAllianceWarExDefender> towerRows{"AllianceWarExDefenderList", &DescribeWarExDefender};
const ServerSheet<ShootingTowerDef> towerDefs{"ShootingTowerDef", &DescribeTower};

// How strong the members of a simulated alliance are, and its rating.
struct WarTemper
{
    std::string name;
    int percent = 100, rating = 1000;
    bool accepts = false;
};
const ServerSheet<WarTemper> tempers{"PracticeAlliances", [](Columns<WarTemper>& column) {
                                         column("Name", &WarTemper::name).Key();
                                         column("War Percent", &WarTemper::percent);
                                         column("War Rating", &WarTemper::rating);
                                         column("Accepts War", &WarTemper::accepts);
                                     }};

const ServerSetting<int> kPrepare{"AllianceWarPrepareTime", 0}, kLimit{"AllianceWarLimitTime", 0},
    kCap{"AllianceWarTotalVictoryPoints", 0}, kWin{"AllianceWarWinFixedBonus", 0}, kWinMore{"AllianceWarWinBonus", 0},
    kMembers{"AllianceWarActiveMemberRequire", 0}, kDecay{"AllianceWarBuffDecayTime", 900};
const ServerSetting<bool> kOpen{"AllianceWarEnable", false}, kByHand{"AllianceWarTowerManualEnable", false};

constexpr const char* kMap = "Valley";
constexpr std::int64_t kRest = 4 * kWarMinute, kShield = 2 * kWarMinute;
constexpr int kStormsApart = 120;  // seconds between two attacks on players
constexpr int kLongestFight = 600; // seconds
constexpr int kHeldPoints = 5, kMostWalls = 5;
constexpr int kTowers = 140; // % of the defenders' level; makes three heroes with two towers as strong as five attackers
constexpr int kLostCoins = 20;
constexpr int kRatingStep = 20;

std::string NameOf(std::int64_t war) { return std::to_string(war); }

// ---- fighters

struct Height
{
    int level = 1, rank = 1, star = 1;
};

std::vector<MemHero> BestOf(const Player& player, std::size_t most = 5)
{
    std::vector<MemHero> heroes;
    for (const MsgHeroInfo& hero : player.Get<MSG_PLAYER_DATA_RSP>().heroInfo)
        if (hero.heroInfo->state == HERO_STATE_READY) heroes.push_back(hero.heroInfo);
    std::ranges::stable_sort(heroes, std::greater(), [](const MemHero& hero) { return PowerOf(hero); });
    heroes.resize(std::min(heroes.size(), most));
    return heroes;
}

Height HeightOf(const Player& player)
{
    const std::vector<MemHero> heroes = BestOf(player);
    if (heroes.empty()) return {};
    const auto mean = [&](auto of) {
        int sum = 0;
        for (const MemHero& hero : heroes) sum += of(hero);
        return std::max(1, (sum + static_cast<int>(heroes.size()) / 2) / static_cast<int>(heroes.size()));
    };
    return {mean([](const MemHero& hero) { return int(hero.level); }),
            mean([](const MemHero& hero) { return int(hero.colorRank); }),
            mean([](const MemHero& hero) { return int(hero.star); })};
}

void PutAt(MemHero& hero, const Height& height)
{
    hero.level = height.level;
    hero.colorRank = height.rank;
    hero.star = height.star;
    hero.runes.clear();
    hero.awakening = {};
    for (std::int32_t& ability : hero.abilityLevels)
        if (ability > 0) ability = height.level;
    hero.power = PowerOf(hero);
}

// A hero with the level, rank and stars of `height`.
MemHero HeroAt(std::string_view id, const Height& height)
{
    MemHero hero = NewHero(id, height.star);
    while (hero.colorRank < height.rank) Promote(hero, abilitySlots);
    PutAt(hero, height);
    return hero;
}

const WarTemper& TemperOf(const Player& who) { return tempers.Get(std::string(who.Get<MSG_PLAYER_DATA_RSP>().allianceName)); }

// Real players and rivals use their own heroes; residents are adapted to `height`.
std::vector<MemHero> FightersOf(const Height& height, const Player& who)
{
    std::vector<MemHero> heroes = BestOf(who);
    if (!FindResident(who)) return heroes;
    Height own = height;
    own.level = std::max(1, (height.level * TemperOf(who).percent + 50) / 100);
    for (MemHero& hero : heroes) hero = HeroAt(hero.id, own);
    return heroes;
}
Height HeightOf(const StandingWar& war) { return {war.level, war.colorRank, war.star}; }

// Scales the power itself, because a whole level is a big step for beginners.
int StrengthOf(const StandingWar& war, const Player& who)
{
    std::vector<MemHero> heroes = BestOf(who);
    if (!FindResident(who)) return PowerOf(heroes);
    for (MemHero& hero : heroes) hero = HeroAt(hero.id, HeightOf(war));
    return PowerOf(heroes) * TemperOf(who).percent / 100;
}

HeroInfo CardOf(const MemHero& hero, int row, int column)
{
    HeroInfo card = InfoOf(hero);
    card.row = row;
    card.col = column;
    return card;
}

AllianceWarDefenderDetail DetailOf(const Player& who)
{
    const MsgPlayerDataRsp& data = who.Get<MSG_PLAYER_DATA_RSP>();
    return {
        .name = data.name, .rating = data.rating, .power = 0, .portrait = data.portrait, .portraitFrame = data.portraitFrame};
}

// Places the player's best heroes as defenders, one above the other.
void Station(const StandingWar& war, AllianceWarNode& place, const Player& who)
{
    std::vector<MemHero> heroes = FightersOf(HeightOf(war), who);
    heroes.resize(std::min(heroes.size(), static_cast<std::size_t>(TierOf(place).defenseHeroes)));
    DefenderInfo defenders;
    AllianceWarDefenderDetail detail = DetailOf(who);
    int row = 1;
    for (const MemHero& hero : heroes) {
        defenders.heros.push_back({.id = hero.id, .row = row, .column = 0});
        detail.power += detail.heroes.emplace_back(CardOf(hero, row, 0)).power;
        row += 2;
    }
    place.defenderId = who.Id();
    place.defenderInfo = std::move(defenders);
    place.defenderDetail = std::move(detail);
}

// ---- the start of a war

// Adds the guards of a neutral place. They are stronger at higher tiers.
void Guard(const Height& height, AllianceWarNode& place, int tier)
{
    Height own = height;
    own.level = std::max(1, height.level + tier - 4);
    AllianceWarDefenderDetail detail;
    detail.power = 0;
    for (BattleHero& guard : EnemiesOf(place.encounterId, CampaignDifficultyNormal)) {
        MemHero& hero = guard.memHero.Make();
        PutAt(hero, own);
        detail.heroes.push_back(CardOf(hero, guard.row, guard.column));
        detail.power += detail.heroes.back().power;
    }
    place.defenderDetail = std::move(detail);
}

AllianceWarAlliance NewSide(const StandingAlliance& alliance, std::int64_t begin)
{
    return {.allianceId = alliance.detail->allianceId,
            .warPoint = 0,
            .generateTime = begin,
            .name = alliance.detail->name,
            .logo = alliance.detail->logo,
            .genRate = 0,
            .win = false,
            .winBonus = BonusFor(alliance),
            .coreNode = 1};
}

std::vector<const Player*> ByStrength(World& world, const StandingWar& war, const StandingAlliance& alliance)
{
    std::vector<const Player*> members = SimulatedMembersOf(world, alliance);
    std::ranges::stable_sort(members, std::greater(), [&](const Player* member) { return StrengthOf(war, *member); });
    return members;
}

void NotePlayers(World& world, std::int64_t id, const StandingAlliance& ours, const StandingAlliance& theirs)
{
    for (AllianceSeat& seat : ChangeAlliance(world, ours.detail->allianceId).seats) {
        constexpr std::size_t kKept = 10;
        seat.service.push_back({.war = id, .opponent = theirs.detail->name, .points = 0, .defensePoints = 0, .attacks = 0});
        if (seat.service.size() > kKept) seat.service.erase(seat.service.begin());
    }
}

WarService* ServiceOf(StandingAlliance& alliance, std::string_view userId, std::int64_t war)
{
    for (AllianceSeat& seat : alliance.seats)
        if (seat.userId == userId && !seat.service.empty() && seat.service.back().war == war) return &seat.service.back();
    return nullptr;
}

std::int64_t NumberOf(World& world, const StandingWar& war)
{
    for (const AllianceWarAlliance& side : war.detail->alliances) // one of them may have been dissolved
        if (const StandingAlliance* alliance = FindAlliance(world, side.allianceId)) return alliance->war;
    return 0;
}

void TellBoth(World& world, const StandingWar& war)
{
    for (const AllianceWarAlliance& side : war.detail->alliances)
        if (const StandingAlliance* alliance = FindAlliance(world, side.allianceId))
            for (const MessageId question : {MSG_ALLIANCE_WAR_INFO_REQ, MSG_ALLIANCE_WAR_DETAIL_REQ})
                TellMembers(world, *alliance, question);
}

void TellBothRooms(const StandingWar& war, const std::string& link)
{
    for (const AllianceWarAlliance& side : war.detail->alliances) Chat::Announce(Chat::Alliance(side.allianceId), link);
}

void Announce(const StandingWar& war, std::int64_t id, AllianceWarPhase phase)
{
    const AllianceWarAlliance &first = war.detail->alliances[0], &second = war.detail->alliances[1];
    const std::string link =
        ContructData("alliance_war", {std::to_string(war.detail->state), std::to_string(first.allianceId),
                                      PlainField(first.name), std::to_string(second.allianceId), PlainField(second.name),
                                      std::to_string(id), std::to_string(war.detail->startTime), std::to_string(phase)});
    TellBothRooms(war, link);
}

// Whether an alliance still needs the war for its result and its rest.
bool IsLastWarOfAnybody(World& world, std::int64_t id)
{
    return std::ranges::any_of(world.Get<AllianceBook>().entries,
                               [&](const AllianceEntry& entry) { return FindAlliance(world, entry.id)->war == id; });
}

// ---- the course of a war

// Counts all points, because the side with more of them wins even if both have reached the limit.
void CountUntil(StandingWar& war, std::int64_t now)
{
    for (AllianceWarAlliance& side : war.detail.Make().alliances) {
        const std::int64_t minutes = std::max<std::int64_t>(now - side.generateTime, 0) / kWarMinute;
        side.warPoint = WarPointsAt(side, now, 0);
        side.generateTime += minutes * kWarMinute;
    }
}

// Whether a player has fought in the war or visited one of the alliances meanwhile.
bool IsSeen(World& world, const StandingWar& war)
{
    constexpr std::int64_t kNotedEvery = 600'000; // ms; a visit isn't noted more often
    const std::int64_t id = NumberOf(world, war);
    for (const AllianceWarAlliance& side : war.detail->alliances) {
        const StandingAlliance* alliance = FindAlliance(world, side.allianceId);
        if (alliance && std::ranges::any_of(alliance->seats, [&](const AllianceSeat& seat) {
                return seat.seen * std::int64_t{1000} >= war.detail->startTime - kNotedEvery ||
                       (!seat.service.empty() && seat.service.back().war == id && seat.service.back().attacks > 0);
            }))
            return true;
    }
    return false;
}

void End(World& world, StandingWar& war, std::int64_t now)
{
    CountUntil(war, std::min(now, HoursOf(war).End()));
    AllianceWarDetail& detail = war.detail.Make();
    detail.state = AllianceWarFinished;
    detail.phase = AllianceWarPhaseNone;
    detail.endTime = now;
    war.attacks.clear();
    for (AllianceWarAlliance& side : detail.alliances) side.genRate = 0;
    Announce(war, NumberOf(world, war), AllianceWarPhaseNone);
    // With equal points, the alliance on which war was declared wins.
    const bool firstWins = detail.alliances[0].warPoint > detail.alliances[1].warPoint;
    detail.alliances[0].win = firstWins;
    detail.alliances[1].win = !firstWins;
    const bool counts = IsSeen(world, war); // otherwise the ratings would run away while no player is there
    for (std::size_t i = 0; i < 2; ++i) {
        const AllianceWarAlliance &side = detail.alliances[i], &other = detail.alliances[1 - i];
        if (!FindAlliance(world, side.allianceId)) continue;
        StandingAlliance& alliance = ChangeAlliance(world, side.allianceId);
        if (counts) alliance.warRating = std::max(alliance.warRating + (side.win ? kRatingStep : -kRatingStep), 0);
        Chat::LetTalk(Chat::Alliance(side.allianceId), MembersOf(world, alliance), side.win ? "WarWon" : "WarLost", 4);
        for (Player* member : MembersOf(world, alliance)) {
            if (!IsPlayed(*member)) continue;
            member->Change<MSG_PLAYER_DATA_RSP>().allainceWarStart = false;
            const WarService* service = ServiceOf(alliance, member->Id(), alliance.war);
            if (!service || service->attacks + service->points + service->defensePoints == 0)
                continue; // the member took no part
            Post(*member, {.senderId = std::to_string(GAMEADMIN_ALLIANCE),
                           .title = side.win ? "MAIL/WAR_WON" : "MAIL/WAR_LOST",
                           .text = (side.win ? "MAIL/WAR_WON_TEXT#" : "MAIL/WAR_LOST_TEXT#") + PlainField(other.name),
                           .attachments = {{.thing = GameAllianceCurrency, .count = side.win ? CoinsFor(other) : kLostCoins}}});
        }
    }
    TellBoth(world, war);
}

// The strength of a place's defenders; 0 if they have left.
int StrengthAt(World& world, const StandingWar& war, const AllianceWarNode& place)
{
    const int tier = nodeRows.Get(kMap, std::string(place.node)).tier;
    const Height height = HeightOf(war);
    if (place.state == AllianceWarNodeNeutral) {
        constexpr int kTeam = 5;
        return kTeam * PowerOf(HeroAt("HC001", height)) * (86 + 4 * tier) / 100;
    }
    const Player* defender = world.Find(std::string(place.defenderId));
    if (!defender || place.defenderInfo->heros.empty()) return 0;
    const int walls = place.guardAbilities.empty() ? 0 : place.guardAbilities.front().level.Get();
    return StrengthOf(war, *defender) * (88 + 4 * tier + 2 * walls) / 100;
}

// Whether an attack succeeds. Attacks on real players are simulated as real fights.
bool IsStormed(World& world, const StandingWar& war, const AllianceWarNode& place, const Player& attacker)
{
    Player* defender = world.Find(std::string(place.defenderId));
    if (!defender || !IsPlayed(*defender) || place.defenderInfo->heros.empty()) {
        const float chance = Chance(Now() / 60, static_cast<int>(place.node.size()) + place.pointSlot * 7, 71);
        // The difference in strength is reduced, because otherwise the stronger side would win everything within twenty fights.
        constexpr int kCounts = 30; // %
        const int own = StrengthOf(war, attacker);
        return Beats(own, own + (StrengthAt(world, war, place) - own) * kCounts / 100, chance);
    }
    const auto end = FightOut(*defender, {.mode = BATTLE_MODE_ALLIANCE_WAR,
                                          .opponentUserId = defender->Id(),
                                          .playerHeroes = FightersOf(HeightOf(war), attacker),
                                          .scene = TierOf(place).scene,
                                          .configuredHeros = WhoStandsAt(world, war, place),
                                          .opponentCmdHeroId = place.defenderInfo->teamCmdHeroId});
    return end && end->result == CombatResult_Victory;
}

// Reduces the walls that places have gained by successful defences.
void Crumble(StandingWar& war)
{
    const std::int64_t period = kDecay * std::int64_t{1000};
    for (AllianceWarNode& place : war.detail.Make().nodes) {
        const std::int64_t age = NowMilliseconds() - place.capturedTime;
        if (place.guardAbilities.empty() || age / period == (age - kWarMinute) / period) continue;
        AbilityInfo& walls = place.guardAbilities.front();
        walls.level -= 1;
        if (walls.level < 1) place.guardAbilities.clear();
    }
}

// Carries out the attacks that were started a minute ago.
void Arrive(World& world, StandingWar& war)
{
    const std::vector<WarAttack> attacks = war.attacks;
    // Also removes fights that can't be finished any more because the player has closed the game.
    std::erase_if(war.attacks,
                  [](const WarAttack& attack) { return attack.battleId < 1 || attack.since + kLongestFight < Now(); });
    for (const WarAttack& attack : attacks) {
        Player* who = attack.battleId < 1 ? world.Find(std::string(attack.userId)) : nullptr;
        AllianceWarNode* place = FindPlace(war, attack.node);
        const std::int64_t own = who ? who->Get<MSG_PLAYER_DATA_RSP>().allianceId.Get() : 0;
        if (!place || !SideOf(war, own) || IsShielded(*place) || place->ownerId == own) continue;
        if (IsStormed(world, war, *place, *who)) {
            Take(war, *place, *who);
            Station(war, *place, *who);
        } else {
            Hold(war, *place, world);
        }
    }
}

// One member of each side starts an attack on the weakest place. Places of real players are attacked less often.
void SetOut(World& world, StandingWar& war)
{
    const auto isPlayers = [&](const AllianceWarNode& place) {
        const Player* defender = world.Find(std::string(place.defenderId));
        return defender && IsPlayed(*defender);
    };
    for (const AllianceWarAlliance& side : war.detail->alliances) {
        const StandingAlliance* alliance = FindAlliance(world, side.allianceId);
        if (!alliance) continue;
        const std::vector<const Player*> members = SimulatedMembersOf(world, *alliance);
        if (members.empty()) continue;
        const Player& who = *members[static_cast<std::size_t>(Now() / 60) % members.size()];
        const AllianceWarNode* weakest = nullptr;
        int least = 0;
        for (const AllianceWarNode& place : war.detail->nodes) {
            const bool isTaken = Contains(war.attacks, place.node.Get(), &WarAttack::node);
            if (place.ownerId == side.allianceId || IsShielded(place) || isTaken) continue;
            if (isPlayers(place) && Now() - war.stormed < kStormsApart) continue;
            const int strength = StrengthAt(world, war, place);
            if (weakest && strength >= least) continue;
            weakest = &place;
            least = strength;
        }
        if (!weakest) continue;
        if (isPlayers(*weakest)) war.stormed = Now();
        war.attacks.push_back({.userId = who.Id(), .node = weakest->node, .since = Now()});
    }
}

// Whether the time is over or one side has enough points.
bool IsDecided(const StandingWar& war, std::int64_t now)
{
    return now >= HoursOf(war).End() || std::ranges::any_of(war.detail->alliances, [now](const AllianceWarAlliance& side) {
               return kCap > 0 && WarPointsAt(side, now, kCap) >= kCap;
           });
}

void Step(World& world, const Occasion&)
{
    for (const std::string& name : world.Names<StandingWar>()) {
        const StandingWar& known = world.Get<StandingWar>(name);
        if (known.detail->state != AllianceWarInProcess) continue;
        const std::int64_t now = NowMilliseconds();
        const WarHours hours = HoursOf(known);
        if (now < hours.Begin()) continue;
        StandingWar& war = world.Change<StandingWar>(name);
        if (IsDecided(war, now)) {
            End(world, war, now);
            continue;
        }
        war.detail.Make().phase = now >= hours.Middle() ? AllianceWarPhaseSecondHalf : AllianceWarPhaseFirstHalf;
        for (const std::int64_t turn : {hours.Begin(), hours.Middle()})
            if (now - turn >= 0 && now - turn < kWarMinute) Announce(war, NumberOf(world, war), war.detail->phase);
        Crumble(war);
        Arrive(world, war);
        SetOut(world, war);
        TellBoth(world, war);
    }
}
const InCalendar wars{"AllianceWars", {.step = &Step}};

// ---- declarations and rewards

// Simulated leaders declare war for real players who have been members for a day.
void DeclareForPlayers(World& world, const Occasion&)
{
    if (!kOpen) return;
    constexpr int kDay = 86'400;
    const std::vector<AllianceEntry> entries = world.Get<AllianceBook>().entries;
    for (const AllianceEntry& entry : entries) {
        const StandingAlliance* known = FindAlliance(world, entry.id);
        if (!known) continue; // WarOpponents dissolves deserted alliances
        const StandingAlliance& alliance = *known;
        if (static_cast<int>(alliance.seats.size()) < kMembers || !SimulatedLeaderOf(world, alliance) ||
            IsAtWar(world, alliance) || RestsUntil(world, alliance) > NowMilliseconds())
            continue;
        const AllianceSeat* latest = nullptr; // the war suits the player who was here last
        for (const AllianceSeat& seat : alliance.seats)
            if (seat.seen > (latest ? latest->seen.Get() : 0) && seat.since / kDay < Now() / kDay) latest = &seat;
        Player* member = latest ? world.Find(std::string(latest->userId)) : nullptr;
        if (!member) continue;
        const std::vector<const StandingAlliance*> opponents = WarOpponents(*member);
        if (!opponents.empty())
            Declare(*member, opponents[static_cast<std::size_t>(alliance.wars.Get()) % opponents.size()]->detail->allianceId);
    }
}
const InCalendar calls{"AllianceWar", {.begin = &DeclareForPlayers}};

// At the end of the week, pays the members of alliances that have fought, by their rank.
void Pay(World& world, const Occasion&)
{
    for (Player* player : PlayersOf(world)) {
        const StandingAlliance* own = AllianceOf(*player);
        if (!own || own->wars < 1) continue;
        const auto all = WarRanking(*player);
        const auto rank = static_cast<int>(std::ranges::find(all, own) - all.begin()) + 1;
        const SiegeTiersInfo* row = FindSiegeTier(rewardRows.Rows(), rank, RatingOf(*own));
        if (!row) continue;
        Post(*player, {.senderId = std::to_string(GAMEADMIN_ALLIANCE),
                       .title = "MAIL/WAR_WEEK",
                       .text = "MAIL/WAR_WEEK_TEXT#" + std::to_string(rank),
                       .attachments = InfosOf(row->itemRewards)});
    }
}
const InCalendar weeks{"AllianceWarWeek", {.end = &Pay}};

} // namespace

// ---- wars

const StandingWar* FindWar(World& world, std::int64_t id)
{
    const StandingWar& war = world.Get<StandingWar>(NameOf(id));
    return war.detail.Has() ? &war : nullptr;
}
StandingWar& ChangeWar(World& world, std::int64_t id) { return world.Change<StandingWar>(NameOf(id)); }

// Ends the war here if it is decided, without waiting for the next full minute.
const StandingWar* WarOf(const Player& player)
{
    const StandingAlliance* alliance = AllianceOf(player);
    const StandingWar* war = alliance ? FindWar(player.World(), alliance->war) : nullptr;
    const std::int64_t now = NowMilliseconds();
    if (war && war->detail->state == AllianceWarInProcess && IsDecided(*war, now))
        End(player.World(), ChangeWar(player.World(), alliance->war), std::min(now, HoursOf(*war).End()));
    return war;
}

WarHours HoursOf(const StandingWar& war) { return {war.detail->startTime, kPrepare, kLimit}; }

bool IsAtWar(World& world, const StandingAlliance& alliance)
{
    const StandingWar* war = FindWar(world, alliance.war);
    return war && war->detail->state == AllianceWarInProcess && NowMilliseconds() < HoursOf(*war).End();
}

std::int64_t RestsUntil(World& world, const StandingAlliance& alliance)
{
    const StandingWar* war = FindWar(world, alliance.war);
    return war ? (war->detail->endTime > 0 ? war->detail->endTime.Get() : HoursOf(*war).End()) + kRest : 0;
}

int WarPowerOf(Player& player, const StandingAlliance& alliance)
{
    const Height height = HeightOf(player);
    int power = 0;
    for (const Player* member : MembersOf(player.World(), alliance)) power += PowerOf(FightersOf(height, *member));
    return power;
}

std::vector<const StandingAlliance*> WarOpponents(Player& player)
{
    std::vector<const StandingAlliance*> opponents;
    const std::int64_t own = player.Get<MSG_PLAYER_DATA_RSP>().allianceId;
    for (const StandingAlliance* alliance : AlliancesAround(player))
        if (alliance->detail->allianceId != own && tempers.Get(std::string(alliance->detail->name)).accepts &&
            !alliance->seats.empty() && !IsAtWar(player.World(), *alliance))
            opponents.push_back(alliance);
    const auto rating = [](const StandingAlliance* one) { return tempers.Get(std::string(one->detail->name)).rating; };
    std::ranges::stable_sort(opponents, {}, rating);
    return opponents;
}

std::int64_t Declare(Player& player, std::int64_t theirs, int minutesAgo)
{
    World& world = player.World();
    const std::int64_t ours = player.Get<MSG_PLAYER_DATA_RSP>().allianceId;
    AllianceBook& book = world.Change<AllianceBook>();
    const std::int64_t id = book.lastWar += 1;
    for (const std::int64_t side : {ours, theirs}) {
        StandingAlliance& alliance = ChangeAlliance(world, side);
        const std::int64_t last = alliance.war;
        alliance.war = id;
        if (last > 0 && !IsLastWarOfAnybody(world, last)) world.Drop<StandingWar>(NameOf(last));
        alliance.wars += 1;
        for (Player* member : MembersOf(world, alliance))
            if (IsPlayed(*member)) member->Change<MSG_PLAYER_DATA_RSP>().allainceWarStart = true;
        alliance.warRating = RatingOf(alliance);
    }
    const StandingAlliance &first = *FindAlliance(world, ours), &second = *FindAlliance(world, theirs);
    NotePlayers(world, id, first, second);
    NotePlayers(world, id, second, first);

    StandingWar& war = ChangeWar(world, id);
    const Height height = HeightOf(player);
    war.level = height.level;
    war.colorRank = height.rank;
    war.star = height.star;
    const std::int64_t start = NowMilliseconds() - minutesAgo * kWarMinute, begin = start + kPrepare * kWarMinute;
    AllianceWarDetail& detail = war.detail.Make();
    detail = {.template_ = kMap, .startTime = start, .state = AllianceWarInProcess};
    detail.phase = AllianceWarPhaseFirstHalf;
    detail.alliances = {NewSide(first, begin), NewSide(second, begin)};

    // At each tier, one place belongs to each side and the one between them is neutral. The strongest members hold the highest
    // tiers.
    const std::vector<const Player*> defenders[2]{ByStrength(world, war, first), ByStrength(world, war, second)};
    std::map<int, int> slots;
    for (const ResAllianceWarNode& row : nodeRows) {
        if (row.map != kMap) continue;
        const ResAllianceWarTier& tier = tierRows.Get(row.tier);
        AllianceWarNode& place = detail.nodes.emplace_back(AllianceWarNode{.node = row.node, .state = AllianceWarNodeNeutral});
        place.pointSlot = slots[row.tier]++;
        place.capturePoint = tier.capturePoint;
        place.pointGeneration = tier.pointGeneration;
        place.foodCost = tier.foodCost;
        place.bounty = place.pointSlot == 1 && row.tier % 2 == 1;
        if (place.pointSlot == 1) {
            place.encounterId = tier.encounterId;
            Guard(height, place, row.tier);
            continue;
        }
        const std::size_t side = place.pointSlot == 0 ? 0 : 1;
        place.state = AllianceWarNodeOwned;
        place.ownerId = detail.alliances[side].allianceId;
        place.capturedTime = begin;
        if (const auto& people = defenders[side]; !people.empty())
            Station(war, place, *people[static_cast<std::size_t>(5 - row.tier) % people.size()]);
    }
    CountPlaces(war);
    for (AllianceWarAlliance& side : detail.alliances) side.generateTime = begin;
    Announce(war, id, AllianceWarPhaseNone);
    for (const StandingAlliance* side : {&first, &second})
        Chat::LetTalk(Chat::Alliance(side->detail->allianceId), MembersOf(world, *side), "WarDeclared", 4);
    TellBoth(world, war);
    return id;
}

// ---- the places

AllianceWarNode* FindPlace(StandingWar& war, std::string_view node)
{
    auto& nodes = war.detail.Make().nodes;
    return FindIn(nodes, node, &AllianceWarNode::node);
}
const AllianceWarNode* FindPlace(const StandingWar& war, std::string_view node)
{
    return FindIn(war.detail->nodes, node, &AllianceWarNode::node);
}

const AllianceWarAlliance* SideOf(const StandingWar& war, std::int64_t alliance)
{
    return FindIn(war.detail->alliances, alliance, &AllianceWarAlliance::allianceId);
}

const ResAllianceWarTier& TierOf(const AllianceWarNode& place)
{
    return tierRows.Get(nodeRows.Get(kMap, std::string(place.node)).tier);
}

bool IsShielded(const AllianceWarNode& place) { return place.protectTime > NowMilliseconds(); }

std::vector<BattleHero> WhoStandsAt(World& world, const StandingWar& war, const AllianceWarNode& place)
{
    const AllianceWarDefenderDetail& detail = *place.defenderDetail;
    std::vector<BattleHero> heroes;
    if (place.state == AllianceWarNodeNeutral) {
        heroes = EnemiesOf(place.encounterId, CampaignDifficultyNormal);
        for (std::size_t i = 0; i < heroes.size() && i < detail.heroes.size(); ++i)
            PutAt(heroes[i].memHero.Make(), {detail.heroes[i].level, detail.heroes[i].colorRank, detail.heroes[i].star});
        return heroes;
    }
    const Player* defender = world.Find(std::string(place.defenderId));
    if (defender) heroes = DefendersOf(*defender, *place.defenderInfo);
    if (defender && !IsPlayed(*defender))
        for (BattleHero& hero : heroes)
            for (const HeroInfo& card : detail.heroes)
                if (card.id == hero.memHero->id) hero.memHero = HeroAt(card.id, {card.level, card.colorRank, card.star});
    for (BattleHero& hero : heroes) hero.guardAbilities = place.guardAbilities;
    for (BattleHero& tower : TowersAt(war, place)) heroes.push_back(std::move(tower));
    return heroes;
}

static std::string TowerTypeOf(const BattleHero& tower)
{
    const auto& defs = towerDefs.Rows();
    const auto* def = FindIn(defs, tower.memHero->id.Get(), &ShootingTowerDef::heroDef);
    return def ? def->type : std::string();
}

std::vector<BattleHero> TowersAt(const StandingWar& war, const AllianceWarNode& place)
{
    const Height height = HeightOf(war);
    std::vector<BattleHero> towers;
    std::map<std::string, int> counts;
    for (const WarTower& spot : WarTowersAt(TierOf(place), place.pointSlot, towerRows.Rows().size()))
        for (BattleHero& tower : EnemiesOf(towerRows.Get(static_cast<int>(spot.index)).encounterId, CampaignDifficultyNormal)) {
            PutAt(tower.memHero.Make(), {height.level * kTowers / 100, height.rank, height.star});
            tower.row = spot.row;
            const std::string type = TowerTypeOf(tower);
            if (kByHand) PlaceByHand(tower, FindPlaced(*place.defenderInfo, type, counts[type]++));
            towers.push_back(std::move(tower));
        }
    return towers;
}

std::vector<ShootingTower> TowerListOf(const StandingWar& war, const AllianceWarNode& place)
{
    std::vector<ShootingTower> list;
    for (const BattleHero& tower : TowersAt(war, place))
        list.push_back({.type = TowerTypeOf(tower),
                        .level = tower.memHero->level,
                        .x = tower.row,
                        .y = tower.column,
                        .star = tower.memHero->star});
    return list;
}

void CountPlaces(StandingWar& war)
{
    CountUntil(war, NowMilliseconds());
    AllianceWarDetail& detail = war.detail.Make();
    for (AllianceWarAlliance& side : detail.alliances) {
        side.genRate = 0;
        for (const AllianceWarNode& place : detail.nodes)
            if (place.ownerId == side.allianceId) side.genRate += place.pointGeneration;
    }
}

void AnnouncePlace(const StandingWar& war, const AllianceWarNode& place, const Player& who, const char* deed)
{
    const MsgPlayerDataRsp& data = who.Get<MSG_PLAYER_DATA_RSP>();
    const auto& sides = war.detail->alliances;
    const AllianceWarAlliance& own = sides[sides[0].allianceId == data.allianceId ? 0 : 1];
    const AllianceWarAlliance& other = sides[&own == &sides[0] ? 1 : 0];
    const auto points = [](const AllianceWarAlliance& side) {
        return std::vector{std::to_string(side.warPoint), std::to_string(side.genRate), std::to_string(side.generateTime)};
    };
    std::vector<std::string> values{std::to_string(own.allianceId),    std::string(data.name),
                                    std::string(place.defenderId),     std::string(own.name),
                                    std::string(place.node),           std::to_string(place.capturedTime),
                                    std::string(war.detail->template_)};
    for (const AllianceWarAlliance* side : {&own, &other})
        for (std::string& value : points(*side)) values.push_back(std::move(value));
    const AllianceWarDefenderDetail& defender = *place.defenderDetail;
    for (std::string value :
         {std::string(defender.portrait), std::string(defender.portraitFrame), std::to_string(defender.power),
          std::to_string(other.allianceId), std::string(deed), std::to_string(place.protectTime)})
        values.push_back(std::move(value));
    TellBothRooms(war, ContructData("alliance_war_node", values));
}

void AnnounceCore(const StandingWar& war, const AllianceWarNode& place, const Player& who)
{
    const auto& sides = war.detail->alliances;
    TellBothRooms(
        war, ContructData("alliance_war_core_node", {std::string(who.Get<MSG_PLAYER_DATA_RSP>().name), std::string(place.node),
                                                     std::to_string(sides[0].allianceId), std::to_string(sides[1].allianceId),
                                                     std::string(war.detail->template_)}));
}

void Take(StandingWar& war, AllianceWarNode& place, Player& who)
{
    World& world = who.World();
    const std::int64_t own = who.Get<MSG_PLAYER_DATA_RSP>().allianceId;
    const Player* before = world.Find(std::string(place.defenderId));
    constexpr int kHigh = 4; // tiers that decide a war
    const bool isNews = IsPlayed(who) || (before && IsPlayed(*before)) || TierOf(place).tier >= kHigh;
    if (before && IsPlayed(*before) && !place.defenderInfo->heros.empty()) // the heroes who were beaten have to rest
        place.defenderInfoRecords.push_back({.userId = before->Id(), .defenerInfo = place.defenderInfo});
    place.state = AllianceWarCaptured;
    place.ownerId = own;
    place.capturedTime = NowMilliseconds();
    place.protectTime = NowMilliseconds() + kShield;
    place.capturedCount += 1;
    place.defenderId = who.Id();
    place.defenderInfo = DefenderInfo{};
    place.defenderDetail = DetailOf(who);
    place.defendedCount = 0;
    place.defensePoint = 0;
    place.guardAbilities.clear();
    place.bounty = false;
    place.coreNode = false;
    place.pointGeneration = TierOf(place).pointGeneration;
    CountPlaces(war);
    for (AllianceWarAlliance& side : war.detail.Make().alliances)
        if (side.allianceId == own) side.warPoint += place.capturePoint;
    if (WarService* service = ServiceOf(ChangeAlliance(world, own), who.Id(), NumberOf(world, war)))
        service->points += place.capturePoint;
    if (isNews) AnnouncePlace(war, place, who, "captured");
}

void Hold(StandingWar& war, AllianceWarNode& place, World& world)
{
    if (place.state == AllianceWarNodeNeutral) return;
    const std::string& buff = TierOf(place).buff;
    place.defendedCount += 1;
    place.defensePoint += kHeldPoints;
    if (!buff.empty()) {
        const int walls = place.guardAbilities.empty() ? 0 : place.guardAbilities.front().level.Get();
        place.guardAbilities = {{.ability = buff, .level = std::min(walls + 1, kMostWalls)}};
    }
    for (AllianceWarAlliance& side : war.detail.Make().alliances)
        if (side.allianceId == place.ownerId) side.warPoint += kHeldPoints;
    if (!FindAlliance(world, place.ownerId)) return;
    if (WarService* service = ServiceOf(ChangeAlliance(world, place.ownerId), place.defenderId, NumberOf(world, war)))
        service->defensePoints += kHeldPoints;
}

int RatingOf(const StandingAlliance& alliance)
{
    return alliance.warRating.Has() ? alliance.warRating.Get() : tempers.Get(std::string(alliance.detail->name)).rating;
}

std::vector<const StandingAlliance*> WarRanking(Player& player)
{
    std::vector<const StandingAlliance*> all = AlliancesAround(player);
    std::ranges::stable_sort(all, std::greater(), [](const StandingAlliance* one) { return RatingOf(*one); });
    return all;
}

int BonusFor(const StandingAlliance& beaten)
{
    constexpr int kStrong = 105; // %
    return tempers.Get(std::string(beaten.detail->name)).percent > kStrong ? kWinMore.Get() : 0;
}
int CoinsFor(const AllianceWarAlliance& beaten) { return kWin + beaten.winBonus; }

} // namespace kelmor::practice
