#include "engine/Find.h"
#include "engine/Numbers.h"
#include "proto/player.pb.h"
#include "server/Alliances.h"
#include "server/Handler.h"
#include "server/Residents.h"
#include "server/Sheet.h"
#include "server/Time.h"
#include "server/features/Heroes.h"

#include <algorithm>

// Heroes that members lend to each other. Simulated members always lend their first hero.
namespace kelmor::practice
{

namespace
{

const ServerSetting<int> kPerHire{"AllianceGuardianIncomePerHire", 0}, kPerHour{"AllianceGuardianIncomePerHour", 0};
constexpr std::size_t kPlaces = 3;
constexpr std::int64_t kHour = 3'600'000; // ms

const MemHero* FindLendable(const Player& owner, std::string_view id)
{
    const MemHero* hero = FindHero(owner, id);
    return hero && hero->state == HERO_STATE_READY ? hero : nullptr;
}

// The hero's present data, not that of the time of lending. For other players the id contains the owner.
HeroInfo CardOf(const MemHero& hero, std::string_view owner = {})
{
    HeroInfo card = InfoOf(hero);
    if (!owner.empty()) card.id = std::string(hero.id) + "@" + std::string(owner);
    return card;
}

// "HC004@17": the hero's and the owner's id.
std::pair<std::string, std::string> NamesOf(std::string_view heroId)
{
    const std::size_t mark = heroId.find('@');
    if (mark == heroId.npos) return {std::string(heroId), {}};
    return {std::string(heroId.substr(0, mark)), std::string(heroId.substr(mark + 1))};
}

std::vector<std::string> LentBy(const Player& owner, const AllianceSeat& seat)
{
    std::vector<std::string> ids;
    if (IsPlayed(owner)) {
        for (const AllianceGuardianInfo& guardian : seat.guardians)
            if (guardian.hero.Has()) ids.emplace_back(guardian.hero->id);
    } else if (const auto& heroes = owner.Get<MSG_PLAYER_DATA_RSP>().heroInfo; !heroes.empty()) {
        ids.emplace_back(heroes.front().heroInfo->id);
    }
    return ids;
}

std::vector<AllianceGuardianInfo> OfOthers(Player& player, const StandingAlliance& alliance)
{
    std::vector<AllianceGuardianInfo> others;
    for (const AllianceSeat& seat : alliance.seats) {
        const Player* owner = seat.userId == player.Id() ? nullptr : player.Other(seat.userId);
        if (!owner) continue;
        for (const std::string& id : LentBy(*owner, seat))
            if (const MemHero* hero = FindLendable(*owner, id))
                others.push_back({.hero = CardOf(*hero, owner->Id()), .time = seat.since * std::int64_t{1000}});
    }
    return others;
}

std::vector<AllianceGuardianInfo> OwnOf(const Player& player, const StandingAlliance& alliance)
{
    std::vector<AllianceGuardianInfo> own;
    if (const AllianceSeat* seat = FindSeat(alliance, player.Id())) own = seat->guardians;
    own.resize(kPlaces);
    for (AllianceGuardianInfo& guardian : own)
        if (const MemHero* hero = guardian.hero.Has() ? FindLendable(player, guardian.hero->id) : nullptr)
            guardian.hero = CardOf(*hero);
    return own;
}

const Handler<MSG_ALLIANCE_GUARDIANS_REQ> guardians = [](Player& player) {
    const StandingAlliance* alliance = AllianceOf(player);
    if (!alliance) return player.Refuse(ALLIANCE_NOT_MEMBER);
    player.Send<MSG_ALLIANCE_GUARDIANS_RSP>(
        {.guardians =
             AllianceGuardiansDetail{.ownGuardians = OwnOf(player, *alliance), .otherGuardians = OfOthers(player, *alliance)}});
};

const Handler<MSG_ALLIANCE_GUARDIANS_HIREABLE_REQ> hireable = [](Player& player) {
    MsgAllianceGuardiansHireableRsp answer;
    if (const StandingAlliance* alliance = AllianceOf(player)) answer.guardians = OfOthers(player, *alliance);
    player.Send<MSG_ALLIANCE_GUARDIANS_HIREABLE_RSP>(std::move(answer));
};

const Handler<MSG_ALLIANCE_GUARDIAN_DISPATCH_REQ> dispatch = [](Player& player, const MsgAllianceGuardianDispatchReq& request) {
    AllianceSeat* own = SeatOf(player);
    if (!own) return player.Refuse(ALLIANCE_NOT_MEMBER);
    AllianceSeat& seat = *own;
    const auto place = static_cast<std::size_t>(request.index);
    const MemHero* hero = FindLendable(player, request.heroId);
    if (!hero) return player.Refuse(ALLIANCE_GUARDIAN_NOT_FOUND);
    seat.guardians.resize(kPlaces);
    const bool isLent =
        std::ranges::any_of(seat.guardians, [&](const auto& one) { return one.hero->id == request.heroId.Get(); });
    if (place >= kPlaces || seat.guardians[place].hero.Has() || isLent) return player.Refuse(ALLIANCE_GUARDIAN_NUM_LIMIT);
    seat.guardians[place] = {.hero = CardOf(*hero), .time = NowMilliseconds(), .totalEarned = 0};
    player.Send<MSG_ALLIANCE_GUARDIAN_DISPATCH_RSP>({.index = request.index, .guardian = seat.guardians[place]});

    // Members that lend heroes are promoted if the alliance has a simulated leader.
    StandingAlliance& alliance = ChangeAlliance(player.World(), player.Get<MSG_PLAYER_DATA_RSP>().allianceId);
    const Player* leader = SimulatedLeaderOf(player.World(), alliance);
    if (seat.position != AlliancePosMember || !leader) return;
    seat.position = AlliancePosOfficer;
    NoteDeed(alliance, *leader, "PROMOTE", player);
    TellMembers(player.World(), alliance, MSG_ALLIANCE_INFO_REQ);
};

const Handler<MSG_ALLIANCE_GUARDIAN_RECALL_REQ> recall = [](Player& player, const MsgAllianceGuardianRecallReq& request) {
    AllianceSeat* seat = SeatOf(player);
    if (!seat) return player.Refuse(ALLIANCE_NOT_MEMBER);
    auto* guardian = FindIn(seat->guardians, [&](const AllianceGuardianInfo& one) {
        return one.hero.Has() && one.hero->id == request.heroId.Get();
    });
    if (!guardian) return player.Refuse(ALLIANCE_GUARDIAN_NOT_FOUND);
    const int earned = EarnedBy(*guardian);
    *guardian = {};
    player.Send<MSG_ALLIANCE_GUARDIAN_RECALL_RSP>({.heroId = request.heroId});
    if (earned > 0) player.Give({{.thing = GameAllianceCurrency, .count = earned}});
};

} // namespace

int EarnedBy(const AllianceGuardianInfo& guardian)
{
    if (!guardian.hero.Has()) return 0;
    const int hours = static_cast<int>((NowMilliseconds() - guardian.time) / kHour);
    return guardian.totalEarned * kPerHire + std::max(hours, 0) * kPerHour;
}

void NoteHires(Player& player, const std::vector<MemHero>& team)
{
    const StandingAlliance* alliance = AllianceOf(player);
    for (const MemHero& hero : team) {
        const auto [id, ownerId] = NamesOf(hero.id);
        const AllianceSeat* seat = alliance && !ownerId.empty() ? FindSeat(*alliance, ownerId) : nullptr;
        if (!seat) continue;
        const auto lent = std::ranges::find_if(seat->guardians, [&](const auto& one) { return one.hero->id == id; });
        if (lent == seat->guardians.end()) continue; // lent by a simulated member
        auto& seats = ChangeAlliance(player.World(), alliance->detail->allianceId).seats;
        for (AllianceGuardianInfo& guardian : std::ranges::find(seats, ownerId, &AllianceSeat::userId)->guardians)
            if (guardian.hero->id == id) guardian.totalEarned += 1;
    }
}

std::optional<MemHero> HiredHero(const Player& player, std::string_view heroId)
{
    const auto [id, ownerId] = NamesOf(heroId);
    const StandingAlliance* alliance = ownerId.empty() ? nullptr : AllianceOf(player);
    if (!alliance) return {};
    const AllianceSeat* seat = FindSeat(*alliance, ownerId);
    const Player* owner = seat && ownerId != player.Id() ? player.Other(ownerId) : nullptr;
    if (!owner || !Contains(LentBy(*owner, *seat), id)) return {};
    const MemHero* lent = FindLendable(*owner, id);
    if (!lent) return {};
    MemHero hero = *lent;
    const int level = player.Get<MSG_PLAYER_DATA_RSP>().level;
    hero.id = heroId;
    hero.level = std::min<int>(hero.level, level);
    for (std::int32_t& ability : hero.abilityLevels) ability = std::min(ability, level);
    hero.awakening = {};
    hero.troopId = {};
    hero.power = ShownPowerOf(hero);
    return hero;
}

} // namespace kelmor::practice
