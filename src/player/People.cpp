#include "player/People.h"

#include "config/Configurations.h"
#include "config/Days.h"
#include "config/ServerTime.h"
#include "engine/Engine.h"
#include "player/Player.h"
#include "player/PlayerTables.h"

#include <algorithm>

namespace kelmor
{

using namespace proto;

static const Setting<int> kCardLife{"IdNameMappingLifeSecond", 3600};
static const Setting<int> kAskInterval{"IdNameCacheUpdateIntervalMs", 2000};

kelmor::Event<const std::vector<IdNameMapping>&> People::onNameCacheUpdated;

bool People::IdNameMappingCache::DataTimeOut() const { return KUtility::NowSecond() - lastRefreshTime > kCardLife; }

const IdNameMapping* People::GetInfoById(std::string_view userId, bool queryServer)
{
    if (userId.empty()) return nullptr;
    if (userId == Me().UserId()) return &Me().Card();
    const auto known = m_people.find(userId);
    const bool isKnown = known != m_people.end();
    if (queryServer && (!isKnown || known->second.DataTimeOut())) m_unMappingIds.emplace(userId);
    return isKnown ? &known->second.idNameMapping : nullptr; // outdated information is better than none
}

void People::AskForNames()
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

void People::UpdateIdNameCache(IdNameMapping& record)
{
    if (record.userId.empty()) return;
    if (record.portraitFrame.empty()) record.portraitFrame = PlayerTables::DEFAULT_FRAME_ICON;
    const auto [known, isNew] = m_people.try_emplace(record.userId);
    IdNameMapping& card = known->second.idNameMapping;
    if (!isNew) {
        record.activetime = std::max<std::int64_t>(record.activetime, card.activetime);
        record.beLikedTwice = std::max<std::int32_t>(record.beLikedTwice, card.beLikedTwice);
    }
    card = record;
    known->second.lastRefreshTime = KUtility::NowSecond();
}

void People::HandleIdNameMappingRsp(MsgIdNameMappingRsp& answer)
{
    for (IdNameMapping& record : answer.idnames) UpdateIdNameCache(record);
    onNameCacheUpdated(answer.idnames);
}

void People::UpdateIdNameCacheLastActive(std::string_view userId, std::int64_t time)
{
    const auto known = m_people.find(userId);
    if (known == m_people.end()) return;
    IdNameMapping& card = known->second.idNameMapping;
    if (card.activetime < time) card.activetime = time;
}

void People::UpdateLocalLikeTwice(std::string_view userId, int count)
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

std::string People::GetNameById(std::string_view userId) { return Read(GetInfoById(userId), &IdNameMapping::userName); }
int People::GetLevelById(std::string_view userId) { return Read(GetInfoById(userId), &IdNameMapping::level); }
std::string People::GetAllianceNameById(std::string_view userId)
{
    return Read(GetInfoById(userId), &IdNameMapping::allianceName);
}
std::string People::GetPortraitById(std::string_view userId) { return Read(GetInfoById(userId), &IdNameMapping::portrait); }
std::string People::GetPortraitFrameById(std::string_view userId)
{
    return Read(GetInfoById(userId), &IdNameMapping::portraitFrame);
}
int People::GetLikedTwiceById(std::string_view userId) { return Read(GetInfoById(userId), &IdNameMapping::beLikedTwice); }
std::int64_t People::GetLastActiveTimeById(std::string_view userId)
{
    const IdNameMapping* card = GetInfoById(userId);
    return card ? card->activetime.Get() : -1;
}

// ---- likes and blocks

bool People::HasLiked(std::string_view userId) const
{
    const auto known = m_liked.find(userId);
    return known != m_liked.end() && known->second == UserDays().Today();
}
bool People::UpdateLoaclDailyLikeList(std::string_view userId)
{
    if (HasLiked(userId)) return false;
    m_liked.insert_or_assign(std::string(userId), UserDays().Today());
    return true;
}

void People::UpdateServerBlackList(std::vector<BlackMemberInfo> list)
{
    m_blocked.clear();
    for (BlackMemberInfo& info : list) m_blocked.try_emplace(info.userId, std::move(info));
}

bool People::UpdateLoaclBlackList(std::string_view userId)
{
    if (HasBlocked(userId)) return false;
    m_blocked.emplace(userId, BlackMemberInfo{.userId = userId,
                                              .portrait = GetPortraitById(userId),
                                              .portraitFrame = GetPortraitFrameById(userId),
                                              .userName = GetNameById(userId)});
    return true;
}

bool People::RemoveUserFromLoaclBlackList(std::string_view userId)
{
    const auto found = m_blocked.find(userId);
    if (found == m_blocked.end()) return false;
    m_blocked.erase(found);
    return true;
}

} // namespace kelmor
