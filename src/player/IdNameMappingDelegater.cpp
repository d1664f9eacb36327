#include "player/IdNameMappingDelegater.h"

#include "config/Session.h"
#include "player/PlayerMgr.h"

namespace kelmor
{

using namespace proto;

namespace
{
struct State
{
    TextMap<std::vector<IdNameMappingDelegater::MappingCallBack>> waiting;
};
Session<State> s;

void HandleOnNameCachedUpdated(const std::vector<IdNameMapping>& records)
{
    for (const IdNameMapping& record : records) {
        const auto found = s->waiting.find(record.userId);
        if (found == s->waiting.end()) continue;
        const auto callbacks = std::move(found->second);
        s->waiting.erase(found);
        for (const auto& callback : callbacks) {
            try {
                callback(record);
            } catch (...) {
                LogFailure("who waited for a player's name");
            }
        }
    }
}
} // namespace

void IdNameMappingDelegater::Regist(std::string_view userId, MappingCallBack callback)
{
    PlayerMgr::onNameCacheUpdated.Add(&HandleOnNameCachedUpdated);
    s->waiting[std::string(userId)].push_back(callback);
}

} // namespace kelmor
