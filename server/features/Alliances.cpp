#include "server/Alliances.h"

#include "alliance/AllianceRights.h"
#include "alliance/AllianceRows.h"
#include "engine/Find.h"
#include "engine/Text.h"
#include "engine/Unseen.h"
#include "proto/player.pb.h"
#include "server/Chat.h"
#include "server/Deeds.h"
#include "server/Entry.h"
#include "server/Handler.h"
#include "server/Mail.h"
#include "server/People.h"
#include "server/Residents.h"
#include "server/Sheet.h"
#include "server/Start.h"
#include "server/Time.h"
#include "server/Wars.h"

#include <algorithm>

// Alliances: joining, members, applications and messages.
namespace kelmor::practice
{

namespace
{

const ServerSheet<AllianceLogoInfo> logos{"AllianceLogoInfo", &DescribeLogo};
const ServerSheet<CountryInfo> countries{"CountryInfo", &DescribeCountry};
const ServerSetting<int> kMaxMembers{"Alliance Max Member", 0}, kCreateCost{"Alliance Create Cost", 0},
    kNamePrice{"ResetAllianceNamePrice", 500};
constexpr std::size_t kMostAskers = 20;

// ---- records for clients

AllianceMember MemberOf(const Player& who, const AllianceSeat& seat)
{
    const MsgPlayerDataRsp& data = who.Get<MSG_PLAYER_DATA_RSP>();
    return {.userId = who.Id(),
            .name = data.name,
            .portrait = data.portrait,
            .level = data.level,
            .position = seat.position,
            .activityPoint = seat.activity + (IsPlayed(who) ? 0 : data.level * 7),
            .activeTime = seat.seen > 0 ? std::int64_t{seat.seen} * 1000 : LastSeen(who),
            .rating = data.rating,
            .portraitFrame = data.portraitFrame,
            .beLikedTwice = data.belikedTwice};
}

AllianceDetail DetailFor(World& world, const StandingAlliance& alliance)
{
    AllianceDetail detail = alliance.detail;
    for (const AllianceSeat& seat : alliance.seats)
        if (const Player* who = world.Find(std::string(seat.userId))) detail.members.push_back(MemberOf(*who, seat));
    detail.applications = static_cast<int>(std::ranges::count_if( // without accounts that were deleted
        alliance.askers, [&](const AllianceAsker& asker) { return world.Find(std::string(asker.userId)); }));
    detail.rankTop100 = true; // there are fewer than 100 alliances
    return detail;
}

AllianceBrief BriefOf(const StandingAlliance& alliance, const Player& player)
{
    const AllianceDetail& detail = alliance.detail;
    return {.allianceId = detail.allianceId,
            .logo = detail.logo,
            .country = detail.country,
            .name = detail.name,
            .memberCount = static_cast<int>(alliance.seats.size()),
            .levelReq = detail.levelReq,
            .ratingReq = detail.ratingReq,
            .type = detail.type,
            .applied = Contains(alliance.askers, player.Id(), &AllianceAsker::userId),
            .declaration = detail.declaration};
}

bool IsNameTaken(Player& player, std::string_view name)
{
    const auto all = AlliancesAround(player);
    return std::ranges::any_of(all,
                               [&](const StandingAlliance* other) { return ToLower(other->detail->name) == ToLower(name); });
}

// Checks a text by a leader: one line, neither empty nor too long. Returns `otherwise` if it is invalid.
ErrorCode CheckWords(std::string_view text, std::size_t most, ErrorCode otherwise)
{
    return TrimUnseen(text).empty() || Length16(text) > most || text.find('\n') != text.npos ? otherwise : NONE;
}

// ---- players without an alliance

const Handler<MSG_ALLIANCE_LIST_REQ> list = [](Player& player) {
    if (AllianceOf(player)) return player.Refuse(ALLIANCE_ALREADY_IN);
    MsgAllianceListRsp answer;
    for (const StandingAlliance* alliance : AlliancesAround(player)) answer.alliances.push_back(BriefOf(*alliance, player));
    player.Send<MSG_ALLIANCE_LIST_RSP>(std::move(answer));
};

const Handler<MSG_ALLIANCE_FIND_REQ> find = [](Player& player, const MsgAllianceFindReq& request) {
    const std::string wanted = ToLower(request.name);
    MsgAllianceFindRsp answer;
    for (const StandingAlliance* alliance : AlliancesAround(player)) {
        const std::string name = ToLower(alliance->detail->name);
        // Exact names come from links in the chat, which can't contain all characters.
        if (request.exact ? name == wanted || PlainField(name) == wanted : name.find(wanted) != name.npos)
            answer.alliances.push_back(BriefOf(*alliance, player));
    }
    if (!answer.alliances.empty()) answer.alliance = answer.alliances.front();
    player.Send<MSG_ALLIANCE_FIND_RSP>(std::move(answer));
};

// The most cheerful member greets the player in the chat, and another one in the hall.
void Greet(Player& player, const StandingAlliance& alliance)
{
    constexpr int kSeconds = 6; // until the player has joined the chat room
    Chat::LetTalk(Chat::Alliance(alliance.detail->allianceId), MembersOf(player.World(), alliance), "AllianceJoined", kSeconds);
    for (const Player* member : MembersOf(player.World(), alliance)) {
        if (IsPlayed(*member) || member->Get<MSG_PLAYER_DATA_RSP>().name != "Perrin") continue;
        Post(player, SignedBy(*member, {.title = "MAIL/ALLIANCE_GREETING", .text = "MAIL/ALLIANCE_GREETING_TEXT"}));
    }
}

const Handler<MSG_ALLIANCE_JOIN_REQ> join = [](Player& player, const MsgAllianceJoinReq& request) {
    if (AllianceOf(player)) return player.Refuse(ALLIANCE_ALREADY_IN);
    const std::vector<const StandingAlliance*> all = AlliancesAround(player);
    const auto* found = FindIn(all, [&](const StandingAlliance* one) { return one->detail->allianceId == request.allianceId; });
    if (!found) return player.Refuse(ALLIANCE_CANT_FIND);
    const AllianceDetail& detail = (*found)->detail;
    const MsgPlayerDataRsp& data = player.Get<MSG_PLAYER_DATA_RSP>();
    if (detail.type == AT_CLOSE) return player.Refuse(ALLIANCE_CLOSED);
    if (data.level < detail.levelReq) return player.Refuse(ALLIANCE_PLAYER_LEVEL_TOO_LOW);
    if (data.rating < detail.ratingReq) return player.Refuse(ALLIANCE_PLAYER_RATING_TOO_LOW);
    if ((*found)->seats.size() >= static_cast<std::size_t>(kMaxMembers)) return player.Refuse(ALLIANCE_FULLED);
    if (detail.type == AT_APPLICATION) {
        if ((*found)->askers.size() >= kMostAskers) return player.Refuse(ALLIANCE_APPLICATION_FULLED);
        const auto asks = [&](const StandingAlliance* one) {
            return Contains(one->askers, player.Id(), &AllianceAsker::userId);
        };
        if (std::ranges::any_of(all, asks)) return player.Refuse(ALLIANCE_APPLICATION_ALREADY_IN);
        StandingAlliance& alliance = ChangeAlliance(player.World(), request.allianceId);
        alliance.askers.push_back({.userId = player.Id(), .since = Now()});
        TellMembers(player.World(), alliance, MSG_ALLIANCE_INFO_REQ);
        return void(player.Send<MSG_ALLIANCE_JOIN_RSP>({.allianceId = request.allianceId}));
    }
    StopAsking(player.World(), player);
    StandingAlliance& alliance = ChangeAlliance(player.World(), request.allianceId);
    Seat(alliance, player, AlliancePosMember);
    NoteDeed(alliance, player, "JOIN", player);
    TellMembers(player.World(), alliance, MSG_ALLIANCE_INFO_REQ);
    player.Send<MSG_ALLIANCE_JOIN_RSP>({.allianceId = request.allianceId, .alliance = DetailFor(player.World(), alliance)});
    Greet(player, alliance);
};

const Handler<MSG_ALLIANCE_WITHDRAW_REQ> withdraw = [](Player& player, const MsgAllianceWithdrawReq& request) {
    StopAsking(player.World(), player);
    player.Send<MSG_ALLIANCE_WITHDRAW_RSP>({.allianceId = request.allianceId});
};

const Handler<MSG_ALLIANCE_CREATE_REQ> found = [](Player& player, const MsgAllianceCreateReq& request) {
    if (AllianceOf(player)) return player.Refuse(ALLIANCE_ALREADY_IN);
    const std::string_view name = request.name;
    if (Length16(TrimUnseen(name)) < MIN_ALLIANCE_NAME_LENGTH) return player.Refuse(ALLIANCE_NAME_INVAILD);
    if (const ErrorCode error = CheckWords(name, MAX_ALLIANCE_NAME_LENGTH, ALLIANCE_NAME_INVAILD)) return player.Refuse(error);
    if (const ErrorCode error = CheckWords(request.declaration, MAX_ALLIANCE_DECLARATION_LENGTH, ALLIANCE_DECLARATION_INVALID))
        return player.Refuse(error);
    if (!logos.Find(int(request.logo)) || !countries.Find(request.country.Get())) return player.Refuse(ALLIANCE_CREATE_FAILED);
    if (IsNameTaken(player, name)) return player.Refuse(ALLIANCE_ALREADY_EXIST);
    if (!player.Take({{.thing = GameGemCurrency, .count = kCreateCost}})) return player.Refuse(PLAYER_GEM_CURRENCY_NOT_ENOUGH);
    StopAsking(player.World(), player);
    StandingAlliance& alliance = FoundAlliance(player.World(), name);
    AllianceDetail& detail = alliance.detail.Make();
    detail.logo = request.logo;
    detail.country = request.country;
    detail.type = request.type;
    detail.declaration = request.declaration;
    detail.levelReq = 1;
    alliance.founded = Now();
    alliance.byPlayer = true;
    Seat(alliance, player, AlliancePosLeader);
    NoteDeed(alliance, player, "FOUND", player);
    player.Send<MSG_ALLIANCE_CREATE_RSP>({.alliance = DetailFor(player.World(), alliance)});
};

// ---- members

// Stores when the member was last active, for the list of members.
void NoteVisit(Player& player, const StandingAlliance& alliance)
{
    constexpr int kOften = 600; // s
    const AllianceSeat* seat = FindSeat(alliance, player.Id());
    if (seat && seat->seen + kOften < Now()) SeatOf(player)->seen = Now();
}

const Handler<MSG_ALLIANCE_DETAIL_REQ> detail = [](Player& player) {
    const StandingAlliance* alliance = AllianceOf(player);
    if (!alliance) return player.Refuse(ALLIANCE_NOT_MEMBER);
    NoteVisit(player, *alliance);
    player.Send<MSG_ALLIANCE_DETAIL_RSP>({.alliance = DetailFor(player.World(), *alliance)});
};

// Requested at each log-in. Also sent to all members who are online when the alliance has changed.
const Handler<MSG_ALLIANCE_INFO_REQ> info = [](Player& player) {
    const StandingAlliance* alliance = AllianceOf(player);
    if (!alliance) return player.Refuse(ALLIANCE_NOT_MEMBER);
    NoteVisit(player, *alliance);
    player.Send<MSG_ALLIANCE_INFO_RSP>({.alliance = DetailFor(player.World(), *alliance)});
};

const Handler<MSG_ALLIANCE_QUIT_REQ> quit = [](Player& player) {
    const StandingAlliance* alliance = AllianceOf(player);
    if (!alliance) return player.Refuse(ALLIANCE_NOT_MEMBER);
    if (PositionOf(player) == AlliancePosLeader) return player.Refuse(ALLIANCE_LEADER_CANT_QUIT);
    NoteDeed(ChangeAlliance(player.World(), alliance->detail->allianceId), player, "LEAVE", player);
    Unseat(player);
    player.Send(MSG_ALLIANCE_QUIT_RSP);
};

const Handler<MSG_ALLIANCE_DISMISS_REQ> dismiss = [](Player& player) {
    const StandingAlliance* alliance = AllianceOf(player);
    if (!alliance) return player.Refuse(ALLIANCE_NOT_MEMBER);
    if (!May(PositionOf(player), AllianceDeed::Disband)) return player.Refuse(ALLIANCE_NOT_ENOUGH_PERMISSION);
    if (alliance->seats.size() > 1) return player.Refuse(ALLIANCE_DISMISS_FAILED);
    Dissolve(player.World(), alliance->detail->allianceId);
    player.Send(MSG_ALLIANCE_DISMISS_RSP);
};

// ---- what one does to another

// Null: refused.
Player* Other(Player& player, const std::string& userId, AllianceDeed deed)
{
    const StandingAlliance* alliance = AllianceOf(player);
    const AllianceSeat* seat = alliance ? FindSeat(*alliance, userId) : nullptr;
    if (!seat || userId == player.Id())
        player.Refuse(ALLIANCE_NOT_MEMBER);
    else if (!May(PositionOf(player), deed, seat->position))
        player.Refuse(ALLIANCE_NOT_ENOUGH_PERMISSION);
    else
        return player.Other(userId);
    return nullptr;
}

StandingAlliance& Own(Player& player) { return ChangeAlliance(player.World(), player.Get<MSG_PLAYER_DATA_RSP>().allianceId); }

const Handler<MSG_ALLIANCE_KICK_REQ> kick = [](Player& player, const MsgAllianceKickReq& request) {
    Player* other = Other(player, request.userId, AllianceDeed::Kick);
    if (!other) return;
    StandingAlliance& alliance = Own(player);
    NoteDeed(alliance, player, "KICK", *other);
    alliance.refused.push_back(other->Id());
    Unseat(*other);
    other->Send<MSG_PLAYER_PUSH_EVENT_NTY>(
        {.pushEvents = {{.type = PET_ALLIANCE_CHANGED, .allianceId = 0, .allianceEvent = AE_KICK}}});
    player.Send<MSG_ALLIANCE_KICK_RSP>({.userId = request.userId});
};

const Handler<MSG_ALLIANCE_REPOSITION_REQ> reposition = [](Player& player, const MsgAllianceRepositionReq& request) {
    const bool passes = request.position == AlliancePosLeader;
    Player* other = Other(player, request.userId,
                          passes            ? AllianceDeed::PassLead
                          : request.promote ? AllianceDeed::Promote
                                            : AllianceDeed::Demote);
    if (!other) return;
    if (passes) {
        PassLead(player, *other);
    } else {
        StandingAlliance& alliance = Own(player);
        Rise(alliance, other->Id(), request.promote ? AlliancePosOfficer : AlliancePosMember);
        NoteDeed(alliance, player, request.promote ? "PROMOTE" : "DEMOTE", *other);
        TellMembers(player.World(), alliance, MSG_ALLIANCE_INFO_REQ);
    }
    player.Send<MSG_ALLIANCE_REPOSITION_RSP>({.userId = request.userId, .newPosition = PositionOf(*other)});
};

const Handler<MSG_ALLIANCE_APPLICATIONS_REQ> applications = [](Player& player) {
    const StandingAlliance* alliance = AllianceOf(player);
    if (!alliance) return player.Refuse(ALLIANCE_NOT_MEMBER);
    if (!May(PositionOf(player), AllianceDeed::Accept)) return player.Refuse(ALLIANCE_NOT_ENOUGH_PERMISSION);
    MsgAllianceApplicationsRsp answer;
    for (const AllianceAsker& asker : alliance->askers) {
        const Player* who = player.Other(asker.userId);
        if (!who) continue;
        const MsgPlayerDataRsp& data = who->Get<MSG_PLAYER_DATA_RSP>();
        answer.applications.push_back({.userId = who->Id(),
                                       .name = data.name,
                                       .portrait = data.portrait,
                                       .level = data.level,
                                       .teampower = TeamPowerOf(*who),
                                       .portraitFrame = data.portraitFrame});
    }
    player.Send<MSG_ALLIANCE_APPLICATIONS_RSP>(std::move(answer));
};

const Handler<MSG_ALLIANCE_APPLICATION_OP_REQ> decide = [](Player& player, const MsgAllianceApplicationOpReq& request) {
    const StandingAlliance* alliance = AllianceOf(player);
    if (!alliance) return player.Refuse(ALLIANCE_NOT_MEMBER);
    if (!May(PositionOf(player), AllianceDeed::Accept)) return player.Refuse(ALLIANCE_NOT_ENOUGH_PERMISSION);
    Player* asker = player.Other(request.userId);
    if (!asker || !Contains(alliance->askers, request.userId, &AllianceAsker::userId))
        return player.Refuse(ALLIANCE_APPLICATION_NOT_EXIST);
    MsgAllianceApplicationOpRsp answer{.userId = request.userId, .accepted = request.accepted};
    if (request.accepted) {
        if (alliance->seats.size() >= static_cast<std::size_t>(kMaxMembers)) return player.Refuse(ALLIANCE_FULLED);
        Accept(player, *asker);
        answer.member = MemberOf(*asker, *FindSeat(*alliance, asker->Id()));
    } else {
        StandingAlliance& own = Own(player);
        std::erase_if(own.askers, [&](const AllianceAsker& one) { return one.userId == request.userId; });
        own.refused.push_back(asker->Id());
        NoteDeed(own, player, "REFUSE", *asker);
    }
    player.Send<MSG_ALLIANCE_APPLICATION_OP_RSP>(std::move(answer));
};

// ---- what its leader says

const Handler<MSG_ALLIANCE_CHANGE_SETTING_REQ> change = [](Player& player, const MsgAllianceChangeSettingReq& request) {
    const StandingAlliance* alliance = AllianceOf(player);
    if (!alliance) return player.Refuse(ALLIANCE_NOT_MEMBER);
    if (!May(PositionOf(player), AllianceDeed::Change)) return player.Refuse(ALLIANCE_NOT_ENOUGH_PERMISSION);
    const AllianceDetail now = alliance->detail;
    if (request.declaration.Has())
        if (const ErrorCode error =
                CheckWords(request.declaration, MAX_ALLIANCE_DECLARATION_LENGTH, ALLIANCE_DECLARATION_INVALID))
            return player.Refuse(error);
    if (Length16(request.notice) > MAX_ALLIANCE_NOTICE_LENGTH) return player.Refuse(ALLIANCE_NOTICE_INVALID);
    if ((request.logo.Has() && !logos.Find(int(request.logo))) ||
        (request.country.Has() && !countries.Find(ToUpper(request.country))))
        return player.Refuse(ALLIANCE_CREATE_FAILED);
    const bool isRenamed = request.name.Has() && request.name != now.name.Get();
    if (isRenamed) {
        if (Length16(TrimUnseen(request.name)) < MIN_ALLIANCE_NAME_LENGTH ||
            CheckWords(request.name, MAX_ALLIANCE_NAME_LENGTH, ALLIANCE_NAME_INVAILD))
            return player.Refuse(ALLIANCE_NAME_INVAILD);
        if (ToLower(request.name) != ToLower(now.name) && IsNameTaken(player, request.name))
            return player.Refuse(ALLIANCE_ALREADY_EXIST);
        if (!player.Take({{.thing = GameGemCurrency, .count = kNamePrice << std::clamp<int>(now.nameResetCount, 0, 20)}}))
            return player.Refuse(PLAYER_GEM_CURRENCY_NOT_ENOUGH);
    }
    StandingAlliance& own = Own(player);
    AllianceDetail& set = own.detail.Make();
    if (request.type.Has()) set.type = request.type;
    if (request.logo.Has()) set.logo = request.logo;
    if (request.country.Has()) set.country = ToUpper(request.country);
    if (request.levelReq.Has()) set.levelReq = request.levelReq;
    if (request.ratingReq.Has()) set.ratingReq = request.ratingReq;
    if (request.declaration.Has()) set.declaration = request.declaration;
    if (request.notice.Has()) set.notice = request.notice;
    if (isRenamed) {
        set.name = request.name;
        set.nameResetCount += 1;
        for (AllianceEntry& entry : player.World().Change<AllianceBook>().entries)
            if (entry.id == set.allianceId) entry.name = request.name;
        for (Player* member : MembersOf(player.World(), own)) member->Change<MSG_PLAYER_DATA_RSP>().allianceName = request.name;
    }
    NoteDeed(own, player, "CHANGE", player);
    TellMembers(player.World(), own, MSG_ALLIANCE_INFO_REQ);
    player.Send<MSG_ALLIANCE_CHANGE_SETTING_RSP>({.type = set.type,
                                                  .logo = set.logo,
                                                  .country = set.country,
                                                  .levelReq = set.levelReq,
                                                  .ratingReq = set.ratingReq,
                                                  .declaration = set.declaration,
                                                  .notice = set.notice,
                                                  .name = set.name,
                                                  .nameResetCount = set.nameResetCount});
};

const Handler<MSG_ALLIANCE_GROUP_MAIL_REQ> writeToAll = [](Player& player, const MsgAllianceGroupMailReq& request) {
    const StandingAlliance* alliance = AllianceOf(player);
    if (!alliance) return player.Refuse(ALLIANCE_NOT_MEMBER);
    if (!May(PositionOf(player), AllianceDeed::WriteToAll)) return player.Refuse(ALLIANCE_NOT_ENOUGH_PERMISSION);
    if (const ErrorCode error = CheckLetter(request.title, request.text)) return player.Refuse(error);
    // One of the simulated members answers, in turn.
    std::vector<Player*> others;
    for (Player* member : MembersOf(player.World(), *alliance))
        if (!IsPlayed(*member))
            others.push_back(member);
        else if (member != &player)
            WriteTo(*member, player, request.title, request.text);
    if (!others.empty())
        WriteTo(*others[static_cast<std::size_t>(Now() / 60) % others.size()], player, request.title, request.text);
    player.Send(MSG_ALLIANCE_GROUP_MAIL_RSP);
};

// ---- its standing

const Handler<MSG_ALLIANCE_LEADER_BOARD_REQ> ranking = [](Player& player) {
    MsgAllianceLeaderBoardRsp answer;
    const std::int64_t own = player.Get<MSG_PLAYER_DATA_RSP>().allianceId;
    for (const StandingAlliance* alliance : AlliancesAround(player)) {
        const int power = PowerOf(player.World(), *alliance);
        answer.allianceLeaderBoard.push_back(
            {.name = alliance->detail->name, .logo = alliance->detail->logo, .conquerPower = power});
        if (alliance->detail->allianceId == own) answer.conquerPower = power;
    }
    std::ranges::stable_sort(answer.allianceLeaderBoard, std::greater(),
                             [](const AllianceLeaderBoardEntry& entry) { return entry.conquerPower.Get(); });
    int rank = 0;
    for (AllianceLeaderBoardEntry& entry : answer.allianceLeaderBoard) entry.rank = ++rank;
    player.Send<MSG_ALLIANCE_LEADER_BOARD_RSP>(std::move(answer));
};

const Handler<MSG_ALLIANCE_COMMUNITY_REQ> community = [](Player& player, const MsgAlliaceCommunityReq& request) {
    if (!AllianceOf(player) || request.allienceId != player.Get<MSG_PLAYER_DATA_RSP>().allianceId)
        return player.Refuse(ALLIANCE_NOT_MEMBER);
    if (!May(PositionOf(player), AllianceDeed::WriteToAll)) return player.Refuse(ALLIANCE_NOT_ENOUGH_PERMISSION);
    Own(player).detail.Make().bCommunityRequested = true;
    player.Send<MSG_ALLIANCE_COMMUNITY_RSP>({.allienceId = request.allienceId, .bRequested = true});
};

const Handler<MSG_ALLIANCE_TRANSACTION_RECORD_REQ> deeds = [](Player& player) {
    const StandingAlliance* alliance = AllianceOf(player);
    if (!alliance) return player.Refuse(ALLIANCE_NOT_MEMBER);
    player.Send<MSG_ALLIANCE_TRANSACTION_RECORD_RSP>({.transactions = {alliance->deeds.rbegin(), alliance->deeds.rend()}});
};

// If the leader calls for members, residents ask to join again, also those that were refused.
const Handler<MSG_ALLIANCE_RECRUIT_REQ> recruit = [](Player& player) {
    player.Change<MSG_PLAYER_DATA_RSP>().lastRecruitTime = Now(); // by this clock: a client's may run ahead
    if (!AllianceOf(player) || PositionOf(player) != AlliancePosLeader) return;
    StandingAlliance& alliance = Own(player);
    alliance.founded = Now();
    alliance.called = 0;
    alliance.refused.clear();
};

// An account that was copied from another server may belong to an alliance that doesn't know it.
const BeforeEntry membership{[](Player& player) {
    if (player.Get<MSG_PLAYER_DATA_RSP>().allianceId < 1 || AllianceOf(player)) return;
    MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
    data.allianceId = 0;
    data.allianceName = "";
    data.allainceWarStart = false;
}};

// The practice player, who owns something of everything, also leads an alliance that is at war.
const AtEntry practice{[](Player& player) {
    if (player.LogIn().name != Start::kPracticePlayer) return;
    World& world = player.World();
    if (!AllianceOf(player)) {
        const std::vector<const StandingAlliance*> all = AlliancesAround(player);
        if (all.empty()) return;
        StandingAlliance& alliance = ChangeAlliance(world, all.front()->detail->allianceId);
        Seat(alliance, player, AlliancePosMember);
        Player* leader = LeaderOf(world, alliance); // null if the leader's file can't be read
        PassLead(leader ? *leader : player, player);
        alliance.seats.back().since = 1;
        alliance.founded = Now() - 120;
    }
    constexpr int kMinutes = 5;
    const StandingAlliance& own = *AllianceOf(player);
    const auto opponents = WarOpponents(player);
    if (!IsAtWar(world, own) && opponents.size() > 1) Declare(player, opponents[1]->detail->allianceId, kMinutes);
}};

// ---- effects of progress in the campaign

const ServerSetting<std::string> kChairNode{"AllianceChairNode", ""};

// A resident tells players without an alliance about alliances.
const Counter chair{[](Player& player, const Happening& deed) {
    if (deed.kind != GAME_EVENT_TYPE_CAMPAIGN) return;
    if (AllianceSeat* seat = SeatOf(player)) return void(seat->activity += 1);
    if (deed.id == kChairNode.Get() && deed.detail == kFirstVictory)
        PostFrom("Ottoline", player, {.title = "MAIL/ALLIANCE_CHAIR", .text = "MAIL/ALLIANCE_CHAIR_TEXT"});
}};

} // namespace

} // namespace kelmor::practice
