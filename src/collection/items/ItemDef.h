#pragma once

#include "collection/items/ChestRows.h"
#include "collection/items/ItemRows.h"
#include "collection/items/PackageRows.h"
#include "proto/shared.pb.h"

// Lookups in the sheets about items, chests and packages. What a test group has of its own is found first.
//     if (const ItemDef* item = ItemMgr::GetInfo("Elixir_Small")) icon->SetName(item->icon);
namespace kelmor
{

class ItemMgr
{
public:
    static const ItemDef* GetInfo(std::string_view id); // null for an unknown one
    static const std::vector<ItemDef>& All();
    static const ItemDef* GetCrafted(std::string_view component); // what is made of it; null: nothing
    static std::string GetHeroStoneId(std::string_view unit)
    {
        return "Stone_" + std::string(unit);
    } // also a troop's or tower's
    static void Init();

    // Stones that count as any other of their kind.
    static bool IsHeroWildcard(const ItemDef& item);
    static bool IsTroopWildcard(const ItemDef& item);
    static bool IsUnitWildcard(const ItemDef& item);
    static bool IsMagicWildcard(const ItemDef& item);
    // Items with a purpose that a setting names.
    static bool IsItemRaidTicket(std::string_view id);
    static bool IsItemChallengeTicket(std::string_view id);
    static bool IsItemFortunetellerBadge(std::string_view id);
    static bool IsItemAllianceBadge(std::string_view id);
    static bool IsItemSiegeBadge(std::string_view id);
    static bool IsItemChestKey(std::string_view id); // also an empty one: some chests need none

    static const ResChestInfo* GetChestInfo(std::string_view id);
    static std::vector<const ResChestInfo*> GetAllChestInfo(); // those that the player's test group sees

    static constexpr int ITEM_MAX_FRAME_RANK = 8;
    static const ItemFrameRank* GetItemFrameInfo(int rank);

    static int GetMonthlyPackageDay(std::string_view id); // its last one; 0: there is no such package
    static const ResMonthlyPackage* GetMonthlyPackage(std::string_view id, int day);
    static std::vector<proto::GameThingInfo> GetTotalRewardsOfMonthlyPackage(std::string_view id); // of any package
};

// What a sheet calls "GameGoldCurrency", or by the id of an item, hero or kind of runes. None: nothing has that name.
std::optional<proto::GameThingInfo> GameThingGen(int count, std::string_view name);

} // namespace kelmor
