#include "collection/heroes/HeroPower.h"
#include "collection/heroes/HeroRows.h"
#include "proto/player.pb.h"
#include "proto/pvp.pb.h"
#include "server/Handler.h"
#include "server/People.h"
#include "server/Random.h"
#include "server/Sheet.h"
#include "server/Time.h"
#include "server/features/Runes.h"

#include <numeric>

// Who else plays: a dozen people of the practice game, how strong they are, and what one may see of their heroes.
namespace kelmor::practice
{

namespace
{

// The sheet "PracticePeople".
struct Resident
{
    std::string name, portrait, frame, alliance;
    int level = 1, star = 1, rank = 1;
    std::vector<std::string> heroes;
    int rating = 0, likes = 0;
    bool hidesStats = false; // from who isn't in the same alliance
    int dungeonTier = 0, crusaderTier = 0, challengeTier = 0, warScore = 0;
};

struct Reward
{
    GameThing thing{};
    int count = 0;
};
struct RankReward
{
    int rank = 0;
    std::vector<Reward> rewards;
};

const ServerSheet<Resident> residents{"PracticePeople", [](Columns<Resident>& column) {
                                          column("Name", &Resident::name).Key();
                                          column("Level", &Resident::level);
                                          column("Star", &Resident::star);
                                          column("Rank", &Resident::rank);
                                          column("Heroes", &Resident::heroes, ';');
                                          column("Portrait", &Resident::portrait);
                                          column("Frame", &Resident::frame);
                                          column("Alliance", &Resident::alliance);
                                          column("Rating", &Resident::rating);
                                          column("Likes", &Resident::likes);
                                          column("HidesStats", &Resident::hidesStats);
                                          column("DungeonTier", &Resident::dungeonTier);
                                          column("CrusaderTier", &Resident::crusaderTier);
                                          column("ChallengeTier", &Resident::challengeTier);
                                          column("WarScore", &Resident::warScore);
                                      }};
const ServerSheet<RankReward> rewards{"PowerRankReward", [](Columns<RankReward>& column) {
                                          column("Rank", &RankReward::rank).Key();
                                          column.Numbered(1, 2, &RankReward::rewards, [](Columns<Reward>& part) {
                                              part("Reward{}", &Reward::thing).Needed();
                                              part("Reward Count{}", &Reward::count);
                                          });
                                      }};
const ServerSheet<HeroDef> defs{"HeroDef", &DescribeHero};
const ServerSheet<HeroAbilityUnlockDef> slots{"AbilityUnlock", &DescribeAbilityUnlock};

void Settle(Player& player, const Resident& who)
{
    MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
    data.name = who.name;
    data.level = who.level;
    data.portrait = who.portrait;
    data.portraitFrame = who.frame;
    data.allianceName = who.alliance;
    data.rating = who.rating;
    data.belikedTwice = who.likes;
    data.heroInfo.clear();
    for (const std::string& id : who.heroes) {
        MemHero hero = NewHero(id, who.star);
        while (hero.colorRank < who.rank) Promote(hero, slots);
        hero.level = who.level;
        for (std::int32_t& ability : hero.abilityLevels)
            if (ability > 0) ability = who.level;
        for (int i = 1; i < who.rank; ++i) { // whoever has come far wears some
            const auto rune = MakeRune("Rune_Silver", [](int below) { return ServerRandom(0, below); });
            if (rune && std::ranges::count(hero.runes, rune->slot, &Rune::slot) == 0) hero.runes.push_back(*rune);
        }
        data.heroInfo.push_back({.heroInfo = std::move(hero)});
    }
}

// With the residents, who move in when they are first asked for.
std::vector<Player*> Everybody(Player& player)
{
    for (const Resident& who : residents)
        if (Player* moved = player.MakeNeighbour(who.name)) Settle(*moved, who);
    return player.Neighbours();
}

int PowerOf(const MemHero& hero)
{
    if (hero.state != HERO_STATE_READY) return 0;
    const std::span<const std::int32_t> levels(hero.abilityLevels);
    const float plain =
        PlainHeroPower(hero.level, hero.star, hero.colorRank, levels.subspan(std::min<std::size_t>(levels.size(), 1)));
    return static_cast<int>(plain * (1 + std::max(0.0f, static_cast<float>(defs.Get(hero.id).defaultStarRating - 2) * 0.06f)));
}

int TeamPowerOf(const Player& player)
{
    constexpr std::size_t kTeam = 5;
    std::vector<int> powers;
    for (const MsgHeroInfo& hero : player.Get<MSG_PLAYER_DATA_RSP>().heroInfo) powers.push_back(PowerOf(hero.heroInfo));
    std::ranges::sort(powers, std::greater());
    powers.resize(std::min(powers.size(), kTeam));
    return std::accumulate(powers.begin(), powers.end(), 0);
}

int SecondsLeftOfWeek()
{
    constexpr std::int64_t kDay = 86'400, kWeek = 7 * kDay;
    const std::int64_t sinceMonday = (Now() + 3 * kDay) % kWeek; // 1970 began on a Thursday
    return static_cast<int>(kWeek - sinceMonday);
}

const Handler<MSG_PLAYER_RANK_REQ> ranking = [](Player& player, const MsgPlayerRankReq& request) {
    MsgPlayerRankRsp answer{.type = request.type};
    // By what they are ranked; nobody with nothing is.
    std::vector<std::pair<int, PlayerRankData>> entries;
    std::vector<IdNameMapping> cards;
    const auto add = [&](int score, PlayerRankData entry, const Player& who) {
        if (score <= 0) return;
        entry.userid = who.Id();
        if (std::ranges::find(cards, who.Id(), &IdNameMapping::userId) == cards.end()) cards.push_back(CardOf(who));
        entries.emplace_back(score, std::move(entry));
    };
    for (const Player* other : Everybody(player)) {
        const Resident* who = residents.Find(other->LogIn().name);
        if (request.type == PRT_POWER) {
            const int power = TeamPowerOf(*other);
            add(power, {.maxTeamPower = power}, *other);
        } else if (!who) {
            continue; // the practice server keeps no other records
        } else if (request.type == PRT_ROL) {
            for (const auto& [id, lower] : {std::pair{"goblins", 0}, {"defendlord", 2}, {"teleport", 3}, {"armored", 5}}) {
                const int tier = who->dungeonTier - lower;
                add(tier, {.rolRank = PlayerROLRankData{.id = id, .rolMaxTier = tier, .rolBattleTime = 60 + tier}}, *other);
            }
        } else if (request.type == PRT_TOC) {
            add(who->crusaderTier, {.tocMaxTier = who->crusaderTier, .tocMaxTierTimes = 1 + who->likes % 5}, *other);
        } else if (request.type == PRT_SC) {
            const int tier = who->challengeTier;
            add(tier, {.scRank = PlayerSCRankData{.scMaxTier = tier, .scBattleTime = 50 + 4 * tier}}, *other);
        } else {
            add(who->warScore,
                {.alliancewartotalscore = who->warScore,
                 .alliancewartimes = 1 + who->warScore / 160,
                 .alliancewardefensescore = who->warScore * (20 + who->likes % 30) / 100,
                 .monthlyWarCount = 8,
                 .alliancewartokencount = who->warScore / 50},
                *other);
        }
    }
    std::ranges::stable_sort(entries, std::greater(), &std::pair<int, PlayerRankData>::first);
    for (auto& [score, entry] : entries) answer.rank.push_back(std::move(entry));
    if (request.type == PRT_POWER) {
        answer.rankLastTime = SecondsLeftOfWeek();
        for (const RankReward& row : rewards) {
            PlayerPowerRankRewardData& reward = answer.rankRewards.emplace_back(PlayerPowerRankRewardData{.rank = row.rank});
            for (const Reward& thing : row.rewards) reward.rewards.push_back({.thing = thing.thing, .count = thing.count});
        }
    }
    player.Send<MSG_ID_NAME_MAPPING_RSP>({.idnames = std::move(cards)}); // else they come two seconds later
    player.Send<MSG_PLAYER_RANK_RSP>(std::move(answer));
};

const Handler<MSG_PEEK_PLAYER_REQ> peek = [](Player& player, const MsgPeekPlayerReq& request) {
    const Player* other = player.Other(request.peekUserId);
    if (!other) return player.Refuse(PLAYER_NOT_EXIST);
    MsgPeekPlayerRsp answer{.peekUserId = request.peekUserId};
    for (const MsgHeroInfo& hero : other->Get<MSG_PLAYER_DATA_RSP>().heroInfo) {
        answer.heroes.push_back(hero.heroInfo);
        answer.heroes.back().power = PowerOf(hero.heroInfo);
    }
    const Resident* who = residents.Find(other->LogIn().name);
    if (who && who->hidesStats) answer.showHeroStat = "True";
    player.Send<MSG_PEEK_PLAYER_RSP>(std::move(answer));
};

} // namespace

} // namespace kelmor::practice
