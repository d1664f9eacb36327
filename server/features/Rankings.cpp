#include "engine/Find.h"
#include "modes/crusade/CrusaderRows.h"
#include "modes/dungeons/DungeonRows.h"
#include "proto/player.pb.h"
#include "proto/pvp.pb.h"
#include "server/Alliances.h"
#include "server/Battles.h"
#include "server/BestFights.h"
#include "server/Calendar.h"
#include "server/Challenges.h"
#include "server/Entry.h"
#include "server/Handler.h"
#include "server/Mail.h"
#include "server/People.h"
#include "server/Residents.h"
#include "server/Sheet.h"
#include "server/Time.h"
#include "server/World.h"

#include <algorithm>
#include <array>

// The rankings of all players, and the visible data of their heroes.
namespace kelmor::practice
{

namespace
{

struct RankReward
{
    int rank = 0;
    std::vector<SheetThing> rewards;
};

const ServerSheet<RankReward> rewards{"PowerRankReward", [](Columns<RankReward>& column) {
                                          column("Rank", &RankReward::rank).Key();
                                          column.Numbered(1, 2, &RankReward::rewards, [](Columns<SheetThing>& part) {
                                              part("Reward{}", &SheetThing::thing).Needed();
                                              part("Reward Count{}", &SheetThing::count);
                                          });
                                      }};
const ServerSheet<ResDungeonDef> dungeons{"DungeonDef", &DescribeDungeon};
const ServerSheet<ResDungeonTier> dungeonTiers{"DungeonTierDef", &DescribeDungeonTier};
const ServerSheet<CrusaderTierDef> crusadeTiers{"CrusaderTier", &DescribeCrusaderTier};

int SecondsLeftOfWeek()
{
    constexpr std::int64_t kDay = 86'400, kWeek = 7 * kDay;
    const std::int64_t sinceMonday = (Now() + 3 * kDay) % kWeek; // 1970 began on a Thursday
    return static_cast<int>(kWeek - sinceMonday);
}

const InPlayerData untilReset{[](Player&, MsgPlayerDataRsp& data) { data.rankLastTime = SecondsLeftOfWeek(); }};

// Ranks players by the power of their five best heroes at the end of the week.
void PayTheStrongest(World& world, const Occasion&)
{
    std::vector<std::pair<int, Player*>> people;
    for (Player* one : world.Everybody()) people.emplace_back(-TeamPowerOf(*one), one);
    std::ranges::stable_sort(people, {}, &std::pair<int, Player*>::first);
    int rank = 0;
    for (const auto& [power, player] : people) {
        const RankReward* reward = rewards.Find(++rank);
        if (!reward || power == 0) return;
        if (FindResident(*player)) continue;
        Post(*player, {.senderId = std::to_string(GAMEADMIN_POWER),
                       .title = "MAIL/POWER_RANK",
                       .text = "MAIL/POWER_RANK_TEXT#" + std::to_string(rank),
                       .attachments = InfosOf(reward->rewards)});
    }
}
const InCalendar week{"PowerRanking", {.end = &PayTheStrongest}};

// A player's results in alliance wars. Residents already have some from the beginning.
PlayerRankData WarsOf(const Player& player, const Resident* who)
{
    std::vector<WarService> wars;
    if (who && who->warScore > 0) {
        static constexpr std::array kOthers{"Silver Pass", "Old Mill", "North Gate", "Long Ford"};
        const int count = 1 + who->warScore / 160, each = who->warScore / count;
        for (int i = 0; i < count; ++i) {
            const int points = i > 0 ? each : who->warScore - each * (count - 1), held = points * (20 + who->likes % 30) / 100;
            wars.push_back({.opponent = kOthers[static_cast<std::size_t>(i) % kOthers.size()],
                            .points = points - held,
                            .defensePoints = held,
                            .attacks = 1 + points / 50});
        }
    }
    const StandingAlliance* alliance = AllianceOf(player);
    if (const AllianceSeat* seat = alliance ? FindSeat(*alliance, player.Id()) : nullptr)
        wars.insert(wars.end(), seat->service.begin(), seat->service.end());
    PlayerRankData entry;
    int points = 0, defence = 0, attacks = 0;
    for (const WarService& war : wars) {
        points += war.points + war.defensePoints;
        defence += war.defensePoints;
        attacks += war.attacks;
        entry.alliancewarreocrd.push_back({.allianceName = war.opponent, .score = war.points + war.defensePoints});
    }
    entry.alliancewartotalscore = points;
    entry.alliancewardefensescore = defence;
    entry.alliancewartimes = entry.monthlyWarCount = static_cast<int>(wars.size());
    entry.alliancewartokencount = attacks;
    return entry;
}

// Residents have results in all modes, calculated from their row in the sheet and limited to existing tiers.
int TierOf(int strength, int most) { return strength < 1 ? 0 : std::min(1 + strength / 10, most); }

std::vector<BestFight> DungeonsOf(const Player& player, const Resident* who)
{
    std::vector<BestFight> best;
    int lower = 0;
    for (const ResDungeonDef& def : dungeons) {
        if (!who) {
            best.push_back(BestOf(player, def.defId));
            continue;
        }
        const int strength = who->dungeonTier - lower++;
        const auto most = std::ranges::count(dungeonTiers, def.defId, &ResDungeonTier::defId);
        best.push_back({.place = def.defId,
                        .tier = TierOf(strength, static_cast<int>(most)),
                        .times = 1 + strength % 10,
                        .time = 115 - strength * 2});
    }
    return best;
}

BestFight CrusadeOf(const Player& player, const Resident* who)
{
    if (!who) return BestOf(player, kCrusade);
    const auto most = static_cast<int>(crusadeTiers.Rows().size());
    return {.place = kCrusade, .tier = TierOf(who->crusaderTier, most), .times = 1 + who->crusaderTier % 10};
}

const Handler<MSG_PLAYER_RANK_REQ> ranking = [](Player& player, const MsgPlayerRankReq& request) {
    MsgPlayerRankRsp answer{.type = request.type};
    // Sorted by score; players without a score aren't listed.
    std::vector<std::pair<int, PlayerRankData>> entries;
    std::vector<IdNameMapping> cards;
    const auto add = [&](int score, PlayerRankData entry, const Player& who) {
        if (score <= 0) return;
        entry.userid = who.Id();
        if (!Contains(cards, who.Id(), &IdNameMapping::userId)) cards.push_back(CardOf(who));
        entries.emplace_back(score, std::move(entry));
    };
    const auto replayOf = [](const Player& who, std::int64_t battle) { return ReadLog(who, battle) ? battle : 0; };
    if (request.type == PRT_SC)
        for (const SpecialPlace& one : SpecialRanking(player.World()))
            add(one.tier,
                {.scRank = PlayerSCRankData{.scMaxTier = one.tier,
                                            .scBattleTime = one.time,
                                            .scBattleId = replayOf(*one.who, one.battleId)}},
                *one.who);
    for (const Player* other : player.World().Everybody()) {
        const Resident* who = FindResident(*other);
        if (request.type == PRT_POWER) {
            const int power = TeamPowerOf(*other);
            add(power, {.maxTeamPower = power}, *other);
        } else if (request.type == PRT_ROL) {
            for (const BestFight& one : DungeonsOf(*other, who))
                add(one.tier * 10'000 - one.time,
                    {.rolRank = PlayerROLRankData{.id = one.place,
                                                  .rolMaxTier = one.tier,
                                                  .rolMaxTierTimes = one.times.Get(),
                                                  .rolBattleTime = one.time,
                                                  .rolBattleId = replayOf(*other, one.battleId)}},
                    *other);
        } else if (request.type == PRT_TOC) {
            const BestFight best = CrusadeOf(*other, who);
            add(best.tier * 10'000 + best.times, {.tocMaxTier = best.tier, .tocMaxTierTimes = best.times}, *other);
        } else if (request.type == PRT_AW) {
            PlayerRankData entry = WarsOf(*other, who);
            const int points = entry.alliancewartotalscore;
            add(points, std::move(entry), *other);
        }
    }
    std::ranges::stable_sort(entries, std::greater(), &std::pair<int, PlayerRankData>::first);
    for (auto& [score, entry] : entries) answer.rank.push_back(std::move(entry));
    if (request.type == PRT_POWER) {
        answer.rankLastTime = SecondsLeftOfWeek();
        for (const RankReward& row : rewards) answer.rankRewards.push_back({.rank = row.rank, .rewards = InfosOf(row.rewards)});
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
    const auto& options = other->Get<MSG_PLAYER_DATA_RSP>().settings->settings;
    const auto* option = FindIn(options, "HideHeroStatsFromPublic", &UserSetting::key);
    const Resident* who = FindResident(*other);
    if ((who && who->hidesStats) || (option && option->value == "True")) answer.showHeroStat = "True";
    player.Send<MSG_PEEK_PLAYER_RSP>(std::move(answer));
};

} // namespace

} // namespace kelmor::practice
