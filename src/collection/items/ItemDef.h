#pragma once

#include "collection/items/ChestRows.h"
#include "collection/items/ItemRows.h"
#include "collection/items/PackageRows.h"
#include "proto/shared.pb.h"

// Lookups in the sheets about items, chests and packages. Rows for the player's test group take precedence.
//     if (const ItemDef* item = ItemMgr::GetInfo("Elixir_Small")) icon->SetName(item->icon);
namespace kelmor
{

class ItemMgr
{
public:
    static const ItemDef* GetInfo(std::string_view id); // null if the id is unknown
    static const std::vector<ItemDef>& All();
    static const ItemDef* GetCrafted(std::string_view component); // the item made of it; null if there is none
    static std::string GetHeroStoneId(std::string_view unit)
    {
        return "Stone_" + std::string(unit);
    } // also a troop's or tower's
    static void Init();

    // Stones that can be used for any hero, troop and so on.
    static bool IsHeroWildcard(const ItemDef& item);
    static bool IsTroopWildcard(const ItemDef& item);
    static bool IsUnitWildcard(const ItemDef& item);
    static bool IsMagicWildcard(const ItemDef& item);
    // Items that are named by settings.
    static bool IsItemRaidTicket(std::string_view id);
    static bool IsItemChallengeTicket(std::string_view id);
    static bool IsItemFortunetellerBadge(std::string_view id);
    static bool IsItemAllianceBadge(std::string_view id);
    static bool IsItemSiegeBadge(std::string_view id);
    static bool IsRuneUnbindTicketOrTroopCatalyst(std::string_view id);
    static bool IsItemChestKey(std::string_view id); // also true for an empty id, because some chests need no key

    static const ResChestInfo* GetChestInfo(std::string_view id);
    static std::vector<const ResChestInfo*> GetAllChestInfo(); // those for the player's test group

    static constexpr int ITEM_MAX_FRAME_RANK = 8;
    static const ItemFrameRank* GetItemFrameInfo(int rank);

    static int GetMonthlyPackageDay(std::string_view id); // number of days; 0 if there is no such package
    static const ResMonthlyPackage* GetMonthlyPackage(std::string_view id, int day);
    static std::vector<proto::GameThingInfo> GetTotalRewardsOfMonthlyPackage(std::string_view id); // of any package
};

// The thing with this name in sheets: "GameGoldCurrency" or the id of an item, hero or rune. Empty if the name is unknown.
std::optional<proto::GameThingInfo> GameThingGen(int count, std::string_view name);

} // namespace kelmor
