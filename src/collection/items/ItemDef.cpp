#include "collection/items/ItemDef.h"

#include "config/Configurations.h"
#include "config/SheetTable.h"

namespace kelmor
{

namespace
{
SheetTable<ItemDef> s_items{"ItemDef", &DescribeItem};
const Setting<std::string> kHero{"WildCardHeroStone", ""}, kTroop{"WildCardTroopStone", ""}, kUnit{"WildCardUnitStone", ""},
    kMagic{"WildCardMagicStone", ""};
} // namespace

const ItemDef* ItemMgr::GetInfo(std::string_view id) { return s_items.Find(id); }
const std::vector<ItemDef>& ItemMgr::All() { return s_items.Rows(); }
void ItemMgr::Init() { s_items.Load(); }

bool ItemMgr::IsHeroWildcard(const ItemDef& item) { return item.id == kHero.Get(); }
bool ItemMgr::IsTroopWildcard(const ItemDef& item) { return item.id == kTroop.Get(); }
bool ItemMgr::IsUnitWildcard(const ItemDef& item) { return item.id == kUnit.Get(); }
bool ItemMgr::IsMagicWildcard(const ItemDef& item) { return item.id == kMagic.Get(); }

} // namespace kelmor
