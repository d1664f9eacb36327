#include "collection/units/UIExpItemListView.h"

#include "collection/items/ItemKinds.h"
#include "collection/items/ItemsSnapshot.h"
#include "core/Ask.h"
#include "core/ButtonMgr.h"
#include "engine/Engine.h"
#include "engine/Find.h"
#include "engine/draw/TextBlock.h"
#include "engine/draw/Theme.h"
#include "engine/ui/UITouch.h"
#include "net/NetworkMonitor.h"
#include "player/Player.h"
#include "ui/ButtonHabits.h"

#include <cmath>

namespace kelmor
{

namespace
{
Message<std::string> OnItemPress_{"OnItemPress"}, OnItemRelease_{"OnItemRelease"};
constexpr const char* kNamed = "named";

bool IsAsked(std::string_view tags, const ItemDef& item)
{
    return tags.empty() || std::ranges::any_of(Split(tags, ';'), [&](const std::string& one) {
               return one == item.id || item.tag.find(one) != std::string::npos ||
                      (one == "Wildcard" && ItemMgr::IsTroopWildcard(item));
           });
}
} // namespace

// ---- an item

void UIExpItem::Describe(Type<Self>& type)
{
    type.On(OnPress_, &Self::Press);
    type.On(OnDragOut_, &Self::SlipOff);
}

void UIExpItem::Created()
{
    UIThingCell::Created();
    GetObject().Get<UITipTrigger>()->SetEnabled(false);
    GetObject().Add<GameUIPlaySound>().element = "hero_add_xp_item";
}

bool UIExpItem::Show(const Thing& thing)
{
    ButtonMgr::RegisterUI("UseItem_" + thing.id, *this);
    Thing shown = thing;
    if (shown.count < 1) shown.context = "used up";
    return UIThingCell::Show(shown);
}

const TypeInfo& UIExpItem::CellFor(const Thing& thing)
{
    return thing.context == kNamed ? TypeOf<UINamedExpItem>() : TypeOf<UIExpItem>();
}

void UINamedExpItem::Draw(Canvas& canvas, const Rect& area) const
{
    UIThingCell::Draw(canvas, {area.x, area.y, area.height, area.height});
    const Vec2 room{area.width - area.height - 4, area.height};
    const TextBlock name(Shown().name.Shown(), {.size = theme::kSmallSize, .color = theme::kMuted},
                         {room, Overflow::Shrink, 2});
    name.Draw(canvas, {area.Right() - room.x, area.y + (area.height - name.Size().y) / 2});
}

void UIExpItem::Press(const bool& down) { SendUp(down ? OnItemPress_ : OnItemRelease_, Shown().id); }

void UIExpItem::SlipOff(const Ref<Object>&) { SendUp(OnItemRelease_, Shown().id); }

// ---- the list

void UIExpItemListView::Describe(Type<Self>& type)
{
    type.Parts<&Self::items, &Self::labelEmpty>();
    type.Fields<&Self::width, &Self::named>();
    type.On(OnItemPress_, &Self::Hold);
    type.On(OnItemRelease_, &Self::Release);
    type.On(OnItemClicked_, &Self::Tap);
}

void UIExpItemListView::Created()
{
    items->SetRoom({width, named ? 84.0f : 128.0f});
    On(items->onDragStart, &Self::Scrolls);
}

void UIExpItemListView::Enabled()
{
    On(Player::OnPlayerItemChanged, &Self::AskForItems);
    On(OnConnecting(), &Self::End); // the client is waiting for the server
    m_isNew = true;
    m_isAgreed = false;
    AskForItems();
}

void UIExpItemListView::Show(std::string tag, UnitKind on, std::string unit)
{
    if (m_unit != unit || m_on != on || m_tag != tag) {
        End();
        m_spent = m_down;
        m_isNew = true;
        m_isAgreed = false;
    }
    m_tag = std::move(tag);
    m_on = on;
    m_unit = std::move(unit);
    AskForItems();
}

void UIExpItemListView::AskForItems()
{
    if (!std::exchange(m_isAsked, true)) UIView::BeforeDrawing(*this, &Self::Fill);
}

void UIExpItemListView::Fill()
{
    m_isAsked = false;
    if (!IsActive() || m_unit.empty()) return;
    std::vector<Thing> things;
    for (const UIInventoryItemInfo& row : ItemsSnapshot::Instance().Held()) {
        const ItemDef& item = *row.item;
        // Heroes aren't offered what the bag hides, except stones that count for a whole people.
        const bool isHidden = item.categoryUI == UIInventoryItemCategory::Hide && !item.IsProprietaryWildcard();
        if (!IsAsked(m_tag, item) || (m_on == UnitKind::Hero && isHidden)) continue;
        const ItemUseRow* use = ItemUses::Of(item, m_on);
        if (!use || (use->fits && !use->fits(item, m_unit))) continue;
        things.push_back(ItemThing(item, row.quantity));
        if (named) things.back().context = kNamed;
    }
    if (!std::exchange(m_isNew, false)) KeepUsedUp(things);
    labelEmpty->GetObject().SetActive(things.empty());
    items.Show(std::move(things), {.keepPlace = true});
}

void UIExpItemListView::KeepUsedUp(std::vector<Thing>& things) const
{
    const std::vector<Thing>& before = items->Records();
    for (std::size_t place = 0; place < before.size(); ++place) {
        if (Me().ItemCount(before[place].id) > 0 || Contains(things, before[place].id, &Thing::id)) continue;
        const auto kept = things.insert(things.begin() + std::min(place, things.size()), before[place]);
        kept->count = 0;
    }
}

bool UIExpItemListView::Use(const std::string& id)
{
    const ItemDef* item = ItemMgr::GetInfo(id);
    const ItemUseRow* row = item ? ItemUses::Of(*item, m_on) : nullptr;
    if (row && row->isScarce && !item->IsStone() && !m_isAgreed) {
        if (Me().ItemCount(id) > 0 && row->room(*item, m_unit) > 0) AskFirst(id, item->name);
        return false;
    }
    return ButtonMgr::NotifyButtonActivate("UseItem_" + id) && m_use.Step(id, m_on, m_unit);
}

// The list may lie below another one, whose items are used without a question, and a finger easily lands too low.
Process UIExpItemListView::AskFirst(std::string item, std::string name)
{
    const std::string unit = m_unit; // another finger may select another one meanwhile
    if (!co_await Ask(name, "ITEM/FITS_OTHERS") || m_unit != unit) co_return;
    m_isAgreed = true;
    Use(item);
    m_use.End();
}

static int Finger()
{
    const UIFinger* finger = UITouch::Current();
    return finger ? finger->number : 0;
}

// Thumbs land too low, but a hand that holds the device may rest beside the item: then only a tap uses one.
void UIExpItemListView::Hold(const std::string& item)
{
    End();
    const UIFinger* finger = UITouch::Current();
    const bool isBeside = finger && std::abs(finger->place.x - finger->start.x) > 1;
    if (!isBeside) m_held = item;
    m_next = Clock::Game() + kFirst;
    m_finger = Finger();
    m_down.insert(m_finger);
    m_spent.erase(m_finger);
}

void UIExpItemListView::Release(const std::string&)
{
    m_down.erase(Finger());
    End();
}

// The item stays below the finger while the list scrolls. Once items are being used, a finger that trembles goes on.
void UIExpItemListView::Scrolls()
{
    if (!m_spent.contains(m_finger)) End();
}

void UIExpItemListView::Update()
{
    if (m_held.empty() || Clock::Game() < m_next) return;
    m_next = Clock::Game() + kNext;
    m_spent.insert(m_finger);
    if (!Use(m_held)) End();
}

void UIExpItemListView::Tap(const Thing& item)
{
    if (!m_spent.contains(Finger())) Use(item.id);
    End();
}

void UIExpItemListView::End()
{
    const bool wasHeld = !std::exchange(m_held, {}).empty();
    m_use.End();
    if (wasHeld) onReleased();
}

} // namespace kelmor
