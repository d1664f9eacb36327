#pragma once

#include "collection/awakening/AwakeningTables.h"
#include "config/Deadline.h"
#include "core/NodeParameters.h"
#include "engine/Event.h"
#include "net/Send.h"

// Awakening of heroes. Shards make a scroll, and a scroll starts a trial. A hero whose trial is won in time gets another look,
// an additional ability and more power. The server decides; this class has the rules for screens, the trials and the requests.
//     if (AwakeningMgr::CanAwakening(hero, true)) …                         offer it to the player
//     if (co_await AwakeningMgr::TriggerAwakening(row->awakeningId)) AwakeningMgr::OpenTrial(row->awakeningId);
namespace kelmor
{

struct ItemDef;

namespace key
{
inline const NodeKey<std::string> AwakeningId{"AwakeningId"}; // the trial that the place shows
}

class AwakeningMgr
{
public:
    // ---- rules
    static bool CanShowAwakening(int colorRank, int star);
    // With `allowZeroShard`, also true for a player without shards, if the setting allows it.
    static bool CanAwakening(std::string_view heroId, std::string_view type, bool allowZeroShard);
    static bool CanAwakening(std::string_view heroId, bool allowZeroShard); // of any type
    static bool ShowAwakenWhenNoShard();
    static bool IsCompleteAwakeningTrial(std::string_view heroId, std::string_view type);

    // ---- the hero's scrolls and shards in the player's bag. Their ids contain the hero's id.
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
    static const proto::AwakeningTrial* GetAwakeningTrial(std::string_view heroId); // null if there is none
    static const proto::AwakeningTrial* GetAwakeningTrialById(std::string_view awakeningId);
    static Deadline EndOf(const proto::AwakeningTrial& trial);
    static bool IsInAwakeningTrialProgress(std::string_view heroId);
    static float GetAwakeningProgress(const proto::AwakeningTrial& trial); // lost share of the bosses' health
    // Returns the health of all bosses of an encounter. Set by modes/awakening.
    inline static int (*s_bossHealth)(std::string_view encounterId) = nullptr;
    static void OpenTrial(std::string_view awakeningId);
    inline static Event<> OnAwakeningUpdated; // raised when the trials or their state change

    // The awakening that the hero's model shows. Empty if there is none or the player has hidden it.
    static std::string GetAwakeningDisplayed(const proto::MemHero& hero);
    // Key in the preferences.
    static std::string HideKey(std::string_view heroId) { return "HideAwaken_" + std::string(heroId); }

    // ---- requests
    static Outcome<Answer> AwakeningShardUnlockReq(std::string_view heroId, std::string_view type); // makes a scroll of shards
    static Outcome<Answer> TriggerAwakening(std::string_view awakeningId);                          // starts a trial
    static Outcome<Answer> RefreshAwakeningTrial();
    static void AwakeningSelectReq(std::string_view heroId, std::string_view type); // sets the awakening in use

    // ---- answers
    static void HandleOnAwakeningTrialRsp(const proto::MsgHeroAwakeningUpdateRsp& news);
    static void HandleAwakeningSuccess(const proto::MsgHeroAwakeningSuccessRsp& news);
    static void HandleHeroAwakeningSelect(const proto::MsgHeroAwakeningSelectNty& news);
};

} // namespace kelmor
