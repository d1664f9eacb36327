#pragma once

#include "config/SheetColumns.h"
#include "proto/shared.pb.h"

// The sheet "ItemDef": everything that lies in the player's bag. Texts are keys.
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
    int exp = 0;       // for a hero who gets it
    std::string shard; // so many of these make one
    int shardReq = 0;
    int value = 0; // what it sells for; 0: it can't be sold
    std::string icon, name, locShortDesc, locLongDesc;
    std::string rarityFrame, cornerIcon, emptyframeIcon;
    int heroRank = 0, craftedHeroRank = 0; // named in the long description
    std::vector<std::string> storeList;
    UIInventoryItemCategory categoryUI = UIInventoryItemCategory::Hide;
    std::string tag; // what it is for

    bool IsExpItem() const { return tag == "XP"; }
    bool IsWildcard() const { return tag == "Wildcard"; }
    bool IsProprietaryWildcard() const { return tag == "Proprietary_Wildcard"; } // for heroes of one people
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
    bool IsCraftable() const { return !shard.empty() && shardReq > 0; }

    // Whose stone it is; empty for what is none.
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
