#pragma once

#include "config/TextMap.h"
#include "engine/Event.h"
#include "net/Pending.h"
#include "proto/player.pb.h"

#include <set>
#include <string>
#include <vector>

namespace kelmor
{

// Information about other players, likes and blocked players. PlayerMgr derives from it.
//     labelName->SetText(Text::Plain(PlayerMgr::Instance().GetNameById(userId)));
//     On(PlayerMgr::onNameCacheUpdated, &Self::ShowNames);
// Unknown players are requested from the server, all those of two seconds together.
class People
{
public:
    const proto::IdNameMapping* GetInfoById(std::string_view userId, bool queryServer = true);
    std::string GetNameById(std::string_view userId);
    int GetLevelById(std::string_view userId);
    std::string GetAllianceNameById(std::string_view userId);
    std::string GetPortraitById(std::string_view userId);
    std::string GetPortraitFrameById(std::string_view userId);
    std::int64_t GetLastActiveTimeById(std::string_view userId); // ms since 1970; -1: unknown
    int GetLikedTwiceById(std::string_view userId);
    void UpdateIdNameCache(proto::IdNameMapping& record); // also updates `record` where the cache is newer
    void UpdateIdNameCacheLastActive(std::string_view userId, std::int64_t time);
    void UpdateLocalLikeTwice(std::string_view userId, int count);
    void HandleIdNameMappingRsp(proto::MsgIdNameMappingRsp& answer);
    static Event<const std::vector<proto::IdNameMapping>&> onNameCacheUpdated; // raised once for each answer

    // ---- likes and blocks
    bool UpdateLoaclDailyLikeList(std::string_view userId); // false if this player was already liked today
    bool HasLiked(std::string_view userId) const;           // today
    void UpdateServerBlackList(std::vector<proto::BlackMemberInfo> list);
    bool UpdateLoaclBlackList(std::string_view userId);         // false if this player was already blocked
    bool RemoveUserFromLoaclBlackList(std::string_view userId); // false if this player wasn't blocked
    bool HasBlocked(std::string_view userId) const { return m_blocked.contains(userId); }
    const TextMap<proto::BlackMemberInfo>& GetBlackInfo() const { return m_blocked; }

protected:
    void AskForNames(); // call in each frame

private:
    struct IdNameMappingCache
    {
        proto::IdNameMapping idNameMapping;
        int lastRefreshTime;
        bool DataTimeOut() const;
    };

    TextMap<IdNameMappingCache> m_people;
    std::set<std::string, std::less<>> m_unMappingIds;
    double m_nextMappingReq = 0;
    Pending m_asking;

    TextMap<int> m_liked; // on which day
    TextMap<proto::BlackMemberInfo> m_blocked;
};

} // namespace kelmor
