#pragma once

#include "collection/items/ItemDef.h"
#include "proto/player.pb.h"
#include "ui/Things.h"

// What is special about items with a tag: how they look, what a held finger is told, what they sell for. Whoever adds nothing
// gets what every item has.
//     game.itemKinds.Add("Shard", {.look = &ShardLook, .tip = &ShardTip, .sellsFor = ResRelicCoinCurrency});
namespace kelmor
{

struct ItemKind
{
    void (*look)(Thing& thing, const ItemDef& item) = nullptr; // after the common look
    Text (*tip)(const Thing& thing, const ItemDef& item) = nullptr;
    proto::ResourceType sellsFor = proto::ResGoldCurrency;
};

class ItemKinds
{
public:
    void Add(std::string tag, const ItemKind& kind);
    static const ItemKind& Of(std::string_view tag);
};

// An item as lists show it, whether the player has any or not.
Thing ItemThing(const ItemDef& item, int count);

} // namespace kelmor
