#pragma once

#include "collection/items/ChestRows.h"
#include "engine/Process.h"
#include "engine/Singleton.h"
#include "ui/Things.h"

namespace kelmor
{

// A chest as screens show it. Names are keys.
struct UIChestInfo
{
    std::string id, name, icon, tip;
    std::string keyItem, keyIcon; // empty: it needs none
    Text keyName;
    int keyCount = 0;
    int batchCount = 10;       // opened together
    int keyPrice = 0;          // gems
    std::string chestUid;      // its kind, as the room knows it: "Silver"
    std::int64_t nextFree = 0; // ms since 1970
    bool canFree = false;      // now and then it opens without a key
    std::string locRuleTitle, locRuleDesc;

    static int Priority(std::string_view uid); // gold before silver before all others
    bool IsFreeNow() const;
    bool CanOpen(int count) const { return (count < 2 && IsFreeNow()) || keyItem.empty() || keyCount >= count; }
};

// An item from a chest.
struct UIChestItemInfo : Thing
{
    // A hero that the player already has is converted into stones, which are shown like others.
    bool IsDisplayHero = false, IsDisplayTroop = false, IsDisplayUnit = false, IsDisplayMagic = false;
    std::string heroId; // the hero in the chest
    bool hideSellBtn = false;
};

// What the opening screen shows. Rewards from elsewhere have no chest.
struct UIChestOpenInfo : PassbyRecord
{
    Passby infoProvider;
    std::optional<UIChestInfo> chest;
    std::vector<UIChestItemInfo> items;
};

// The player's chests: their kinds, keys and contents. Keys are deducted at once; the server decides the contents.
//     On(chests.openChestsCompleted, &Self::ShowRewards);
//     if (!chests.OpenChests("Silver", 10)) return;                   nothing was sent, and no keys were deducted
// Features that show rewards in the same way derive from it and define where their screen leads.
class ChestSnapshot : public Component
{
    PLAIN_COMPONENT(ChestSnapshot)
public:
    static ChestSnapshot& Instance(); // of the player's own chests

    std::vector<UIChestInfo> GetChests() const;
    static UIChestInfo GetChestInfo(const ResChestInfo& row);
    static std::vector<UIChestItemInfo> GetChestItems(const std::vector<proto::GameThingInfo>& rewards);

    bool OpenChests(const std::string& chestId, int batchCount);
    // One of these two is always raised. If the first argument is false, the keys have been returned.
    Event<bool, const UIChestInfo&, const std::vector<UIChestItemInfo>&> openChestsCompleted;
    Event<> openChestReqOverTime; // the server couldn't be reached
    // The rewards are shown after the chest's lid has opened.
    bool IsChestOpenReady = false;
    bool IsHandledChestOpen = false; // they are here
    void NotifyChestOpen();          // now, if they are

    void PurchaseKey(const std::string& chestId, int keyCount); // with gems
    Event<bool, const UIChestInfo&> purchaseKeyCompleted;
    static bool HasKeyStore(); // whether the shop sells keys, and the player can go there
    void ToKeyStore();

    static bool IsFreeLocked();
    static std::int64_t GetNextFreeMs(std::string_view keyOrUid); // ms since 1970
    static bool CanDoFreeOpen(std::string_view keyOrUid);
    static bool ShoudlLockChest(std::string_view chestUid);
    static bool HasNews(); // one opens for nothing now

    void TurnBack(); // to where the player came from
    virtual void ExitChestOpen();

protected:
    void Created() override;

private:
    void TriggerChestOpenCompleted(const std::vector<proto::GameThingInfo>& rewards);
    Process Request(std::string chest, int count, bool isFree);

    std::string m_lastOpenChest;
    std::vector<proto::GameThingInfo> m_rewards; // of the last chest
};
using IChestInfoProvider = ChestSnapshot;

} // namespace kelmor
