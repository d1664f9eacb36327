#include "collection/items/ItemKinds.h"

#include "config/TextMap.h"

namespace kelmor
{

static TextMap<ItemKind>& Kinds()
{
    static TextMap<ItemKind> kinds;
    return kinds;
}

void ItemKinds::Add(std::string tag, const ItemKind& kind)
{
    ItemKind& known = Kinds()[std::move(tag)];
    if (kind.look) known.look = kind.look;
    if (kind.tip) known.tip = kind.tip;
    if (kind.apply) known.apply = kind.apply;
}

const ItemKind& ItemKinds::Of(std::string_view tag)
{
    static const ItemKind plain;
    const auto kind = Kinds().find(tag);
    return kind == Kinds().end() ? plain : kind->second;
}

Thing ItemThing(const ItemDef& item, int count)
{
    Thing thing{.thing = proto::GameItem,
                .id = item.id,
                .count = count,
                .name = item.name,
                .icon = item.icon,
                .cornerIcon = item.cornerIcon,
                .rarityFrame = item.rarityFrame,
                .colorRank = item.colorRank,
                .isFragment = item.IsFragment(),
                .isHideFrame = item.IsFrameless() || ItemMgr::IsItemChallengeTicket(item.id) ||
                               ItemMgr::IsItemRaidTicket(item.id) || ItemMgr::IsRuneUnbindTicketOrTroopCatalyst(item.id),
                .bgFx = item.IsCraftable()};
    if (const ItemKind& kind = ItemKinds::Of(item.tag); kind.look) kind.look(thing, item);
    return thing;
}

void LookOfItem(Thing& thing, const proto::GameThingInfo&)
{
    if (const ItemDef* item = ItemMgr::GetInfo(thing.id))
        thing = ItemThing(*item, thing.count);
    else
        thing.name = Text::Plain(thing.id);
}

} // namespace kelmor
