#include "collection/chests/ChestSnapshot.h"

#include "collection/items/ItemDef.h"
#include "collection/items/Received.h"
#include "config/Configurations.h"
#include "config/ServerTime.h"
#include "core/Happenings.h"
#include "core/Lessons.h"
#include "core/Nodes.h"
#include "engine/Log.h"
#include "engine/Text.h"
#include "net/Send.h"
#include "player/CampaignRecords.h"
#include "player/Lock.h"
#include "player/Player.h"
#include "player/Price.h"
#include "proto/shop.pb.h"
#include "ui/GameUI.h"

#include <algorithm>

namespace kelmor
{

using namespace proto;

namespace
{
constexpr Lock kFree{.nodeSetting = "UnlockFreeChest", .lesson = "5thHeroRewardB"};
const Setting<std::string> kGoldUnlock{"GoldChestUnlock", ""}, kKeyPackage{"ChestOpenPackageId", ""};

// "SilverChestKey" and "ChestSilverKey" open the kind "Silver".
std::string UidOf(std::string_view key)
{
    std::string uid(key);
    for (const std::string_view word : {"Chest", "Key"})
        for (std::size_t at = uid.find(word); at != uid.npos; at = uid.find(word)) uid.erase(at, word.size());
    return uid;
}
} // namespace

// ---- what screens show

int UIChestInfo::Priority(std::string_view uid)
{
    const std::string kind = ToLower(uid);
    return kind.find("gold") != kind.npos ? 3 : kind.find("sil") != kind.npos ? 2 : 1;
}

bool UIChestInfo::IsFreeNow() const { return canFree && ChestSnapshot::CanDoFreeOpen(chestUid); }

UIChestInfo ChestSnapshot::GetChestInfo(const ResChestInfo& row)
{
    UIChestInfo info{.id = row.id,
                     .name = row.locKey,
                     .icon = row.icon,
                     .tip = row.locTipKey,
                     .locRuleTitle = row.locRuleTitle,
                     .locRuleDesc = row.locRuleDesc};
    if (row.keyItemId.empty()) return info;
    info.keyItem = row.keyItemId;
    if (const ItemDef* key = ItemMgr::GetInfo(row.keyItemId)) {
        info.keyIcon = key->icon;
        info.keyName = key->name;
    }
    info.keyCount = Me().ItemCount(row.keyItemId);
    info.keyPrice = row.keyValue;
    info.chestUid = UidOf(row.keyItemId);
    info.nextFree = GetNextFreeMs(row.keyItemId);
    info.canFree = !IsFreeLocked();
    return info;
}

std::vector<UIChestInfo> ChestSnapshot::GetChests() const
{
    std::vector<UIChestInfo> chests;
    const int level = Me().Level();
    for (const ResChestInfo* row : ItemMgr::GetAllChestInfo())
        if (row->playerLvMin <= level && level <= row->playerLvMax) chests.push_back(GetChestInfo(*row));
    return chests;
}

std::vector<UIChestItemInfo> ChestSnapshot::GetChestItems(const std::vector<GameThingInfo>& rewards)
{
    std::vector<UIChestItemInfo> items;
    for (const GameThingInfo& reward : rewards) {
        UIChestItemInfo& item = items.emplace_back(UIChestItemInfo{ThingOf(reward)});
        const ItemDef* def = reward.thing == GameItem && !reward.note.empty() ? ItemMgr::GetInfo(reward.key) : nullptr;
        if (!def || !def->IsWildcard()) continue;
        item.IsDisplayHero = ItemMgr::IsHeroWildcard(*def);
        item.IsDisplayTroop = ItemMgr::IsTroopWildcard(*def);
        item.IsDisplayUnit = ItemMgr::IsUnitWildcard(*def);
        item.IsDisplayMagic = ItemMgr::IsMagicWildcard(*def);
        item.heroId = reward.note;
    }
    return items;
}

// ---- free chests

bool ChestSnapshot::IsFreeLocked() { return !kFree.IsOpen(); }

std::int64_t ChestSnapshot::GetNextFreeMs(std::string_view keyOrUid)
{
    const FreeChestSnapshot& next = Me().freeChest.Get();
    const std::string kind = ToLower(UidOf(keyOrUid));
    if (kind == "silver") return next.nextFreeSilver;
    if (kind == "gold") return next.nextFreeGolden;
    return kind == "bronze" ? next.nextFreeBronze.Get() : 0;
}

bool ChestSnapshot::CanDoFreeOpen(std::string_view keyOrUid) { return GetNextFreeMs(keyOrUid) <= KUtility::NowMilliSec(); }

bool ChestSnapshot::ShoudlLockChest(std::string_view chestUid)
{
    return chestUid.find("Gold") != chestUid.npos && !CampaignRecords::IsCampaignFinished(*kGoldUnlock);
}

bool ChestSnapshot::HasNews()
{
    return std::ranges::any_of(Instance().GetChests(),
                               [](const UIChestInfo& chest) { return chest.IsFreeNow() && !ShoudlLockChest(chest.chestUid); });
}

// ---- opening

ChestSnapshot& ChestSnapshot::Instance()
{
    static Ref<ChestSnapshot> s_instance;
    if (!s_instance || s_instance->GetObject().IsDestroying()) {
        Object& object = Object::Make(TypeName());
        object.KeepOverScenes();
        s_instance = object.Add<ChestSnapshot>();
    }
    return *s_instance;
}

void ChestSnapshot::Created() { On(ReceivedThings::onChestOpenReceived, &ChestSnapshot::TriggerChestOpenCompleted); }

void ChestSnapshot::TriggerChestOpenCompleted(const std::vector<GameThingInfo>& rewards)
{
    m_rewards = rewards;
    IsHandledChestOpen = true;
}

bool ChestSnapshot::OpenChests(const std::string& chestId, int batchCount)
{
    const ResChestInfo* row = ItemMgr::GetChestInfo(chestId);
    if (!row || batchCount < 1) {
        LogError("Chest open: not exist chest info = {}", chestId);
        return false;
    }
    const bool isFree = batchCount < 2 && !IsFreeLocked() && CanDoFreeOpen(row->keyItemId);
    if (!isFree && !row->keyItemId.empty() && !Spend({GameItem, batchCount, row->keyItemId})) {
        LogError("Chest open: not enough key = {}", row->keyItemId);
        return false;
    }
    m_lastOpenChest = chestId;
    IsHandledChestOpen = false;
    Request(chestId, batchCount, isFree);
    return true;
}

// If the server refuses, the player's data is loaded again, so the keys are back. If there is no connection, the player is
// asked whether to try again, and the answer may still arrive.
Process ChestSnapshot::Request(std::string chest, int count, bool isFree)
{
    MsgOpenChestReq request{.chest = chest, .number = count};
    if (isFree) request.isFree = true;
    const Answer answer = co_await Send<MSG_OPEN_CHEST_REQ>(std::move(request), Ahead);
    if (answer) co_return;
    const ResChestInfo* row = ItemMgr::GetChestInfo(chest);
    openChestsCompleted(false, row ? GetChestInfo(*row) : UIChestInfo{}, {});
    if (answer.error == NETWORK_ERROR) openChestReqOverTime();
}

void ChestSnapshot::NotifyChestOpen()
{
    const ResChestInfo* row = ItemMgr::GetChestInfo(m_lastOpenChest);
    if (!IsHandledChestOpen || !row) return;
    IsHandledChestOpen = IsChestOpenReady = false;
    openChestsCompleted(true, GetChestInfo(*row), GetChestItems(m_rewards));
}

// ---- keys

void ChestSnapshot::PurchaseKey(const std::string& chestId, int keyCount)
{
    const ResChestInfo* row = ItemMgr::GetChestInfo(chestId);
    if (!row) return LogError("Chest open: not exist chest info = {}", chestId);
    if (row->keyItemId.empty()) return LogError("Chest key purchase: not exist key of {}", chestId);
    if (keyCount < 1) return;
    const Price cost{GameGemCurrency, keyCount * row->keyValue};
    if (!cost.IsHeld()) GameUI::CloseDialog("ChestOutOfKeys");
    if (!Afford(cost, "screen_chest_purchasekey_check") || !Spend(cost)) return;
    Me().ModItem(row->keyItemId, keyCount);
    Send<MSG_CHEST_KEY_PURCHASE>({.chest = chestId, .number = keyCount}, Ahead);
    Happened({.kind = GAME_EVENT_TYPE_GETITEM, .id = row->keyItemId, .count = keyCount});
    purchaseKeyCompleted(true, GetChestInfo(*row));
}

bool ChestSnapshot::HasKeyStore() { return !kKeyPackage->empty() && CanGetMore({GameItem, 1, kKeyPackage}); }

void ChestSnapshot::ToKeyStore()
{
    if (HasKeyStore()) OnMoreWanted()({GameItem, 1, kKeyPackage}, "screen_chest_purchasekey_check");
}

// ---- ways out

void ChestSnapshot::TurnBack()
{
    SwitchBack("screen_chest_btn_back");
    Lessons::Enter(TutorialEventCondition::In_Manor);
}

void ChestSnapshot::ExitChestOpen() { GameUI::SwitchScreen("Chest", true, {}, "screen_chestopen_btn_back"); }

} // namespace kelmor
