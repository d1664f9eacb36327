#include "config/Configurations.h"
#include "config/ServerTime.h"
#include "engine/Engine.h"
#include "player/PlayerMgr.h"

#include <algorithm>

// Information about other players, likes and blocked players.
namespace kelmor
{

using namespace proto;

static const Setting<int> kCardLife{"IdNameMappingLifeSecond", 3600};
static const Setting<int> kAskInterval{"IdNameCacheUpdateIntervalMs", 2000};

kelmor::Event<const std::vector<IdNameMapping>&> PlayerMgr::onNameCacheUpdated;

bool PlayerMgr::IdNameMappingCache::DataTimeOut() const { return KUtility::NowSecond() - lastRefreshTime > kCardLife; }

const IdNameMapping* PlayerMgr::GetInfoById(std::string_view userId, bool queryServer)
{
    if (userId.empty()) return nullptr;
    if (const Player* player = GetPlayer(userId)) return &player->Card();
    const auto known = m_people.find(userId);
    const bool isKnown = known != m_people.end();
    if (queryServer && (!isKnown || known->second.DataTimeOut())) m_unMappingIds.emplace(userId);
    return isKnown ? &known->second.idNameMapping : nullptr; // outdated information is better than none
}

void PlayerMgr::AskForNames()
{
    if (Clock::Real() < m_nextMappingReq) return;
    m_nextMappingReq = Clock::Real() + kAskInterval / 1000.0;
    if (m_asking.IsBusy()) return; // the pending answer may already contain them
    std::erase_if(m_unMappingIds, [this](const std::string& id) {
        const auto known = m_people.find(id);
        return known != m_people.end() && !known->second.DataTimeOut();
    });
    if (m_unMappingIds.empty()) return;
    MsgIdNameMappingReq request;
    request.userIds.assign(m_unMappingIds.begin(), m_unMappingIds.end());
    m_unMappingIds.clear();
    m_asking.Call<MSG_ID_NAME_MAPPING_REQ>(std::move(request));
}

void PlayerMgr::UpdateIdNameCache(IdNameMapping& record)
{
    if (record.userId.empty()) return;
    const auto [known, isNew] = m_people.try_emplace(record.userId);
    IdNameMapping& card = known->second.idNameMapping;
    if (!isNew) {
        record.activetime = std::max<std::int64_t>(record.activetime, card.activetime);
        record.beLikedTwice = std::max<std::int32_t>(record.beLikedTwice, card.beLikedTwice);
    }
    card = record;
    known->second.lastRefreshTime = KUtility::NowSecond();
}

void PlayerMgr::HandleIdNameMappingRsp(MsgIdNameMappingRsp& answer)
{
    for (IdNameMapping& record : answer.idnames) UpdateIdNameCache(record);
    onNameCacheUpdated(answer.idnames);
}

void PlayerMgr::UpdateIdNameCacheLastActive(std::string_view userId, std::int64_t time)
{
    const auto known = m_people.find(userId);
    if (known == m_people.end()) return;
    IdNameMapping& card = known->second.idNameMapping;
    if (card.activetime < time) card.activetime = time;
}

void PlayerMgr::UpdateLocalLikeTwice(std::string_view userId, int count)
{
    const auto known = m_people.find(userId);
    if (known == m_people.end()) return;
    IdNameMapping& card = known->second.idNameMapping;
    card.beLikedTwice = card.beLikedTwice < count ? count : card.beLikedTwice + 1;
}

namespace
{
template <class Field>
auto Read(const IdNameMapping* card, Field IdNameMapping::* field)
{
    static const IdNameMapping unknown;
    return (card ? *card : unknown).*field;
}
} // namespace

std::string PlayerMgr::GetNameById(std::string_view userId) { return Read(GetInfoById(userId), &IdNameMapping::userName); }
int PlayerMgr::GetLevelById(std::string_view userId) { return Read(GetInfoById(userId), &IdNameMapping::level); }
std::string PlayerMgr::GetAllianceNameById(std::string_view userId)
{
    return Read(GetInfoById(userId), &IdNameMapping::allianceName);
}
std::string PlayerMgr::GetPortraitById(std::string_view userId) { return Read(GetInfoById(userId), &IdNameMapping::portrait); }
std::string PlayerMgr::GetPortraitFrameById(std::string_view userId)
{
    return Read(GetInfoById(userId), &IdNameMapping::portraitFrame);
}
int PlayerMgr::GetLikedTwiceById(std::string_view userId) { return Read(GetInfoById(userId), &IdNameMapping::beLikedTwice); }
std::int64_t PlayerMgr::GetLastActiveTimeById(std::string_view userId)
{
    const IdNameMapping* card = GetInfoById(userId);
    return card ? card->activetime.Get() : -1;
}

// ---- likes and blocks

bool PlayerMgr::UpdateLoaclDailyLikeList(std::string_view userId) { return m_liked.emplace(userId).second; }

void PlayerMgr::UpdateServerBlackList(std::vector<BlackMemberInfo> list)
{
    m_blocked.clear();
    for (BlackMemberInfo& info : list) m_blocked.try_emplace(info.userId, std::move(info));
}

bool PlayerMgr::UpdateLoaclBlackList(std::string_view userId)
{
    if (HasBlocked(userId)) return false;
    m_blocked.emplace(userId, BlackMemberInfo{.userId = userId,
                                              .portrait = GetPortraitById(userId),
                                              .portraitFrame = GetPortraitFrameById(userId),
                                              .userName = GetNameById(userId)});
    return true;
}

bool PlayerMgr::RemoveUserFromLoaclBlackList(std::string_view userId)
{
    const auto found = m_blocked.find(userId);
    if (found == m_blocked.end()) return false;
    m_blocked.erase(found);
    return true;
}

} // namespace kelmor
