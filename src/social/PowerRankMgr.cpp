#include "social/PowerRankMgr.h"

#include "config/Session.h"
#include "engine/Find.h"

#include <algorithm>
#include <array>

namespace kelmor
{
using namespace proto;

namespace
{
struct State
{
    std::array<PowerRankMgr::List, std::size_t(RankList::Count)> lists;
    std::vector<PlayerPowerRankRewardData> rewards;
    Deadline end;
};
Session<State> s;

PowerRankMgr::List& ListOf(RankList list) { return s->lists.at(static_cast<std::size_t>(list)); }

struct Dungeon
{
    std::string_view id;
    RankList list;
};
constexpr Dungeon kDungeons[] = {{"goblins", RankList::Goblins},
                                 {"defendlord", RankList::Defendlord},
                                 {"teleport", RankList::Teleport},
                                 {"armored", RankList::Armored}};

// Reads an entry and returns its list. One answer contains the entries of all dungeons.
std::optional<RankList> Read(PlayerRankType type, const PlayerRankData& entry, UIPowerListItemBaseInfo& row)
{
    switch (type) {
    case PRT_POWER:
        row.power = entry.maxTeamPower;
        return RankList::Power;
    case PRT_TOC:
        row.tier = entry.tocMaxTier;
        row.tierTimes = entry.tocMaxTierTimes;
        return RankList::Toc;
    case PRT_SC:
        row.tier = entry.scRank->scMaxTier;
        row.battleTime = entry.scRank->scBattleTime;
        row.battleId = entry.scRank->scBattleId;
        return RankList::Sc;
    case PRT_AW:
        row.warTotalScore = entry.alliancewartotalscore;
        row.warDefenseScore = entry.alliancewardefensescore;
        row.warTokenCount = entry.alliancewartokencount;
        row.warTimes = entry.alliancewartimes;
        row.warCount = entry.monthlyWarCount;
        row.records = entry.alliancewarreocrd;
        return RankList::AllianceWar;
    case PRT_ROL: {
        const PlayerROLRankData& best = entry.rolRank.Get();
        row.tier = best.rolMaxTier;
        row.battleTime = best.rolBattleTime;
        row.battleId = best.rolBattleId;
        const auto* dungeon = FindIn(kDungeons, [&](const Dungeon& one) { return best.id == std::string(one.id); });
        return dungeon ? std::optional(dungeon->list) : std::nullopt;
    }
    }
    return {};
}

void Clear(PlayerRankType type)
{
    switch (type) {
    case PRT_POWER:
        ListOf(RankList::Power).clear();
        s->rewards.clear();
        break;
    case PRT_TOC:
        ListOf(RankList::Toc).clear();
        break;
    case PRT_SC:
        ListOf(RankList::Sc).clear();
        break;
    case PRT_AW:
        ListOf(RankList::AllianceWar).clear();
        break;
    case PRT_ROL:
        for (const Dungeon& dungeon : kDungeons) ListOf(dungeon.list).clear();
        break;
    }
}
} // namespace

Outcome<Answer> PowerRankMgr::SendPowerRankingReq(PlayerRankType type) { return Send<MSG_PLAYER_RANK_REQ>({.type = type}); }

const PowerRankMgr::List& PowerRankMgr::GetRankList(RankList list) { return ListOf(list); }
const std::vector<PlayerPowerRankRewardData>& PowerRankMgr::Rewards() { return s->rewards; }
const Deadline& PowerRankMgr::End() { return s->end; }
void PowerRankMgr::SetEnd(std::int64_t secondsLeft) { s->end = Deadline::After(static_cast<double>(secondsLeft)); }

PowerRankMgr::List PowerRankMgr::GetAllianceWarRankList(AllianceWarSort sort)
{
    constexpr int UIPowerListItemBaseInfo::* kBy[] = {
        &UIPowerListItemBaseInfo::warTotalScore, &UIPowerListItemBaseInfo::warDefenseScore, &UIPowerListItemBaseInfo::warTimes};
    List rows = ListOf(RankList::AllianceWar);
    std::ranges::stable_sort(rows, std::greater(), kBy[static_cast<std::size_t>(sort)]);
    int rank = 0;
    for (UIPowerListItemBaseInfo& row : rows) row.index = ++rank;
    return rows;
}

void PowerRankMgr::HandleLeaderBorardRsp(const MsgPlayerRankRsp& answer)
{
    if (answer.rankLastTime.Has()) SetEnd(answer.rankLastTime);
    const PlayerRankType type = answer.type;
    Clear(type);
    int place = 0;
    for (const PlayerRankData& entry : answer.rank) {
        ++place; // players without a name keep their place, too
        UIPowerListItemBaseInfo row;
        row.playerId = std::string(entry.userid.Has() ? entry.userid : entry.mapping->userId);
        if (row.playerId.empty()) continue;
        const std::optional<RankList> list = Read(type, entry, row);
        if (!list) continue;
        row.index = type == PRT_ROL ? static_cast<int>(ListOf(*list).size()) + 1 : place;
        ListOf(*list).push_back(std::move(row));
    }
    if (type == PRT_POWER) s->rewards = answer.rankRewards;
    HandleRankUpdate();
}

} // namespace kelmor
