#pragma once

#include "collection/items/ItemDef.h"
#include "ui/Press.h"
#include "ui/Things.h"

// Adds a special look, tool-tip or use for items with a certain tag. Other items have the defaults.
//     game.itemKinds.Add("Shard", {.look = &ShardLook, .tip = &ShardTip});
namespace kelmor
{

struct ItemKind
{
    void (*look)(Thing& thing, const ItemDef& item) = nullptr;     // applied after the default look
    Tip (*tip)(const Thing& thing, const ItemDef& item) = nullptr; // null: description and price
    void (*apply)() = nullptr; // opens the place where the item is used, from the bag. Null: it can only be sold there
};

class ItemKinds
{
public:
    void Add(std::string tag, const ItemKind& kind); // adds the functions that are set; earlier ones stay
    static const ItemKind& Of(std::string_view tag);
};

// An item as lists show it, also one that the player doesn't have.
Thing ItemThing(const ItemDef& item, int count);
void LookOfItem(Thing& thing, const proto::GameThingInfo& info); // the same in every list of things
Tip ExplainItem(const Thing& thing);

} // namespace kelmor
