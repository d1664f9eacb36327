#include "modes/idle/IdleGenerateMgr.h"

#include "collection/items/Received.h"
#include "config/Configurations.h"
#include "config/Session.h"
#include "core/ICampaignMap.h"
#include "engine/Engine.h"
#include "modes/campaign/CampaignMgr.h"
#include "modes/idle/GameDialogIdleGenerateInfo.h"
#include "net/Send.h"
#include "ui/GameUI.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<int> kLeast{"IdleGenerateMinTime", 300}, kInterval{"AutoClaimIdleRewardIntervalTime", 300};

struct State
{
    std::optional<IdleGenerateNetwork> record;
    double toldAt = 0; // real time
    Pending claim;
};
Session<State> s;

const IdleGenerateInfo* Info() { return s->record && s->record->info.Has() ? &*s->record->info : nullptr; }

const char* SuffixOf(CampaignDifficulty difficulty)
{
    return difficulty == CampaignDifficultyNormal  ? "_Normal"
           : difficulty == CampaignDifficultyElite ? "_Elite"
           : difficulty == CampaignDifficultyHell  ? "_Hell"
                                                   : "";
}
} // namespace

int IdleGenInfo::Count() const
{
    return cycle < 1 ? 0 : static_cast<int>(std::int64_t{speed} * IdleGenerateMgr::GetDuration() / cycle);
}

IdleGenerateMgr& IdleGenerateMgr::Instance()
{
    static IdleGenerateMgr only;
    return only;
}

void IdleGenerateMgr::SetNetwork(std::optional<IdleGenerateNetwork> record)
{
    s->record = std::move(record);
    s->toldAt = Clock::Real();
    if (CampaignMgr::Exists()) CampaignMgr::Instance().UpdateIdleIcon();
}

int IdleGenerateMgr::LeastTime() { return std::max<int>(kLeast, kInterval); }
int IdleGenerateMgr::MaxTime() { return Info() ? static_cast<int>(Info()->maxTime) : 0; }
int IdleGenerateMgr::GetDuration()
{
    const IdleGenerateInfo* info = Info();
    if (!info) return 0;
    const auto since = static_cast<std::int64_t>(Clock::Real() - s->toldAt);
    return static_cast<int>(std::min<std::int64_t>(info->maxTime, info->duration + since));
}

// A reward for which the server sends no growth or cycle doesn't grow.
std::vector<IdleGenInfo> IdleGenerateMgr::Things()
{
    std::vector<IdleGenInfo> things;
    if (const IdleGenerateInfo* info = Info())
        for (std::size_t i = 0; i < info->rewards.size(); ++i)
            things.push_back({info->rewards[i], i < info->growth.size() ? int(info->growth[i]) : 0,
                              i < info->cycle.size() ? int(info->cycle[i]) : 0});
    return things;
}

bool IdleGenerateMgr::IsIn(std::string_view chapterName)
{
    if (!Info()) return false;
    const std::string_view id = Info()->idleId;
    return id.substr(0, id.find('_')) == chapterName; // so that "C1" doesn't match "C12"
}

bool IdleGenerateMgr::IsLastAttacked(const std::string& node) const
{
    return s->record && s->record->lastAttackCampaignId.Has() && s->record->lastAttackCampaignId == node;
}
bool IdleGenerateMgr::HasIdleInfo(int chapter) const { return IsIn("C" + std::to_string(chapter)) && CanClaim(); }
bool IdleGenerateMgr::HasIdleInfo(int chapter, CampaignDifficulty difficulty) const
{
    return HasIdleInfo(chapter) && std::string_view(Info()->idleId).ends_with(SuffixOf(difficulty));
}

// The size of the chest on the map, which grows in steps. 1 until something can be claimed; 0: not in this chapter.
int IdleGenerateMgr::ChestCount(const std::string& chapterName) const
{
    const bool isHere = IsIn(chapterName) && CampaignMgr::Exists() &&
                        std::string_view(Info()->idleId).ends_with(SuffixOf(CampaignMgr::Instance().SelectedDifficulty()));
    if (!isHere) return 0;
    const int passed = GetDuration(), step = MaxTime() / std::max<int>(kIdleStages, 1);
    if (passed >= MaxTime()) return kIdleStages;
    if (passed < LeastTime()) return 1;
    return step < 1 ? 0 : std::min<int>(passed / step + 2, kIdleStages);
}

bool IdleGenerateMgr::CanClaim() const { return Info() && GetDuration() >= LeastTime(); }

void IdleGenerateMgr::Claim()
{
    if (CanClaim()) s->claim.Call<MSG_CLAIM_IDLE_GEN_REQ>();
}

void IdleGenerateMgr::ShowInfo()
{
    if (Info()) GameUI::OpenDialog("IdleGenerateInfo");
}

} // namespace kelmor
