#include "alliance/BlessingRows.h"
#include "engine/Find.h"
#include "proto/player.pb.h"
#include "server/Alliances.h"
#include "server/Battles.h"
#include "server/Calendar.h"
#include "server/Chat.h"
#include "server/Deeds.h"
#include "server/Handler.h"
#include "server/Residents.h"
#include "server/Sheet.h"
#include "server/Start.h"
#include "server/Time.h"

#include <algorithm>

// Blessings of a whole alliance. Members give gold for a blessing's next level, gather essences, and spend these on an hour in
// which victories bring more.
namespace kelmor::practice
{

namespace
{

const ServerSheet<ResAllianceBlessing> rows{"AllianceBlessing", &DescribeBlessing};
const ServerSetting<int> kMostEssences{"AllianceBlessingMaxEssences", 0}, kWorksFor{"AllianceBlessingTime", 0},
    kAskEvery{"AllianceBlessingAskInterval", 0};
constexpr int kHour = 3600;
constexpr int kAnswer = 2;       // essences that each resident gives when a player asks
constexpr int kHourlyGift = 100; // gold, from one resident by turns

std::string NameOf(const StandingAlliance& alliance) { return std::to_string(alliance.detail->allianceId); }

StandingBlessings& Change(World& world, const StandingAlliance& alliance)
{
    StandingBlessings& blessings = world.Change<StandingBlessings>(NameOf(alliance));
    for (const ResAllianceBlessing& row : rows) {
        if (Contains(blessings.buffs, row.id, &AllianceBuff::id)) continue;
        blessings.buffs.push_back({.id = row.id, .lv = row.level, .exp = 0});
        blessings.gathered.Make().blessings.push_back({.id = row.id, .essences = 0});
    }
    return blessings;
}
const StandingBlessings& BlessingsOf(World& world, const StandingAlliance& alliance)
{
    const StandingBlessings& known = world.Get<StandingBlessings>(NameOf(alliance));
    return known.buffs.empty() ? Change(world, alliance) : known;
}

// Null if there is no such blessing.
AllianceBlessing* Find(StandingBlessings& blessings, std::string_view id)
{
    auto& all = blessings.gathered.Make().blessings;
    return FindIn(all, id, &AllianceBlessing::id);
}
const ResAllianceBlessing& RowOf(const StandingBlessings& blessings, std::string_view id)
{
    const auto* buff = FindIn(blessings.buffs, id, &AllianceBuff::id);
    return rows.Get(std::string(id), buff ? buff->lv : 0);
}

void Note(std::vector<AllianceRaidsContribution>& gifts, const Player& who, int amount)
{
    auto* known = FindIn(gifts, who.Id(), &AllianceRaidsContribution::userId);
    if (!known)
        gifts.push_back({.userId = who.Id(), .contribution = amount});
    else
        known->contribution += amount;
    std::ranges::stable_sort(gifts, std::greater(), &AllianceRaidsContribution::contribution);
}

// Limits a donation to the gold that is still needed for the next level.
int MayGive(const StandingBlessings& blessings, const AllianceBuff& buff, int gold)
{
    return std::clamp(RowOf(blessings, buff.id).needed - buff.exp, 0, std::max(gold, 0));
}
void GiveGold(StandingBlessings& blessings, AllianceBuff& buff, const Player& who, int gold)
{
    buff.exp += gold;
    if (buff.exp >= RowOf(blessings, buff.id).needed) {
        buff.lv += 1;
        buff.exp = 0;
    }
    Note(blessings.gathered.Make().gold, who, gold);
}

void GiveEssences(StandingBlessings& blessings, const Player& who, int count)
{
    const std::string wanted(blessings.wanted.empty() ? blessings.buffs.front().id : blessings.wanted);
    const auto hasRoom = [](const AllianceBlessing& one) { return one.essences < kMostEssences; };
    AllianceBlessing* blessing = Find(blessings, wanted);
    if (!blessing || !hasRoom(*blessing)) blessing = FindIn(blessings.gathered.Make().blessings, hasRoom);
    const int given = blessing ? std::min<int>(count, kMostEssences - blessing->essences) : 0;
    if (given < 1) return;
    blessing->essences += given;
    Note(blessings.gathered.Make().essences, who, given);
}

void TellAll(World& world, const StandingAlliance& alliance) { TellMembers(world, alliance, MSG_ALLIANCE_BUFF_NTY_REQ); }

// ---- what a client asks

// If another member has just asked, the answer says how long the player has to wait.
void AskFor(Player& player, const StandingAlliance& alliance, std::string_view wanted)
{
    StandingBlessings& blessings = Change(player.World(), alliance);
    if (!Find(blessings, wanted) || blessings.gathered->askAgainTime > NowMilliseconds()) return;
    blessings.gathered.Make().askAgainTime = NowMilliseconds() + kAskEvery * std::int64_t{1000};
    blessings.wanted = wanted;
    blessings.isAsked = true;
    Chat::LetTalk(Chat::Alliance(alliance.detail->allianceId), MembersOf(player.World(), alliance), "BlessingWanted", 4);
    TellAll(player.World(), alliance);
}

// The messages of blessings have a second record each, which clients and servers without it ignore.
const bool s_levels = [] {
    AddHandler(MSG_ALLIANCE_BUFF_NTY_REQ, [](Player& player, MessageBody& body) {
        const StandingAlliance* alliance = AllianceOf(player);
        if (!alliance) return player.Refuse(ALLIANCE_NOT_MEMBER);
        const MsgAllianceBlessingsReq* request = body.Find(MessageBody::allianceBlessingsReq);
        if (request && request->askFor.Has()) AskFor(player, *alliance, request->askFor);
        const StandingBlessings& blessings = BlessingsOf(player.World(), *alliance);
        MessageBody& answer = player.Send(MSG_ALLIANCE_BUFF_NTY).body.Make();
        answer.Make(MessageBody::allianceBuffNty).updateBuff = blessings.buffs;
        answer.Make(MessageBody::allianceBlessingsRsp) = blessings.gathered;
    });
    return true;
}();

const Handler<MSG_ALLIANCE_DONATE_REQ> donate = [](Player& player, const MsgAllianceDonateReq& request) {
    const StandingAlliance* alliance = AllianceOf(player);
    if (!alliance) return player.Refuse(ALLIANCE_NOT_MEMBER);
    StandingBlessings& blessings = Change(player.World(), *alliance);
    auto* buff = FindIn(blessings.buffs, request.id, &AllianceBuff::id);
    if (!buff) return player.Refuse(ALLIANCE_BUFF_NOT_DEF);
    const int gold = MayGive(blessings, *buff, request.num);
    if (gold < 1) return player.Refuse(ALLIANCE_BUFF_NOT_LV_DEF);
    if (!player.Take({{.thing = GameGoldCurrency, .count = gold}})) return player.Refuse(NOT_ENOUGH_GOLD);
    GiveGold(blessings, *buff, player, gold);
    player.Send<MSG_ALLIANCE_DONATE_RSP>({.updateBuff = *buff});
    TellAll(player.World(), *alliance);
};

const Handler<MSG_ALLIANCE_GET_BUFF_REQ> begin = [](Player& player, const MsgAllianceGetBuffReq& request) {
    const StandingAlliance* alliance = AllianceOf(player);
    if (!alliance) return player.Refuse(ALLIANCE_NOT_MEMBER);
    StandingBlessings& blessings = Change(player.World(), *alliance);
    AllianceBlessing* blessing = Find(blessings, request.id);
    if (!blessing) return player.Refuse(ALLIANCE_BUFF_NOT_DEF);
    if (blessing->endTime > NowMilliseconds()) return player.Refuse(ALLIANCE_BUFF_GET_IN_CD);
    const int cost = RowOf(blessings, request.id).cost;
    if (blessing->essences < cost) return player.Refuse(ALLIANCE_BUFF_NOT_ENOUGH_DONATE_ITEM);
    blessing->essences -= cost;
    blessing->endTime = NowMilliseconds() + kWorksFor * std::int64_t{1000};
    player.Send<MSG_ALLIANCE_GET_BUFF_RSP>({});
    TellAll(player.World(), *alliance);
};

// ---- the residents give, too

void Step(World& world, const Occasion&)
{
    for (const AllianceEntry& entry : world.Get<AllianceBook>().entries) {
        const StandingAlliance& alliance = *FindAlliance(world, entry.id);
        const bool isAsked = world.Get<StandingBlessings>(NameOf(alliance)).isAsked;
        if ((!isAsked && Now() % kHour != 0) ||
            std::ranges::none_of(alliance.seats, [](const AllianceSeat& seat) { return seat.seen > 0; }))
            continue;
        const std::vector<const Player*> others = SimulatedMembersOf(world, alliance);
        if (others.empty() || rows.Rows().empty()) continue;
        StandingBlessings& blessings = Change(world, alliance);
        if (isAsked)
            for (const Player* who : others) GiveEssences(blessings, *who, kAnswer);
        blessings.isAsked = false;
        if (Now() % kHour == 0) {
            const auto turn = static_cast<std::size_t>(Now() / kHour);
            AllianceBuff& buff = blessings.buffs[turn % blessings.buffs.size()];
            if (const int gold = MayGive(blessings, buff, kHourlyGift); gold > 0)
                GiveGold(blessings, buff, *others[turn % others.size()], gold);
        }
        TellAll(world, alliance);
    }
}
const InCalendar calendar{"AllianceBlessings", {.step = &Step}};

// The practice account finds gifts of all members.
const AtEntry practice{[](Player& player) {
    const StandingAlliance* alliance = player.LogIn().name == Start::kPracticePlayer ? AllianceOf(player) : nullptr;
    if (!alliance || rows.Rows().empty() || !BlessingsOf(player.World(), *alliance).gathered->gold.empty()) return;
    StandingBlessings& blessings = Change(player.World(), *alliance);
    for (const Player* member : MembersOf(player.World(), *alliance)) {
        GiveGold(blessings, blessings.buffs.front(), *member, kHourlyGift);
        GiveEssences(blessings, *member, kAnswer);
    }
}};

// ---- victories

// Each victory in the campaign gives the alliance an essence for the chosen blessing.
const Counter road{[](Player& player, const Happening& deed) {
    const StandingAlliance* alliance = deed.kind == GAME_EVENT_TYPE_CAMPAIGN ? AllianceOf(player) : nullptr;
    if (alliance && !rows.Rows().empty()) GiveEssences(Change(player.World(), *alliance), player, 1);
}};

const BesidesLoot richer{[](Player& player, const MsgCombatInitRsp&, std::vector<GameThingInfo>& rewards) {
    const StandingAlliance* alliance = AllianceOf(player);
    if (!alliance) return;
    const StandingBlessings& blessings = player.World().Get<StandingBlessings>(NameOf(*alliance));
    for (const AllianceBlessing& blessing : blessings.gathered->blessings) {
        if (blessing.endTime <= BeganAt(player) * std::int64_t{1000}) continue;
        const ResAllianceBlessing& row = RowOf(blessings, blessing.id);
        for (GameThingInfo& reward : rewards)
            if (reward.thing == row.thing) reward.count += reward.count * row.percent / 100;
    }
}};

} // namespace

} // namespace kelmor::practice
