#include "server/Alliances.h"

#include "engine/Find.h"
#include "engine/Guard.h"
#include "engine/Numbers.h"
#include "engine/Random.h"
#include "proto/player.pb.h"
#include "server/Calendar.h"
#include "server/Mail.h"
#include "server/Residents.h"
#include "server/Sheet.h"
#include "server/Time.h"

#include <algorithm>

namespace kelmor::practice
{

namespace
{

struct AllianceRow
{
    std::string name, country, declaration, notice;
    int logo = 0, level = 0;
    AllianceType type = AT_OPEN;
    int handsOverAfter = 0;          // days, to a player who is an officer; 0: never
    std::vector<std::string> rivals; // names of each player's rivals in it; the first is the leader
};
const ServerSheet<AllianceRow> rows{"PracticeAlliances", [](Columns<AllianceRow>& column) {
                                        column("Name", &AllianceRow::name).Key();
                                        column("Logo", &AllianceRow::logo);
                                        column("Country", &AllianceRow::country);
                                        column("Type", &AllianceRow::type, Match::Contains);
                                        column("Level", &AllianceRow::level);
                                        column("HandsOverAfter", &AllianceRow::handsOverAfter);
                                        column("Rivals", &AllianceRow::rivals, ';');
                                        column("Declaration", &AllianceRow::declaration);
                                        column("Notice", &AllianceRow::notice);
                                    }};

constexpr int kDay = 86'400, kHour = 3600;
constexpr int kThinksFor = 60;                 // seconds until an application is accepted
constexpr int kFirstAsks = 20, kNextAsks = 60; // when residents apply to a player's new alliance, in seconds
constexpr int kAllHaveAsked = -1;              // value of `founded`
constexpr std::size_t kKeptDeeds = 50;

std::string NameOf(std::int64_t id) { return std::to_string(id); }

void Settle(World& world, const AllianceRow& row, const std::string& rivalsOf, const std::vector<Player*>& people)
{
    StandingAlliance& alliance = FoundAlliance(world, row.name, rivalsOf);
    AllianceDetail& detail = alliance.detail.Make();
    detail.logo = row.logo;
    detail.country = row.country;
    detail.type = row.type;
    detail.levelReq = row.level;
    detail.declaration = row.declaration;
    detail.notice = row.notice;
    for (Player* who : people) {
        const Resident* resident = FindResident(*who);
        Seat(alliance, *who,
             resident                 ? Parse<AlliancePosition>("AlliancePos" + resident->position).value_or(AlliancePosMember)
             : alliance.seats.empty() ? AlliancePosLeader
                                      : AlliancePosMember);
    }
}

void SettleResidents(World& world)
{
    if (!world.Get<AllianceBook>().entries.empty()) return;
    const std::vector<Player*> everybody = world.Everybody();
    for (const AllianceRow& row : rows) {
        if (!row.rivals.empty()) continue;
        std::vector<Player*> people = everybody;
        std::erase_if(people, [&](const Player* who) {
            const Resident* resident = FindResident(*who);
            return !resident || resident->alliance != row.name;
        });
        Settle(world, row, {}, people);
    }
}

// Called repeatedly, because the player gets more rivals over time.
void SettleRivals(Player& player)
{
    World& world = player.World();
    const std::vector<Player*> rivals = Rivals(player);
    if (std::ranges::all_of(rivals, [](const Player* rival) { return rival->Get<MSG_PLAYER_DATA_RSP>().allianceId > 0; }))
        return;
    for (const AllianceRow& row : rows) {
        const auto& entries = world.Get<AllianceBook>().entries;
        const auto known = std::ranges::find_if(
            entries, [&](const AllianceEntry& entry) { return entry.rivalsOf == player.Id() && entry.name == row.name; });
        std::vector<Player*> people;
        for (const std::string& name : row.rivals)
            for (Player* rival : rivals)
                if (rival->Get<MSG_PLAYER_DATA_RSP>().name == name && rival->Get<MSG_PLAYER_DATA_RSP>().allianceId < 1 &&
                    (known == entries.end() || !Contains(FindAlliance(world, known->id)->refused, rival->Id())))
                    people.push_back(rival);
        if (people.empty()) continue;
        if (known == entries.end())
            Settle(world, row, player.Id(), people);
        else
            for (Player* rival : people) Seat(ChangeAlliance(world, known->id), *rival, AlliancePosMember);
    }
}

// ---- what happens between requests

// Alliances founded before this was stored are recognised by their log.
bool IsFoundedByPlayer(const StandingAlliance& alliance)
{
    return alliance.byPlayer || Contains(alliance.deeds, std::string_view("FOUND"), &AllianceRecordInfo::operation);
}

// Whether a player has visited the alliance lately. False for simulated members.
bool IsSeen(const AllianceSeat& seat) { return seat.seen > 0 && seat.seen + 3 * kDay > Now(); }

// Chooses a new leader if there is none. Simulated members don't lead an alliance that a player has founded.
void EnsureLeader(StandingAlliance& alliance)
{
    if (Contains(alliance.seats, AlliancePosLeader, &AllianceSeat::position)) return;
    const bool isPlayers = IsFoundedByPlayer(alliance);
    auto* heir = FindIn(alliance.seats, [&](const AllianceSeat& seat) { return !isPlayers || seat.seen > 0; });
    if (heir) heir->position = AlliancePosLeader;
}

// Removes members whose accounts are gone. An account that can't be read remains a member. A new account may have the id of a
// deleted one.
void DropMissing(World& world, std::int64_t id)
{
    const auto isMissing = [&](const AllianceSeat& seat) {
        const Player* member = world.Find(std::string(seat.userId));
        return member ? member->Get<MSG_PLAYER_DATA_RSP>().allianceId != id : !world.Has(std::string(seat.userId));
    };
    if (std::ranges::none_of(FindAlliance(world, id)->seats, isMissing)) return;
    StandingAlliance& alliance = ChangeAlliance(world, id);
    std::erase_if(alliance.seats, isMissing);
    EnsureLeader(alliance);
}

// Simulated members don't keep up an alliance that a player has founded.
bool IsDeserted(const StandingAlliance& alliance)
{
    return std::ranges::none_of(alliance.seats, [](const AllianceSeat& seat) { return seat.seen > 0; }) &&
           (alliance.seats.empty() || IsFoundedByPlayer(alliance));
}

void LetIn(World& world, std::int64_t id, Player& leader)
{
    const std::vector<AllianceAsker> askers = FindAlliance(world, id)->askers;
    for (const AllianceAsker& asker : askers)
        if (asker.since + kThinksFor <= Now())
            if (Player* player = world.Find(std::string(asker.userId))) Accept(leader, *player);
}

// Residents without an alliance can apply to any. If the sheets name no alliance for them, they also leave a simulated one for
// an alliance that a player has founded.
bool MayApply(World& world, const Player& who, const StandingAlliance& to)
{
    const Resident* resident = FindResident(who);
    if (!resident) return false;
    const StandingAlliance* now = FindAlliance(world, who.Get<MSG_PLAYER_DATA_RSP>().allianceId);
    const AllianceSeat* seat = now ? FindSeat(*now, who.Id()) : nullptr;
    return !seat || (resident->alliance.empty() && IsFoundedByPlayer(to) && !IsFoundedByPlayer(*now) &&
                     seat->position != AlliancePosLeader);
}

void LetResidentsApply(World& world, std::int64_t id)
{
    const auto due = [&] {
        const StandingAlliance& alliance = *FindAlliance(world, id);
        return alliance.founded + kFirstAsks + kNextAsks * alliance.called;
    };
    if (due() > Now()) return;
    std::vector<std::string> people;
    for (const Player* who : world.Everybody())
        if (MayApply(world, *who, *FindAlliance(world, id))) people.push_back(who->Id());
    while (due() <= Now()) {
        const StandingAlliance& known = *FindAlliance(world, id);
        const auto* next = FindIn(people, [&](const std::string& who) {
            return !Contains(known.askers, who, &AllianceAsker::userId) && !Contains(known.refused, who);
        });
        if (!next) {
            ChangeAlliance(world, id).founded = kAllHaveAsked;
            return;
        }
        StandingAlliance& alliance = ChangeAlliance(world, id);
        alliance.askers.push_back({.userId = *next, .since = due()});
        alliance.called += 1;
        TellMembers(world, alliance, MSG_ALLIANCE_INFO_REQ);
    }
}

// A simulated leader makes room for a player who has been an officer for long enough and still visits the alliance.
void HandOver(World& world, std::int64_t id, Player& leader)
{
    const StandingAlliance& alliance = *FindAlliance(world, id);
    const int days = rows.Get(std::string(alliance.detail->name)).handsOverAfter;
    if (days < 1) return;
    for (const AllianceSeat& seat : alliance.seats) {
        const int ready = std::max<int>(seat.since, seat.handedOver) + days * kDay;
        if (seat.position != AlliancePosOfficer || ready > Now() || !IsSeen(seat)) continue;
        Player* heir = world.Find(std::string(seat.userId));
        if (!heir) continue;
        Post(*heir, SignedBy(leader, {.title = "MAIL/ALLIANCE_LEAD", .text = "MAIL/ALLIANCE_LEAD_TEXT"}));
        return PassLead(leader, *heir);
    }
}

void Live(World& world)
{
    static thread_local bool isLiving = false;
    if (std::exchange(isLiving, true)) return;
    const Guard done = [] { isLiving = false; };
    const std::vector<AllianceEntry> entries = world.Get<AllianceBook>().entries;
    for (const AllianceEntry& entry : entries) {
        const StandingAlliance& alliance = *FindAlliance(world, entry.id);
        if (IsDeserted(alliance)) {
            Dissolve(world, entry.id);
            continue;
        }
        // Nobody could apply to alliances that were founded while residents didn't leave theirs.
        const bool isForgotten = alliance.founded == 0 && IsFoundedByPlayer(alliance);
        if (alliance.founded > 0 || isForgotten) LetResidentsApply(world, entry.id);
        const bool mayHandOver = std::ranges::any_of(
            alliance.seats, [](const AllianceSeat& seat) { return seat.seen > 0 && seat.position == AlliancePosOfficer; });
        Player* leader = alliance.askers.empty() && !mayHandOver ? nullptr : SimulatedLeaderOf(world, alliance);
        if (!leader) continue;
        LetIn(world, entry.id, *leader);
        if (mayHandOver) HandOver(world, entry.id, *leader);
    }
}

// Once an hour, lent heroes are hired with a certain chance.
void Step(World& world, const Occasion&)
{
    for (const AllianceEntry& entry : world.Get<AllianceBook>().entries) DropMissing(world, entry.id);
    Live(world);
    if (Now() % kHour != 0) return;
    for (const AllianceEntry& entry : world.Get<AllianceBook>().entries) {
        const StandingAlliance& alliance = *FindAlliance(world, entry.id);
        for (std::size_t i = 0; i < alliance.seats.size(); ++i)
            for (std::size_t place = 0; place < alliance.seats[i].guardians.size(); ++place) {
                if (!alliance.seats[i].guardians[place].hero.Has() || alliance.seats.size() < 2) continue;
                if (Chance(Now(), static_cast<int>(i * 8 + place), 63) > 0.3f) continue;
                auto& guardian = ChangeAlliance(world, entry.id).seats[i].guardians[place];
                guardian.totalEarned += 1;
            }
    }
}
const InCalendar calendar{"Alliances", {.step = &Step}};

} // namespace

// ---- alliances and members

const StandingAlliance* FindAlliance(World& world, std::int64_t id)
{
    const StandingAlliance& alliance = world.Get<StandingAlliance>(NameOf(id));
    return alliance.detail.Has() ? &alliance : nullptr;
}

StandingAlliance& ChangeAlliance(World& world, std::int64_t id) { return world.Change<StandingAlliance>(NameOf(id)); }

const StandingAlliance* AllianceOf(const Player& player)
{
    if (player.Get<MSG_PLAYER_DATA_RSP>().allianceId < 1) return nullptr;
    Live(player.World());
    const StandingAlliance* alliance = FindAlliance(player.World(), player.Get<MSG_PLAYER_DATA_RSP>().allianceId);
    return alliance && FindSeat(*alliance, player.Id()) ? alliance : nullptr;
}

std::vector<const StandingAlliance*> AlliancesAround(Player& player)
{
    World& world = player.World();
    SettleResidents(world);
    SettleRivals(player);
    Live(world);
    std::vector<const StandingAlliance*> all;
    for (const AllianceEntry& entry : world.Get<AllianceBook>().entries)
        if (entry.rivalsOf.empty() || entry.rivalsOf == player.Id()) all.push_back(FindAlliance(world, entry.id));
    return all;
}

const AllianceSeat* FindSeat(const StandingAlliance& alliance, std::string_view userId)
{
    return FindIn(alliance.seats, userId, &AllianceSeat::userId);
}

AllianceSeat* SeatOf(Player& member)
{
    const StandingAlliance* alliance = AllianceOf(member);
    if (!alliance) return nullptr;
    return FindIn(ChangeAlliance(member.World(), alliance->detail->allianceId).seats, member.Id(), &AllianceSeat::userId);
}

AlliancePosition PositionOf(const Player& player)
{
    const StandingAlliance* alliance = AllianceOf(player);
    const AllianceSeat* seat = alliance ? FindSeat(*alliance, player.Id()) : nullptr;
    return seat ? seat->position.Get() : AlliancePosMember;
}

std::vector<Player*> MembersOf(World& world, const StandingAlliance& alliance)
{
    std::vector<Player*> members;
    for (const AllianceSeat& seat : alliance.seats)
        if (Player* member = world.Find(std::string(seat.userId))) members.push_back(member);
    return members;
}

std::vector<const Player*> SimulatedMembersOf(World& world, const StandingAlliance& alliance)
{
    std::vector<const Player*> members;
    for (const Player* member : MembersOf(world, alliance))
        if (!IsPlayed(*member)) members.push_back(member);
    return members;
}

Player* LeaderOf(World& world, const StandingAlliance& alliance)
{
    const auto* seat = FindIn(alliance.seats, AlliancePosLeader, &AllianceSeat::position);
    return seat ? world.Find(std::string(seat->userId)) : nullptr;
}

Player* SimulatedLeaderOf(World& world, const StandingAlliance& alliance)
{
    const auto* leader = FindIn(alliance.seats, AlliancePosLeader, &AllianceSeat::position);
    if (leader && leader->seen > 0 && (IsSeen(*leader) || std::ranges::none_of(alliance.seats, &IsSeen))) return nullptr;
    Player* highest = nullptr;
    int rank = -1;
    for (const AllianceSeat& seat : alliance.seats) {
        Player* member = seat.seen < 1 && seat.position > rank ? world.Find(std::string(seat.userId)) : nullptr;
        if (!member) continue;
        highest = member;
        rank = seat.position;
    }
    return highest;
}

int PowerOf(World& world, const StandingAlliance& alliance)
{
    int power = 0;
    for (const Player* member : MembersOf(world, alliance)) power += TeamPowerOf(*member);
    return power;
}

void TellMembers(World& world, const StandingAlliance& alliance, MessageId question)
{
    for (Player* member : MembersOf(world, alliance)) member->TellLater(question);
}

void NoteDeed(StandingAlliance& alliance, const Player& who, std::string_view deed, const Player& whom)
{
    alliance.deeds.push_back({.executorId = who.Id(),
                              .executorName = who.Get<MSG_PLAYER_DATA_RSP>().name,
                              .targetId = whom.Id(),
                              .targetName = whom.Get<MSG_PLAYER_DATA_RSP>().name,
                              .operation = deed,
                              .time = NowMilliseconds()});
    if (alliance.deeds.size() > kKeptDeeds) alliance.deeds.erase(alliance.deeds.begin());
}

// ---- joining and leaving

StandingAlliance& FoundAlliance(World& world, std::string_view name, std::string_view rivalsOf)
{
    AllianceBook& book = world.Change<AllianceBook>();
    book.last += 1;
    book.entries.push_back({.id = book.last, .name = name, .rivalsOf = rivalsOf});
    StandingAlliance& alliance = ChangeAlliance(world, book.last);
    alliance.detail = AllianceDetail{.allianceId = book.last, .name = name};
    return alliance;
}

void Seat(StandingAlliance& alliance, Player& player, AlliancePosition position)
{
    alliance.seats.push_back(
        {.userId = player.Id(), .position = position, .since = Now(), .seen = IsPlayed(player) ? Now() : 0});
    MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
    data.allianceId = alliance.detail->allianceId;
    data.allianceName = alliance.detail->name;
    player.TellLater(MSG_ALLIANCE_MINI_UPDATE_REQ); // the alliance may have a boss of its own
}

void Rise(StandingAlliance& alliance, std::string_view userId, AlliancePosition position)
{
    auto* seat = FindIn(alliance.seats, userId, &AllianceSeat::userId);
    if (seat) seat->position = position;
}

void StopAsking(World& world, const Player& player)
{
    for (const AllianceEntry& entry : world.Get<AllianceBook>().entries) {
        const StandingAlliance& alliance = *FindAlliance(world, entry.id);
        if (Contains(alliance.askers, player.Id(), &AllianceAsker::userId))
            std::erase_if(ChangeAlliance(world, entry.id).askers,
                          [&](const AllianceAsker& asker) { return asker.userId == player.Id(); });
    }
}

void Accept(Player& who, Player& asker)
{
    World& world = who.World();
    const std::int64_t id = who.Get<MSG_PLAYER_DATA_RSP>().allianceId;
    StopAsking(world, asker);
    if (const std::int64_t before = asker.Get<MSG_PLAYER_DATA_RSP>().allianceId; FindAlliance(world, before)) {
        NoteDeed(ChangeAlliance(world, before), asker, "LEAVE", asker);
        Unseat(asker);
        EnsureLeader(ChangeAlliance(world, before)); // the asker may have become its leader meanwhile
    }
    StandingAlliance& alliance = ChangeAlliance(world, id);
    Seat(alliance, asker, AlliancePosMember);
    NoteDeed(alliance, who, "ACCEPT", asker);
    TellMembers(world, alliance, MSG_ALLIANCE_INFO_REQ);
    asker.Send<MSG_PLAYER_PUSH_EVENT_NTY>(
        {.pushEvents = {{.type = PET_ALLIANCE_CHANGED, .allianceId = id, .allianceEvent = AE_JOIN}}});
}

void PassLead(Player& who, Player& to)
{
    StandingAlliance& alliance = ChangeAlliance(who.World(), who.Get<MSG_PLAYER_DATA_RSP>().allianceId);
    for (AllianceSeat& seat : alliance.seats) {
        if (seat.position != AlliancePosLeader) continue;
        seat.position = AlliancePosOfficer;
        seat.handedOver = Now(); // so that the lead isn't passed on again at once
    }
    Rise(alliance, to.Id(), AlliancePosLeader);
    NoteDeed(alliance, who, "LEAD", to);
    TellMembers(who.World(), alliance, MSG_ALLIANCE_INFO_REQ);
}

void Unseat(Player& player)
{
    World& world = player.World();
    MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
    StandingAlliance& alliance = ChangeAlliance(world, data.allianceId);
    int earned = 0;
    if (const AllianceSeat* seat = FindSeat(alliance, player.Id()))
        for (const AllianceGuardianInfo& guardian : seat->guardians) earned += EarnedBy(guardian);
    std::erase_if(alliance.seats, [&](const AllianceSeat& seat) { return seat.userId == player.Id(); });
    data.allianceId = 0;
    data.allianceName = "";
    data.allainceWarStart = false;
    if (earned > 0) player.Give({{.thing = GameAllianceCurrency, .count = earned}});
    TellMembers(world, alliance, MSG_ALLIANCE_INFO_REQ);
    player.TellLater(MSG_ALLIANCE_MINI_UPDATE_REQ); // the alliance's boss is gone, too
}

void Dissolve(World& world, std::int64_t id)
{
    for (Player* member : MembersOf(world, *FindAlliance(world, id))) Unseat(*member);
    std::erase_if(world.Change<AllianceBook>().entries, [&](const AllianceEntry& entry) { return entry.id == id; });
    world.Drop<StandingAlliance>(NameOf(id));
}

} // namespace kelmor::practice
