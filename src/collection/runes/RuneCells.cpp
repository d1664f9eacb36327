#include "collection/runes/RuneCells.h"

#include "collection/units/Favourites.h"
#include "core/ButtonMgr.h"
#include "engine/Find.h"
#include "engine/draw/Theme.h"
#include "ui/Marks.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

// ---- a rune

bool UIRuneListItem::Show(const UIRuneRow& row)
{
    m_rune = row.rune;
    m_isTicked = row.isTicked;
    if (m_rune.slot == RUNE_SLOT_NONE) return ShowEmpty(), true;
    if (GetObject().GetAbove<UIRowsBase>(true)) ButtonMgr::RegisterUI("Rune_" + row.Key(), *this); // only in lists
    Thing thing = ThingOf(GameThingInfo{.thing = GameRune, .count = row.rune.colorRank, .rune = row.rune});
    thing.bgFx = RuneGetHelper::IsRuneNewOne(row.rune.id);
    return UIThingCell::Show(thing);
}

void UIRuneListItem::ShowPlace(int slot, Thing thing)
{
    m_rune = {};
    thing.place = slot;
    UIThingCell::Show(thing);
}

void UIRuneListItem::SetChosen(bool isChosen)
{
    if (std::exchange(m_isChosen, isChosen) != isChosen) Changed();
}

void UIRuneListItem::Draw(Canvas& canvas, const Rect& area) const
{
    UIThingCell::Draw(canvas, area);
    const Rect tile{area.x, area.y, area.width, std::min(area.width, area.height)};
    if (m_isChosen) canvas.Outline(Shape::Box(tile.Grown(-5), 14), theme::kGold, 6);
    if (m_rune.slot == RUNE_SLOT_NONE) return;
    for (int i = 0; i < m_rune.bornAttach; ++i) // a dot for each additional attribute that the rune was found with
        canvas.Fill(Shape::Oval({tile.x + 13, tile.y + 28 + 14 * static_cast<float>(i), 9, 9}), theme::kGold);
    const bool isBound = !m_rune.soulBind.Get().empty();
    if (isBound || FavoriteRuneMgr::HasFavoriteRune(m_rune.id))
        DrawPicture(canvas, isBound ? "icon_lock" : FavoriteRuneMgr::All.Picture(true),
                    {tile.Right() - 38, tile.y + 26, 26, 26});
    if (!m_isTicked) return;
    canvas.Fill(Shape::Box(tile.Grown(-8), 14), theme::kNight.WithAlpha(0.6f));
    DrawPicture(canvas, "icon_check", tile.Grown(-tile.width * 0.25f));
}

// ---- a place

bool UISlotRuneItem::Show(const UIRuneSlot& slot)
{
    ButtonMgr::RegisterUI("RuneSlot_" + std::to_string(slot.bag.slot), *this);
    if (slot.worn) return UIRuneListItem::Show(*slot.worn);
    ShowPlace(slot.bag.slot, {.thing = GameRune,
                              .id = slot.Key(),
                              .count = slot.bag.count,
                              .icon = "icon_plus",
                              .itemType = UIItemType::Item,
                              .bgFx = slot.bag.redDot});
    return true;
}

std::vector<UIRuneSlot> UISlotRuneItem::Of(const std::vector<Rune>& worn)
{
    std::vector<UIRuneSlot> slots;
    for (const RuneSlot place : kRunePlaces) {
        const auto* rune = FindIn(worn, place, &Rune::slot);
        slots.push_back({.bag = {.slot = place}, .worn = rune ? std::optional(UIRuneRow{*rune}) : std::nullopt});
    }
    return slots;
}

// ---- a set

bool UIRuneMenuItem::Show(const UIRuneSetInfo& set)
{
    ButtonMgr::RegisterUI("RuneCategory_" + set.set, *this);
    SetAlpha(set.runeCount > 0 ? 1 : 0.45f);
    return UIThingCell::Show({.thing = GameRune,
                              .id = set.set,
                              .count = set.runeCount,
                              .name = RuneMgr::GetSetDef(set.set).name,
                              .icon = set.iconStr,
                              .itemType = UIItemType::Item,
                              .bgFx = set.redDot});
}

} // namespace kelmor
