#pragma once

#include "collection/items/ItemDef.h"
#include "ui/Press.h"
#include "ui/Things.h"

// What is special about items with a tag: how they look, and what a held finger is told. Whoever adds nothing gets what every
// item has.
//     game.itemKinds.Add("Shard", {.look = &ShardLook, .tip = &ShardTip});
namespace kelmor
{

struct ItemKind
{
    void (*look)(Thing& thing, const ItemDef& item) = nullptr;     // after the common look
    Tip (*tip)(const Thing& thing, const ItemDef& item) = nullptr; // none: its description and its price
    void (*apply)() = nullptr; // from the bag: to where it is used. None: there it can only be sold
};

class ItemKinds
{
public:
    void Add(std::string tag, const ItemKind& kind); // what is given; the rest of it stays
    static const ItemKind& Of(std::string_view tag);
};

// An item as lists show it, whether the player has any or not.
Thing ItemThing(const ItemDef& item, int count);
void LookOfItem(Thing& thing, const proto::GameThingInfo& info); // the same in every list of things
Tip ExplainItem(const Thing& thing);

} // namespace kelmor
