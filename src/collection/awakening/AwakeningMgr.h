#pragma once

#include "collection/awakening/AwakeningTables.h"
#include "config/Deadline.h"
#include "core/NodeParameters.h"
#include "engine/Event.h"
#include "net/Send.h"

// How a hero awakens: shards make a scroll, the scroll opens a trial, and who wins it within its time has another look, one
// more ability and more power. The server decides; here are the rules that screens ask, the trials, and the requests.
//     if (AwakeningMgr::CanAwakening(hero, true)) …                         he may be offered it
//     if (co_await AwakeningMgr::TriggerAwakening(row->awakeningId)) AwakeningMgr::OpenTrial(row->awakeningId);
namespace kelmor
{

struct ItemDef;

namespace key
{
inline const NodeKey<std::string> AwakeningId{"AwakeningId"}; // whose trial the place shows
}

class AwakeningMgr
{
public:
    // ---- who may
    static bool CanShowAwakening(int colorRank, int star);
    // With `allowZeroShard` also before the player has found any shard, if the game wants to show it then.
    static bool CanAwakening(std::string_view heroId, std::string_view type, bool allowZeroShard);
    static bool CanAwakening(std::string_view heroId, bool allowZeroShard); // in any type
    static bool ShowAwakenWhenNoShard();
    static bool IsCompleteAwakeningTrial(std::string_view heroId, std::string_view type);

    // ---- his scrolls and shards in the player's bag. Their ids contain his.
    static std::vector<const ItemDef*> GetScroll(std::string_view heroId);
    static std::vector<const ItemDef*> GetScrollShard(std::string_view heroId);
    static bool HasAwakeningScroll(std::string_view heroId) { return !GetScroll(heroId).empty(); }
    static std::string GetBestScroll(std::string_view heroId); // empty: none
    struct ShardStat
    {
        std::string type;
        int count = 0;
    };
    static std::vector<ShardStat> GetScrollShardStats(std::string_view heroId, bool allowZeroShard); // in the sheet's order

    // ---- trials
    static const proto::AwakeningTrial* GetAwakeningTrial(std::string_view heroId); // null: he has none
    static const proto::AwakeningTrial* GetAwakeningTrialById(std::string_view awakeningId);
    static Deadline EndOf(const proto::AwakeningTrial& trial);
    static bool IsInAwakeningTrialProgress(std::string_view heroId);
    static float GetAwakeningProgress(const proto::AwakeningTrial& trial); // the part of the bosses' health that is gone
    // The health of all bosses of an encounter; set by who knows them.
    inline static int (*s_bossHealth)(std::string_view encounterId) = nullptr;
    static void OpenTrial(std::string_view awakeningId);
    inline static Event<> OnAwakeningUpdated; // other trials, or another state of them

    // The awakening that his model shows; empty: he has none, or the player doesn't want to see it.
    static std::string GetAwakeningDisplayed(const proto::MemHero& hero);
    static std::string HideKey(std::string_view heroId) { return "HideAwaken_" + std::string(heroId); } // of the preferences

    // ---- requests
    static Outcome<Answer> AwakeningShardUnlockReq(std::string_view heroId, std::string_view type); // shards become a scroll
    static Outcome<Answer> TriggerAwakening(std::string_view awakeningId);                          // a trial begins
    static Outcome<Answer> RefreshAwakeningTrial();
    static void AwakeningSelectReq(std::string_view heroId, std::string_view type); // he shows this one from now on

    // ---- answers
    static void HandleOnAwakeningTrialRsp(const proto::MsgHeroAwakeningUpdateRsp& news);
    static void HandleAwakeningSuccess(const proto::MsgHeroAwakeningSuccessRsp& news);
    static void HandleHeroAwakeningSelect(const proto::MsgHeroAwakeningSelectNty& news);
};

} // namespace kelmor
