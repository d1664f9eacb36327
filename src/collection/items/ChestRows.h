#pragma once

#include "config/SheetColumns.h"

namespace kelmor
{

// The sheet "ChestInfo": a kind of chests. Texts are keys.
struct ResChestInfo
{
    std::string id, abGroupId;
    std::string keyItemId;                  // the item that opens it; empty: none needed
    int playerLvMin = 1, playerLvMax = 100; // levels at which players see it
    std::string locKey, locTipKey, icon;
    std::string locRuleTitle, locRuleDesc;
    int keyValue = 1; // gems for a key
};

inline void DescribeChest(Columns<ResChestInfo>& column)
{
    column("ID", &ResChestInfo::id).Needed().Key();
    column("ab group id", &ResChestInfo::abGroupId).TestGroup();
    column("Key Item ID", &ResChestInfo::keyItemId);
    column("Player Level Min", &ResChestInfo::playerLvMin);
    column("Player Level Max", &ResChestInfo::playerLvMax);
    column("LocTagName", &ResChestInfo::locKey);
    column("LocTagTip", &ResChestInfo::locTipKey);
    column("Icon", &ResChestInfo::icon);
    column("LocRuleTitle", &ResChestInfo::locRuleTitle);
    column("LocRuleDesc", &ResChestInfo::locRuleDesc);
    column("Key Item Price", &ResChestInfo::keyValue);
}

} // namespace kelmor
