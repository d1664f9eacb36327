#pragma once

#include "config/SheetColumns.h"
#include "proto/shared.pb.h"

#include <algorithm>

// The sheet "ItemDef": everything that the player's bag can contain. Texts are keys.
namespace kelmor
{

enum class UIInventoryItemCategory
{
    Hide, // never listed
    Elixirs,
    Supplies,
    Relics,
    Rune
};

struct ItemDef
{
    std::string id, abGroupId;
    int colorRank = 0;
    int exp = 0;       // experience that it gives a hero
    std::string shard; // `shardReq` of these make the item
    int shardReq = 0;
    int value = 0; // selling price; 0: can't be sold
    std::string icon, name, locShortDesc, locLongDesc;
    std::string rarityFrame, cornerIcon, emptyframeIcon;
    int heroRank = 0, craftedHeroRank = 0; // mentioned in the long description
    std::vector<std::string> storeList;
    UIInventoryItemCategory categoryUI = UIInventoryItemCategory::Hide;
    std::string tag; // purpose of the item

    bool IsExpItem() const { return tag == "XP"; }
    bool IsWildcard() const { return tag == "Wildcard"; }
    bool IsProprietaryWildcard() const { return tag == "Proprietary_Wildcard"; } // for heroes of one race
    bool IsStone() const { return tag == "Stone"; }
    bool IsShard() const { return tag == "Shard"; }
    bool IsFragment() const { return tag == "Fragment"; }
    bool IsChestKey() const { return tag == "Key"; }
    bool IsScroll() const { return tag == "AwakenScroll"; }
    bool IsSoloCmd() const { return tag == "SoloCmd"; }
    bool IsTeamCmd() const { return tag == "TeamCmd"; }
    bool IsTroopTacitItem() const { return tag == "TACIT" || tag == "MAXTACIT"; }
    bool IsHeroSkin() const { return tag == "Skin"; }
    bool IsSpell() const { return tag == "Spell"; }
    bool IsTheme() const { return tag == "Theme"; }
    bool IsFrameless() const
    {
        const bool isPlain = categoryUI == UIInventoryItemCategory::Hide || categoryUI == UIInventoryItemCategory::Supplies;
        return isPlain || IsWildcard() || IsExpItem() || IsChestKey() || IsProprietaryWildcard();
    }
    proto::GameThing SellsFor() const
    {
        return IsStone() || IsShard() ? proto::GameRelicCoinCurrency : proto::GameGoldCurrency;
    }
    // How many of the player's copies can be sold. One copy of a spell book stays: books aren't used up, and without any the
    // player can't brew.
    int ForSale(int held) const { return value < 1 ? 0 : IsSpell() ? std::max(held - 1, 0) : held; }
    bool IsCraftable() const { return !shard.empty() && shardReq > 0; }

    // The hero or unit to which a stone belongs; empty if the item isn't a stone.
    std::string_view HeroId() const
    {
        constexpr std::string_view kStone = "Stone_";
        return id.starts_with(kStone) ? std::string_view(id).substr(kStone.size()) : std::string_view();
    }
};

inline void DescribeItem(Columns<ItemDef>& column)
{
    column("Identifier", &ItemDef::id).Needed().Key();
    column("ab group id", &ItemDef::abGroupId).TestGroup();
    column("ColorRank", &ItemDef::colorRank);
    column("Exp", &ItemDef::exp);
    column("ComponentRequirement", &ItemDef::shard);
    column("ComponentAmount", &ItemDef::shardReq);
    column("Sell Value", &ItemDef::value);
    column("Icon", &ItemDef::icon);
    column("LocTagName", &ItemDef::name);
    column("LocTagShortDesc", &ItemDef::locShortDesc);
    column("LocTagLongDesc", &ItemDef::locLongDesc);
    column("RarityFrame", &ItemDef::rarityFrame);
    column("CornerIcon", &ItemDef::cornerIcon);
    column("EmptyFrameIcon", &ItemDef::emptyframeIcon);
    column("HeroRank", &ItemDef::heroRank);
    column("CraftedHeroRank", &ItemDef::craftedHeroRank);
    column("StoreList", &ItemDef::storeList, ';');
    column("Category", &ItemDef::categoryUI, Match::Contains);
    column("Tag", &ItemDef::tag);
}

} // namespace kelmor
