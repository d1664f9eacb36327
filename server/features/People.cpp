#include "server/People.h"

#include "engine/Find.h"
#include "engine/Numbers.h"
#include "engine/Random.h"
#include "proto/account.pb.h"
#include "proto/alliance.pb.h"
#include "proto/player.pb.h"
#include "proto/practice.pb.h"
#include "server/Handler.h"
#include "server/Residents.h"
#include "server/Time.h"
#include "server/World.h"

#include <algorithm>

// Relations between players: names, likes, friends and blocked players.
namespace kelmor::practice
{

IdNameMapping CardOf(const Player& player)
{
    const MsgPlayerDataRsp& data = player.Get<MSG_PLAYER_DATA_RSP>();
    return {.userId = player.Id(),
            .userName = data.name,
            .level = data.level,
            .allianceName = data.allianceName,
            .portrait = data.portrait,
            .portraitFrame = data.portraitFrame,
            .beLikedTwice = data.belikedTwice};
}

std::int64_t LastSeen(const Player& player)
{
    if (IsPlayed(player)) return 0;
    const Resident* resident = FindResident(player);
    if (resident && resident->awayDays > 0) return NowMilliseconds() - resident->awayDays * 86'400'000LL;
    const int hour = Now() / 3600,
              place = static_cast<int>(player.Id().back()) + static_cast<int>(player.Id()[player.Id().size() - 2]) * 10;
    const float away = Chance(hour, place, 5);
    return away < 0.3f ? NowMilliseconds() : (hour * 3600 - static_cast<int>(away * 4 * 3600)) * 1000LL;
}

int RankIn(const std::vector<const Player*>& people, const Player& player)
{
    const auto place = std::ranges::find(people, &player);
    return place == people.end() ? 0 : static_cast<int>(place - people.begin()) + 1;
}

int NumberOf(const Player& player) { return static_cast<int>(*Parse<std::int64_t>(player.Id()) % 1'000'000); }

namespace
{

const Handler<MSG_ID_NAME_MAPPING_REQ> names = [](Player& player, const MsgIdNameMappingReq& request) {
    MsgIdNameMappingRsp answer;
    for (const std::string& id : request.userIds) {
        const Player* other = player.Other(id);
        if (!other) continue;
        answer.idnames.push_back(CardOf(*other));
        if (const std::int64_t seen = LastSeen(*other)) answer.idnames.back().activetime = seen;
    }
    player.Send<MSG_ID_NAME_MAPPING_RSP>(std::move(answer));
};

const Handler<MSG_LIKE_PLAYER_REQ> like = [](Player& player, const MsgLikePlayerReq& request) {
    Player* liked = player.Other(request.likeUserId);
    if (!liked) return player.Refuse(PLAYER_NOT_EXIST);
    player.Send(MSG_LIKE_BLOCK_RSP);
    DaysLikes& today = player.World().Change<DaysLikes>(player.Id());
    if (!DaysOf(player).IsToday(today.time)) today = {};
    if (Contains(today.players, liked->Id())) return; // one heart a day for each player
    today.time = Now();
    today.players.push_back(liked->Id());
    MsgPlayerDataRsp& data = liked->Change<MSG_PLAYER_DATA_RSP>();
    data.belikedTwice += 1;
};

const Handler<MSG_BLACK_BLOCK_PLAYER_REQ> block = [](Player& player, const MsgBlockPlayerReq& request) {
    const Player* blocked = player.Other(request.blockUserId);
    if (!blocked) return player.Refuse(PLAYER_NOT_EXIST);
    auto& list = player.Change<MSG_PLAYER_DATA_RSP>().blackInfoList;
    if (std::ranges::any_of(list, [&](const BlackMemberInfo& entry) { return entry.userId == blocked->Id(); }))
        return player.Refuse(BLOCK_PLAYER_EXIST);
    const MsgPlayerDataRsp& data = blocked->Get<MSG_PLAYER_DATA_RSP>();
    list.push_back(
        {.userId = blocked->Id(), .portrait = data.portrait, .portraitFrame = data.portraitFrame, .userName = data.name});
    player.Send(MSG_LIKE_BLOCK_RSP);
};

const Handler<MSG_BLACK_REMOVE_PLAYER_REQ> unblock = [](Player& player, const MsgRemoveBlockPlayerReq& request) {
    auto& list = player.Change<MSG_PLAYER_DATA_RSP>().blackInfoList;
    const auto gone =
        std::erase_if(list, [&](const BlackMemberInfo& entry) { return entry.userId == request.removeBlockUserId; });
    if (!gone) return player.Refuse(BLOCK_REMOVE_PLAYER_NOT_EXIST);
    player.Send(MSG_LIKE_BLOCK_RSP);
};

const Handler<MSG_ADD_FRIEND_REQ> befriend = [](Player& player, const MsgAddFriendReq& request) {
    const Player* other = player.Other(request.playerUserId);
    if (!other) return player.Refuse(PLAYER_NOT_EXIST);
    auto& list = player.Change<MSG_PLAYER_DATA_RSP>().friendList;
    if (Contains(list, other->Id())) return player.Refuse(FRIEND_PLAYER_EXIST);
    list.push_back(other->Id());
    player.Send<MSG_ADD_REMOVE_FRIEND_RSP>({.userList = list});
};

const Handler<MSG_REMOVE_FRIEND_REQ> part = [](Player& player, const MsgRemoveFriendReq& request) {
    auto& list = player.Change<MSG_PLAYER_DATA_RSP>().friendList;
    if (!std::erase(list, std::string(request.removePlayerUserId))) return player.Refuse(FRIEND_REMOVE_PLAYER_NOT_EXIST);
    player.Send<MSG_ADD_REMOVE_FRIEND_RSP>({.userList = list});
};

} // namespace

} // namespace kelmor::practice
