#include "alliance/raids/RaidRows.h"
#include "collection/items/LootRows.h"
#include "engine/Find.h"
#include "engine/Random.h"
#include "modes/campaign/CampaignRows.h"
#include "proto/player.pb.h"
#include "server/Alliances.h"
#include "server/Battles.h"
#include "server/Calendar.h"
#include "server/Challenges.h"
#include "server/Chat.h"
#include "server/Entry.h"
#include "server/Handler.h"
#include "server/Loot.h"
#include "server/Mail.h"
#include "server/Residents.h"
#include "server/Sheet.h"
#include "server/Start.h"
#include "server/Time.h"

#include <algorithm>
#include <limits>

// Bosses that an alliance fights together: members pool mana for a chapter, wounds remain after each fight, and members queue
// for the loot.
namespace kelmor::practice
{

namespace
{

const ServerSheet<ResAllianceCampaignInfo> bossRows{"AllianceCampaign", &DescribeRaid};
const ServerSheet<ResChapterInfo> chapterRows{"CampaignChapterInfo", &DescribeChapter};
const ServerSheet<ResCampaignInfo> hellRows{"CampaignInfo", &DescribeNode<CampaignDifficultyHell>};
const ServerSheet<LootRow> lootRows{"LootInfo", &DescribeLoot, {.repeated = Repeated::Collect}};
const ServerSetting<int> kMostRequests{"Alliance Campaign Max Loot Request", 0};

constexpr int kOpenFor = 3600, kOthersWait = 600, kSharedAfter = 45; // seconds
constexpr int kTries = 6;                                            // number of a strong player's fights that a boss survives
constexpr int kBlows = 10;                                           // a try does as much damage as a team's power, times this
constexpr std::size_t kTopDonors = 3, kBest = 3;
constexpr int kWhole = 10'000;

// ---- one alliance's chapters

std::string NameOf(std::int64_t alliance, int chapter) { return std::to_string(alliance) + "-" + std::to_string(chapter); }

const StandingRaid& RaidOf(const Player& player, int chapter)
{
    return player.World().Get<StandingRaid>(NameOf(player.Get<MSG_PLAYER_DATA_RSP>().allianceId, chapter));
}
StandingRaid& ChangeRaid(const Player& player, int chapter)
{
    StandingRaid& raid = player.World().Change<StandingRaid>(NameOf(player.Get<MSG_PLAYER_DATA_RSP>().allianceId, chapter));
    raid.chapter = chapter;
    return raid;
}

bool IsOpen(const StandingRaid& raid) { return raid.state == AllianceRaidsInProcess && Now() < raid.end; }
// Whether the time is over, but the next Step hasn't noted it yet.
bool IsOverdue(const StandingRaid& raid) { return raid.state == AllianceRaidsInProcess && !IsOpen(raid); }
AllianceRaidsState StateOf(const StandingRaid& raid) { return IsOverdue(raid) ? AllianceRaidsFailed : raid.state.Get(); }

// Members also take part with a gift of 0, if joining a running fight is free.
bool TakesPart(const StandingRaid& raid, std::string_view userId)
{
    return Contains(raid.gifts, userId, &AllianceRaidsContribution::userId);
}
// Keeps the largest gifts first.
void Give(StandingRaid& raid, const std::string& userId, int amount)
{
    auto* known = FindIn(raid.gifts, userId, &AllianceRaidsContribution::userId);
    if (!known)
        raid.gifts.push_back({.userId = userId, .contribution = amount});
    else
        known->contribution += amount;
    std::ranges::stable_sort(raid.gifts, std::greater(), &AllianceRaidsContribution::contribution);
}

std::vector<std::string> TopDonors(const StandingRaid& raid)
{
    std::vector<std::string> top;
    for (std::size_t place = 0; place < std::min(raid.gifts.size(), kTopDonors); ++place)
        top.emplace_back(raid.gifts[place].userId);
    return top;
}

RaidBoss* BossOf(StandingRaid& raid)
{
    return FindIn(raid.bosses, [](const RaidBoss& one) { return one.fell == 0; });
}
const RaidBoss* BossOf(const StandingRaid& raid) { return BossOf(const_cast<StandingRaid&>(raid)); }

int HealthOf(const RaidBoss& boss)
{
    int health = 0;
    for (const CombatHeroState& one : boss.wounds) health += one.maxHp;
    return health;
}
int WoundsOf(const RaidBoss& boss)
{
    int wounds = 0;
    for (const CombatHeroState& one : boss.wounds) wounds += one.casualty;
    return wounds;
}
int ProgressOf(const RaidBoss& boss, int wounds)
{
    const int health = HealthOf(boss);
    return health > 0 ? static_cast<int>(std::int64_t{wounds} * kWhole / health) : 0;
}

AllianceRaidsTry& TriesOf(RaidBoss& boss, const Player& who)
{
    auto* known = FindIn(boss.tries, who.Id(), &AllianceRaidsTry::userId);
    return known ? *known : boss.tries.emplace_back(AllianceRaidsTry{.userId = who.Id()});
}
const AllianceRaidsTry* FindTries(const RaidBoss& boss, std::string_view userId)
{
    return FindIn(boss.tries, userId, &AllianceRaidsTry::userId);
}
int DamageBy(const RaidBoss& boss, std::string_view userId)
{
    const AllianceRaidsTry* tries = FindTries(boss, userId);
    return tries ? tries->totalDamage : -1; // behind members who fought without effect
}

// The number of tries sets the price, and starts from 0 each day.
int TriesToday(const Player& player, const RaidBoss& boss)
{
    const auto* known = FindIn(boss.days, player.Id(), &RaidDay::userId);
    return known && known->day == DaysOf(player).Today() ? known->tries.Get() : 0;
}
void CountToday(RaidBoss& boss, const Player& player)
{
    const int tries = TriesToday(player, boss) + 1;
    std::erase_if(boss.days, [&](const RaidDay& one) { return one.userId == player.Id(); });
    boss.days.push_back({.userId = player.Id(), .day = DaysOf(player).Today(), .tries = tries});
}

std::vector<GameThingInfo> LeftBy(const std::string& campaign)
{
    Loot loot(0);
    for (const LootRow* row : lootRows.FindAll(bossRows.Get(campaign).lootTable)) loot.Add(row->name, row->countMin);
    return std::move(loot.things);
}

void TellAlliance(World& world, std::int64_t id, const char* deed = nullptr, const std::string& name = {})
{
    if (deed) Chat::Announce(Chat::Alliance(id), ContructData("alliance_campaign", {deed, name, "ReloadAC"}));
    if (const StandingAlliance* alliance = FindAlliance(world, id)) TellMembers(world, *alliance, MSG_ALLIANCE_RAIDS_BRIEF_REQ);
}

// ---- it opens, and ends

// The time is over. The next attempt begins without gifts.
void Fail(World& world, std::int64_t id, StandingRaid& raid)
{
    raid.state = AllianceRaidsFailed;
    raid.gifts.clear();
    TellAlliance(world, id);
}

// The strength of the bosses follows the strongest player of the alliance.
void Open(World& world, std::int64_t id, StandingRaid& raid)
{
    int power = 1;
    if (const StandingAlliance* alliance = FindAlliance(world, id))
        for (const Player* member : MembersOf(world, *alliance))
            if (IsPlayed(*member)) power = std::max(power, TeamPowerOf(*member));
    raid.state = AllianceRaidsInProcess;
    raid.end = Now() + kOpenFor;
    raid.asked = 0;
    raid.bosses.clear();
    for (const ResAllianceCampaignInfo& row : bossRows) {
        if (row.chapter != raid.chapter) continue;
        RaidBoss& boss = raid.bosses.emplace_back(RaidBoss{.campaign = row.name});
        for (const BattleHero& enemy : EnemiesOf(row.EncounterId(), CampaignDifficultyNormal))
            if (enemy.isBoss)
                boss.wounds.push_back(
                    {.heroId = enemy.memHero->id, .casualty = 0, .maxHp = power * kBlows * kTries, .ownedBy = TEAM_ENEMY});
    }
    if (!raid.bosses.empty()) raid.bosses.front().since = Now();
    TellAlliance(world, id, "ALLIANCE/MSG_CAMPAIGN_UNLOCK", chapterRows.Get(raid.chapter).name);
}

const std::vector<GameThingInfo> kForTheBest{{.thing = GameAllianceCurrency, .count = 20}};

void PostLoot(Player& player, const GameThingInfo& thing)
{
    Post(player, {.senderId = std::to_string(GAMEADMIN_ALLIANCE),
                  .title = "MAIL/RAID_LOOT",
                  .text = "MAIL/RAID_LOOT_TEXT",
                  .attachments = {thing}});
}

// The member of each queue with the most damage gets the item, not the first one in time. Members who never fought get nothing.
void Share(World& world, RaidBoss& boss)
{
    boss.shared = true;
    std::vector<AllianceRaidsTry> best = boss.tries;
    std::ranges::stable_sort(best, std::greater(), &AllianceRaidsTry::totalDamage);
    best.resize(std::min(best.size(), kBest));
    for (const AllianceRaidsTry& tries : best)
        if (Player* player = world.Find(std::string(tries.userId)); player && IsPlayed(*player))
            Post(*player, {.senderId = std::to_string(GAMEADMIN_ALLIANCE),
                           .title = "MAIL/RAID_BEST",
                           .text = "MAIL/RAID_BEST_TEXT",
                           .attachments = kForTheBest});
    for (const AllianceRaidsRequestQueue& queue : boss.queues) {
        const auto damage = [&](const std::string& userId) { return DamageBy(boss, userId); };
        const auto first = std::ranges::max_element(queue.userIds, {}, damage);
        Player* player = first == queue.userIds.end() || !FindTries(boss, *first) ? nullptr : world.Find(*first);
        if (!player || !IsPlayed(*player)) continue;
        for (const GameThingInfo& thing : LeftBy(std::string(boss.campaign)))
            if (thing.key == queue.itemId.Get()) PostLoot(*player, thing);
    }
}

void Fall(World& world, std::int64_t id, StandingRaid& raid, RaidBoss& boss, bool isTold)
{
    boss.fell = Now();
    boss.topDonors = TopDonors(raid);
    if (RaidBoss* next = BossOf(raid)) {
        next->since = Now();
    } else {
        raid.state = AllianceRaidsFinished;
        raid.everFinished = true;
        raid.gifts.clear();
    }
    TellAlliance(world, id, isTold ? nullptr : "ALLIANCE/MSG_CAMPAIGN_COMPLETE",
                 bossRows.Get(std::string(boss.campaign)).displayName);
}

// `isTold`: if the boss falls, the client of the attacker announces it.
void Hurt(World& world, std::int64_t id, StandingRaid& raid, RaidBoss& boss, const Player& who, int damage,
          std::int64_t battle = 0, bool isTold = false)
{
    CountToday(boss, who);
    AllianceRaidsTry& tries = TriesOf(boss, who);
    tries.tryCount += 1;
    tries.time = NowMilliseconds();
    tries.totalDamage += damage;
    if (damage > tries.maxDamage) {
        tries.maxDamage = damage;
        tries.maxBattleId = battle;
    }
    if (std::ranges::all_of(boss.wounds, [](const CombatHeroState& one) { return one.defeat; }))
        Fall(world, id, raid, boss, isTold);
}

// ---- the others: they give their share, and fight

void Follow(World& world, std::int64_t id, const StandingAlliance& alliance, StandingRaid& raid)
{
    const ResChapterInfo& row = chapterRows.Get(raid.chapter);
    const std::vector<const Player*> others = SimulatedMembersOf(world, alliance);
    const int missing = row.resetCost - SumOf(raid.gifts);
    const bool isLast = Now() - raid.asked >= 100; // two minutes after the player all members have fought
    int left = isLast ? missing : missing / 2;
    for (std::size_t i = 0; i < others.size() && left > 0; ++i) {
        const int share = left / static_cast<int>(others.size() - i) / row.minResetCost * row.minResetCost;
        const int gift =
            std::min(i + 1 == others.size() ? left : share, row.maxResetCost - GivenBy(raid.gifts, others[i]->Id()));
        if (gift <= 0) continue;
        Give(raid, others[i]->Id(), gift);
        left -= gift;
    }
    if (SumOf(raid.gifts) >= row.resetCost) Open(world, id, raid);
}

// Simulated members leave the boss's last tenth to the player for a while.
void TryOne(World& world, std::int64_t id, const StandingAlliance& alliance, StandingRaid& raid, RaidBoss& boss)
{
    const std::vector<const Player*> others = SimulatedMembersOf(world, alliance);
    if (others.empty()) return;
    const int health = HealthOf(boss), wounds = WoundsOf(boss);
    const int most = Now() - boss.since < kOthersWait ? health / 10 * 9 - wounds : health - wounds;
    if (most <= 0) return;
    const auto number = static_cast<std::size_t>(Now() / 180);
    const Player& who = *others[number % others.size()];
    const float share = 0.08f + 0.05f * Chance(Now() / 60, 3);
    const int damage = AddWounds(boss.wounds, std::min(static_cast<int>(share * static_cast<float>(health)), most));
    if (Chance(Now() / 60, 4) < 0.3f) boss.busyUntil = Now() + 20; // the simulated fight takes some time
    Hurt(world, id, raid, boss, who, damage);
    TellAlliance(world, id);
    // After the first chapter the simulated member also requests loot.
    if (raid.chapter == bossRows.Rows().front().chapter || boss.queues.size() > 1) return;
    const std::vector<GameThingInfo> things = LeftBy(std::string(boss.campaign));
    if (!things.empty() && boss.queues.empty())
        boss.queues.push_back({.itemId = things.front().key.Get(), .userIds = {who.Id()}});
}

// A simulated leader asks the player for a donation as soon as raids are unlocked.
void AskForDonation(World& world, const StandingAlliance& alliance)
{
    const Player* leader = SimulatedLeaderOf(world, alliance);
    if (!leader || bossRows.Rows().empty()) return;
    const int level = chapterRows.Get(bossRows.Rows().front().chapter).minLv;
    for (std::size_t place = 0; place < alliance.seats.size(); ++place) {
        Player* member = alliance.seats[place].isCalled ? nullptr : world.Find(std::string(alliance.seats[place].userId));
        if (!member || !IsPlayed(*member) || member->Get<MSG_PLAYER_DATA_RSP>().level < level) continue;
        ChangeAlliance(world, alliance.detail->allianceId).seats[place].isCalled = true;
        Post(*member, SignedBy(*leader, {.title = "MAIL/RAID_CALL", .text = "MAIL/RAID_CALL_TEXT"}));
    }
}

void Step(World& world, const Occasion&)
{
    const std::vector<AllianceEntry> entries = world.Get<AllianceBook>().entries;
    for (const AllianceEntry& entry : entries) {
        const StandingAlliance& alliance = *FindAlliance(world, entry.id);
        if (std::ranges::none_of(alliance.seats, [](const AllianceSeat& seat) { return seat.seen > 0; })) continue;
        AskForDonation(world, alliance);
        for (const ResChapterInfo& row : chapterRows) {
            const std::string name = NameOf(entry.id, row.chapter);
            const StandingRaid& known = world.Get<StandingRaid>(name);
            const bool isAsked = known.asked > 0, isOpen = known.state == AllianceRaidsInProcess;
            const auto waits = [](const RaidBoss& boss) {
                return boss.fell > 0 && !boss.shared && Now() - boss.fell >= kSharedAfter;
            };
            if (!isAsked && !isOpen && std::ranges::none_of(known.bosses, waits)) continue;
            StandingRaid& raid = world.Change<StandingRaid>(name);
            for (RaidBoss& boss : raid.bosses)
                if (waits(boss)) Share(world, boss);
            if (isOpen && Now() >= raid.end) {
                Fail(world, entry.id, raid);
            } else if (isOpen) {
                RaidBoss* boss = BossOf(raid);
                if (boss && Now() / 60 % 3 == 0) TryOne(world, entry.id, alliance, raid, *boss);
            } else if (isAsked) {
                Follow(world, entry.id, alliance, raid);
            }
        }
    }
}
const InCalendar raids{"AllianceRaids", {.step = &Step}};

// The practice player finds a running raid.
const AtEntry practice{[](Player& player) {
    if (player.LogIn().name != Start::kPracticePlayer || !AllianceOf(player) || bossRows.Rows().empty()) return;
    const int chapter = bossRows.Rows().front().chapter;
    if (IsOpen(RaidOf(player, chapter))) return;
    const std::int64_t id = player.Get<MSG_PLAYER_DATA_RSP>().allianceId;
    StandingRaid& raid = ChangeRaid(player, chapter);
    Give(raid, player.Id(), chapterRows.Get(chapter).maxResetCost);
    Open(player.World(), id, raid);
    TryOne(player.World(), id, *AllianceOf(player), raid, *BossOf(raid));
}};

// ---- what a client asks

bool IsRaided(const ResChapterInfo& row, const Player& player)
{
    return row.resetCost > 0 &&
           player.Get<MSG_PLAYER_DATA_RSP>().level >= chapterRows.Get(bossRows.Rows().front().chapter).minLv;
}

AllianceRaidsChapterBrief BriefOf(const Player& player, const ResChapterInfo& row)
{
    const StandingRaid& raid = RaidOf(player, row.chapter);
    AllianceRaidsChapterBrief brief{.chapter = row.chapter, .state = StateOf(raid)};
    if (!IsOverdue(raid)) brief.contributions = raid.gifts;
    if (!raid.bosses.empty()) {
        int progress = 0;
        for (const RaidBoss& boss : raid.bosses) progress += ProgressOf(boss, WoundsOf(boss));
        brief.progress = progress / static_cast<int>(raid.bosses.size());
    }
    brief.everFinished = raid.everFinished;
    brief.isSpecialCampaign = row.specialCampaign;
    if (IsOpen(raid)) brief.remainingTime = (raid.end - Now()) * std::int64_t{1000};
    return brief;
}

const Handler<MSG_ALLIANCE_RAIDS_BRIEF_REQ> brief = [](Player& player) {
    if (!AllianceOf(player)) return player.Refuse(ALLIANCE_NOT_MEMBER);
    MsgAllianceRaidsBriefRsp answer;
    for (const ResChapterInfo& row : chapterRows)
        if (IsRaided(row, player)) answer.chapters.push_back(BriefOf(player, row));
    player.Send<MSG_ALLIANCE_RAIDS_BRIEF_RSP>(std::move(answer));
};

AllianceRaidsRecord RecordOf(const RaidBoss& boss)
{
    AllianceRaidsRecord record{.campaign = boss.campaign, .done = boss.fell > 0};
    for (const CombatHeroState& one : boss.wounds)
        record.heroes.push_back(
            {.id = one.heroId, .casualty = one.casualty, .defeat = one.defeat, .hp = one.maxHp - one.casualty});
    record.drops = LeftBy(std::string(boss.campaign));
    record.tries = boss.tries;
    record.requestQueues = boss.queues;
    record.topRewards = kForTheBest;
    return record;
}

const Handler<MSG_ALLIANCE_RAIDS_CHAPTER_DETAIL_REQ> detail = [](Player& player,
                                                                 const MsgAllianceRaidsChapterDetailReq& request) {
    if (!AllianceOf(player)) return player.Refuse(ALLIANCE_NOT_MEMBER);
    const StandingRaid& raid = RaidOf(player, request.chapter);
    if (!IsOpen(raid)) return player.Refuse(ALLIANCE_RAIDS_NOT_STARTED);
    MsgAllianceRaidsChapterDetailRsp answer;
    AllianceRaidsChapter& chapter = answer.chapter.Make();
    chapter = {.chapter = request.chapter, .endTime = raid.end * std::int64_t{1000}, .state = raid.state};
    chapter.contributions = raid.gifts;
    chapter.donaterCount = static_cast<int>(kTopDonors);
    chapter.isSpecialCampaign = chapterRows.Get(request.chapter).specialCampaign;
    for (const RaidBoss& boss : raid.bosses) {
        chapter.records.push_back(RecordOf(boss));
        if (const AllianceRaidsTry* tries = FindTries(boss, player.Id())) {
            auto& record = answer.campaignRecords.emplace_back(AllianceRaidsCampaignRecord{
                .campaign = boss.campaign, .tryCount = TriesToday(player, boss), .time = tries->time});
            if (tries->totalDamage > 0) // then the player can settle further tries
                record.raidRecord = AllianceCampaignDamageRecord{.campaignId = boss.campaign, .damage = tries->maxDamage};
        }
        if (boss.fell == 0) break; // the next boss isn't there yet
    }
    player.Send<MSG_ALLIANCE_RAIDS_CHAPTER_DETAIL_RSP>(std::move(answer));
};

// The player must have won the chapter in Hell. Special chapters are open to all.
bool MayOpen(const Player& player, const ResChapterInfo& chapter)
{
    if (chapter.specialCampaign) return true;
    const auto end = std::ranges::find_if(
        hellRows, [&](const ResCampaignInfo& node) { return node.chapter == chapter.chapter && node.isFinal; });
    return end != hellRows.end() && HasWon(player, end->uniqueName);
}

// A gift towards the opening, or the fee for joining a fight under way.
const Handler<MSG_ALLIANCE_RAIDS_CHAPTER_RESET_REQ> give = [](Player& player, const MsgAllianceRaidsChapterResetReq& request) {
    const StandingAlliance* alliance = AllianceOf(player);
    if (!alliance) return player.Refuse(ALLIANCE_NOT_MEMBER);
    const ResChapterInfo* row = chapterRows.Find(int(request.chapter));
    if (!row || !IsRaided(*row, player)) return player.Refuse(ALLIANCE_RAIDS_CHPATER_INFO_NOT_FOUND);
    if (!MayOpen(player, *row)) return player.Refuse(ALLIANCE_RAIDS_CHAPTER_SPECIFIC_DIFFICULTY_NOT_DONE);
    const StandingRaid& known = RaidOf(player, row->chapter);
    if (IsOverdue(known)) Fail(player.World(), alliance->detail->allianceId, ChangeRaid(player, row->chapter));
    const int amount = request.contribution;
    if (IsOpen(known)) {
        if (amount != row->entryFee || TakesPart(known, player.Id())) return player.Refuse(ALLIANCE_RAIDS_STILL_IN_PROCESS);
    } else {
        const RaidGift rule{row->resetCost, row->minResetCost, row->maxResetCost};
        if (amount < std::max(std::min(row->minResetCost, row->resetCost - SumOf(known.gifts)), 1))
            return player.Refuse(ALLIANCE_RAIDS_CONTRIBUTE_NOT_ENOUGH);
        if (amount > rule.Left(GivenBy(known.gifts, player.Id()), SumOf(known.gifts), std::numeric_limits<int>::max()))
            return player.Refuse(ALLIANCE_RAIDS_CONTRIBUTE_TOO_MUCH);
    }
    if (!player.Take({{.thing = GameAbilityCurrency, .count = amount}})) return player.Refuse(NOT_ENOUGH_ABILITY_CURRENCY);
    StandingRaid& raid = ChangeRaid(player, row->chapter);
    Give(raid, player.Id(), amount);
    if (!IsOpen(raid)) {
        if (raid.asked == 0) raid.asked = Now();
        if (SumOf(raid.gifts) >= row->resetCost) Open(player.World(), alliance->detail->allianceId, raid);
    }
    player.Send<MSG_ALLIANCE_RAIDS_CHAPTER_RESET_RSP>({.chapter = BriefOf(player, *row), .notify = 1});
};

// ---- what a boss leaves

// Limits the number of items that a player can request from each boss. Top donors can request one more.
bool MayAsk(const StandingRaid& raid, const RaidBoss& boss, std::string_view userId)
{
    int asked = 0;
    for (const AllianceRaidsRequestQueue& queue : boss.queues)
        asked += static_cast<int>(std::ranges::count(queue.userIds, userId));
    const auto top = boss.fell > 0 ? boss.topDonors : TopDonors(raid);
    return asked < kMostRequests + static_cast<int>(std::ranges::count(top, userId));
}

// Whether the item is gone. Once the loot has been shared out, members who fought can still get what no player has received and
// no other member has earned by more damage.
bool IsGone(World& world, const RaidBoss& boss, std::string_view item, const Player& player)
{
    if (!boss.shared) return false;
    const int damage = DamageBy(boss, player.Id());
    const auto isBefore = [&](const std::string& userId) {
        const Player* other = world.Find(userId);
        return (other && IsPlayed(*other)) || DamageBy(boss, userId) > damage;
    };
    const auto* queue = FindIn(boss.queues, item, &AllianceRaidsRequestQueue::itemId);
    return damage < 0 || (queue && std::ranges::any_of(queue->userIds, isBefore));
}

// Puts the player into the queue for an item, or sends it if the loot has been shared out. NONE, or why that isn't possible.
ErrorCode Queue(Player& player, const std::string& campaign, const std::string& item)
{
    const ResAllianceCampaignInfo* row = bossRows.Find(campaign);
    if (!row || !AllianceOf(player)) return ALLIANCE_RAIDS_WARONG_CAMPAIGN;
    const StandingRaid& known = RaidOf(player, row->chapter);
    const auto* found = FindIn(known.bosses, campaign, &RaidBoss::campaign);
    if (!found) return ALLIANCE_RAIDS_CAMPAIGN_HAS_BEEN_DONE;
    if (found->fell == 0 && !IsOpen(known)) return ALLIANCE_RAIDS_NOT_STARTED; // the boss has survived
    const std::vector<GameThingInfo> things = LeftBy(campaign);
    const auto* thing = FindIn(things, item, &GameThingInfo::key);
    if (!thing) return ALLIANCE_RAIDS_ITEM_NOT_IN_CHAPTER_LOOT;
    if (!MayAsk(known, *found, player.Id()) || IsGone(player.World(), *found, item, player))
        return ALLIANCE_RAIDS_CANT_REQUEST_MORE_LOOT;
    if (found->shared) PostLoot(player, *thing);

    RaidBoss& boss = *FindIn(ChangeRaid(player, row->chapter).bosses, campaign, &RaidBoss::campaign);
    std::erase(boss.choosing, player.Id());
    auto* queue = FindIn(boss.queues, item, &AllianceRaidsRequestQueue::itemId);
    if (!queue) queue = &boss.queues.emplace_back(AllianceRaidsRequestQueue{.itemId = item});
    if (!Contains(queue->userIds, player.Id())) queue->userIds.push_back(player.Id());
    std::ranges::stable_sort(queue->userIds, std::greater(), [&](const std::string& userId) { return DamageBy(boss, userId); });
    return NONE;
}

const Handler<MSG_ALLIANCE_RAIDS_LOOT_REQUEST_REQ> ask = [](Player& player, const MsgAllianceRaidsLootRequestReq& request) {
    const std::string campaign(request.campaign), item(request.loot->key);
    if (const ErrorCode trouble = Queue(player, campaign, item); trouble != NONE) return player.Refuse(trouble);
    const int chapter = bossRows.Get(campaign).chapter;
    const auto* boss = FindIn(RaidOf(player, chapter).bosses, campaign, &RaidBoss::campaign);
    player.Send<MSG_ALLIANCE_RAIDS_LOOT_REQUEST_RSP>(
        {.queue = *FindIn(boss->queues, item, &AllianceRaidsRequestQueue::itemId), .chapter = chapter, .campaign = campaign});
};

// A report with loot can't be left without a request. If the game was closed there and the boss has fallen since, the first
// item that is left counts as requested.
const BeforeEntry unchosen{[](Player& player) {
    if (player.Plays() || !AllianceOf(player)) return; // the report may still be open
    for (const ResAllianceCampaignInfo& row : bossRows) {
        const auto* boss = FindIn(RaidOf(player, row.chapter).bosses, row.name, &RaidBoss::campaign);
        if (!boss || boss->fell == 0 || !Contains(boss->choosing, player.Id())) continue;
        const auto isNew = [&](const GameThingInfo& thing) {
            const auto* queue = FindIn(boss->queues, thing.key.Get(), &AllianceRaidsRequestQueue::itemId);
            return !queue || !Contains(queue->userIds, player.Id());
        };
        for (const GameThingInfo& thing : LeftBy(row.name))
            if (isNew(thing) && Queue(player, row.name, std::string(thing.key)) == NONE) break;
    }
}};

// ---- the fight

std::vector<MemHero> TeamFor(const Player& player, const MsgCombatInitReq& request)
{
    return TeamOf(player, BattleTeam_Raids, request.campaignName);
}

std::vector<GameThingInfo> Cost(const Player& player, const MsgCombatInitRsp& battle)
{
    const ResAllianceCampaignInfo& row = bossRows.Get(std::string(battle.campaignName));
    const RaidBoss* boss = BossOf(RaidOf(player, row.chapter));
    return {{.thing = GameFoodCurrency, .count = boss ? ValueAfter(row.foodCost, TriesToday(player, *boss)) : 0}};
}

ErrorCode WhyGone(const Player& player, std::string_view campaign)
{
    const ResAllianceCampaignInfo* row = bossRows.Find(std::string(campaign));
    if (!row) return ALLIANCE_RAIDS_WARONG_CAMPAIGN;
    if (!AllianceOf(player)) return ALLIANCE_NOT_MEMBER;
    const StandingRaid& raid = RaidOf(player, row->chapter);
    const RaidBoss* next = BossOf(raid);
    if (IsOpen(raid) && next && next->campaign == campaign) return NONE;
    const auto* boss = FindIn(raid.bosses, campaign, &RaidBoss::campaign);
    return boss && boss->fell > 0 ? ALLIANCE_RAIDS_CAMPAIGN_HAS_BEEN_DONE : ALLIANCE_RAIDS_NOT_STARTED;
}
ErrorCode Gone(Player& player, const MsgCombatInitReq& request) { return WhyGone(player, request.campaignName); }

// Whether the player has to wait, or can't take part.
ErrorCode Trouble(const Player& player, const StandingRaid& raid)
{
    if (!TakesPart(raid, player.Id())) return ALLIANCE_RAIDS_CONTRIBUTE_NOT_ENOUGH;
    return BossOf(raid)->busyUntil > Now() ? ALLIANCE_RAIDS_CAMPAIGN_STILL_IN_BATTLE : NONE;
}

ErrorCode Begin(Player& player, const MsgCombatInitReq& request, MsgCombatInitRsp& battle)
{
    const ResAllianceCampaignInfo& row = bossRows.Get(std::string(request.campaignName));
    const StandingRaid& raid = RaidOf(player, row.chapter);
    if (const ErrorCode trouble = Trouble(player, raid); trouble != NONE) return trouble;
    if (!player.Has(Cost(player, battle))) return NOT_ENOUGH_FOOD;
    battle.scene = row.sceneName;
    battle.configuredHeros = EnemiesOf(row.EncounterId(), CampaignDifficultyNormal);
    battle.state = BossOf(raid)->wounds;
    return NONE;
}

AllianceCampaignResult ResultOf(Player& player, const ResAllianceCampaignInfo& row, StandingRaid& raid, RaidBoss& boss,
                                int before, int damage, std::int64_t battle = 0, bool isWon = false)
{
    AllianceCampaignResult result{.progress = ProgressOf(boss, WoundsOf(boss)),
                                  .progressInc = ProgressOf(boss, WoundsOf(boss)) - ProgressOf(boss, before),
                                  .damageDealt = damage};
    if (damage > 0 && MayAsk(raid, boss, player.Id())) { // else the report has nothing to choose
        result.lootDrops = LeftBy(row.name);
        if (!Contains(boss.choosing, player.Id())) boss.choosing.emplace_back(player.Id());
    }
    if (const int coins = result.progressInc / 100; coins > 0) { // one for each hundredth
        result.damageReward = GameThingInfo{.thing = GameAllianceCurrency, .count = coins};
        player.Give({*result.damageReward});
    }
    Hurt(player.World(), player.Get<MSG_PLAYER_DATA_RSP>().allianceId, raid, boss, player, damage, battle, isWon);
    return result;
}

void End(Player& player, const MsgCombatInitRsp& battle, const MsgCombatEndReq& report, MsgCombatEndRsp& answer)
{
    const ResAllianceCampaignInfo& row = bossRows.Get(std::string(battle.campaignName));
    StandingRaid& raid = ChangeRaid(player, row.chapter);
    const auto boss = std::ranges::find(raid.bosses, row.name, &RaidBoss::campaign);
    if (boss == raid.bosses.end() || !IsOpen(raid) || boss->fell > 0) { // the others were quicker, or the time is up
        const int progress = boss == raid.bosses.end() || boss->fell > 0 ? kWhole : ProgressOf(*boss, WoundsOf(*boss));
        answer.allianceCampaignResult = AllianceCampaignResult{.progress = progress, .progressInc = 0, .damageDealt = 0};
        answer.rewards = PaidFor(player);
        return;
    }
    const int before = WoundsOf(*boss);
    const int damage = AddWounds(boss->wounds, battle, report); // those of the boss's companions aren't kept
    answer.allianceCampaignResult =
        ResultOf(player, row, raid, *boss, before, damage, battle.battleId, answer.result == CombatResult_Victory);
}

const BattleKind fight{{.mode = BATTLE_MODE_ALLIANCE_CAMPAIGN,
                        .team = BattleTeam_Raids,
                        .heroes = &TeamFor,
                        .gone = &Gone,
                        .begin = &Begin,
                        .cost = &Cost,
                        .end = &End,
                        .keepsCost = true}};

// After a first fight, a player can settle further ones without fighting. They count like the player's usual fight.
const Handler<MSG_ALLIANCE_CAMPAIGN_RAID_REQ> settle = [](Player& player, const MsgAllianceCampaignRaidReq& request) {
    if (const ErrorCode gone = WhyGone(player, request.campaignId); gone != NONE) return player.Refuse(gone);
    const ResAllianceCampaignInfo& row = bossRows.Get(std::string(request.campaignId));
    const StandingRaid& known = RaidOf(player, row.chapter);
    if (const ErrorCode trouble = Trouble(player, known); trouble != NONE) return player.Refuse(trouble);
    const AllianceRaidsTry* tries = FindTries(*BossOf(known), player.Id());
    if (!tries || tries->totalDamage < 1) return player.Refuse(CAMPAIGN_RECORD_NOT_SUPPORT_RAID);
    const int usual = tries->totalDamage / tries->tryCount;
    const int food = ValueAfter(row.raidFoodCost, TriesToday(player, *BossOf(known)));
    if (!player.Take({{.thing = GameFoodCurrency, .count = food}})) return player.Refuse(NOT_ENOUGH_FOOD);
    StandingRaid& raid = ChangeRaid(player, row.chapter);
    RaidBoss& boss = *BossOf(raid);
    const int before = WoundsOf(boss), damage = AddWounds(boss.wounds, usual);
    MsgAllianceCampaignRaidRsp& answer = player.Send<MSG_ALLIANCE_CAMPAIGN_RAID_RSP>({});
    answer.allianceCampaignResult = ResultOf(player, row, raid, boss, before, damage);
};

} // namespace

} // namespace kelmor::practice
