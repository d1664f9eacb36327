#include "collection/items/GameDialogInventoryCraft.h"

#include "assets/Effects.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/items/ItemDialogs.h"
#include "collection/items/Sources.h"
#include "engine/Find.h"
#include "platform/Sound.h"
#include "player/Player.h"

#include <fmt/format.h>

namespace kelmor
{

void GameDialogInventoryCraft::Describe(Type<Self>& type)
{
    type.Parts<&Self::itemResult, &Self::itemSource, &Self::labelName, &Self::labelSubtitle, &Self::labelBody,
               &Self::labelCount, &Self::labelAlreadyEquipped, &Self::arrow>();
    type.Text<&Self::labelAlreadyEquipped>("INVENTORY/WORN");
    type.Button<&Self::buttonCraft>(&Self::Craft, "ItemCraft");
    type.Button<&Self::buttonEquip>(&Self::Equip, "ItemEquip");
    type.Text<&Self::buttonEquip>("INVENTORY/EQUIP");
    type.Button<&Self::buttonInfo>(&Self::ShowSources, "ItemInfo");
    type.Text<&Self::buttonInfo>("INVENTORY/FOUND_AT");
    type.Button<&Self::buttonBack>(&Self::GoBack, "ItemBack");
    type.Button<&Self::buttonClose>(&Self::Close, "ItemClose");
    type.On(OnItemClicked_, &Self::ItemTapped);
}

void GameDialogInventoryCraft::Created()
{
    On(UIHeroRelicFromPanel::onFollowed, &Self::Leave);
    On(ClientContext::Instance().onContextInto, &Self::PlaceEntered);
    On(GameUI::OnScreenSwitchEnd, &Self::Return);
}

void GameDialogInventoryCraft::Leave()
{
    if (Info().itemId.empty()) return;
    m_left = Info();
    m_leftWay = m_way;
    m_screen = GameUI::CurrentScreen();
    Close();
}

// If the player goes to the city instead of returning, the dialog stays closed.
void GameDialogInventoryCraft::PlaceEntered(const ContextNodeType& place)
{
    if (place != ContextNodeType::Manor) return;
    m_left.reset();
    m_leftWay.clear();
}

// Opens the dialog again when the player has returned to the same screen. During the switch it would be closed again.
void GameDialogInventoryCraft::Return(const std::string&, const std::string& to)
{
    if (m_left && to == m_screen) kelmor::Show(*std::exchange(m_left, std::nullopt));
}

void GameDialogInventoryCraft::Fill(const UIHeroEquipInfo& info)
{
    const auto left = std::exchange(m_leftWay, {});
    const bool isBack = !left.empty() && left.front() == info.itemId;
    m_way = isBack ? left : std::vector{info.itemId};
    On(ItemsSnapshot::onInventoryItemChanged, &Self::SetContent);
    SetContent();
    if (isBack && !m_asked.empty()) ShowSourcesOf(m_asked);
}

void GameDialogInventoryCraft::SetContent()
{
    if (Info().itemId.empty() || m_way.empty()) return; // it is closed
    const auto item = ItemsSnapshot::GetInventoryItemDetail(m_way.back());
    if (!item) return LogWarning("Item detail not found \"{}\"", m_way.back());
    const bool isTop = m_way.size() == 1;

    const auto plain = [](Thing thing) {
        thing.count = 0;
        return thing;
    };
    itemResult->Show(plain(item->thing));
    labelName->SetText(item->thing.name);
    labelSubtitle->SetText(Text("INVENTORY/OWNED", {std::to_string(item->Quantity())}));
    labelBody->SetText(item->longDescription);
    labelAlreadyEquipped->GetObject().SetActive(isTop && Info().equiped);
    buttonBack->GetObject().SetActive(!isTop);
    buttonEquip->GetObject().SetActive(isTop && !Info().equiped);
    buttonEquip->PaintDisabled(item->Quantity() < 1);

    for (UIWidget* widget : {static_cast<UIWidget*>(itemSource.Get()), static_cast<UIWidget*>(labelCount.Get()),
                             static_cast<UIWidget*>(arrow.Get()), static_cast<UIWidget*>(buttonCraft.Get())})
        widget->GetObject().SetActive(item->isCraftable);
    buttonInfo->GetObject().SetActive(!item->isCraftable || !ItemSources::Of(m_way.back()).empty());
    std::vector<UIButton*> buttons{buttonCraft.Get(), buttonInfo.Get(), buttonEquip.Get()};
    std::erase_if(buttons, [](const UIButton* button) { return !button->GetObject().IsActiveSelf(); });
    constexpr float kStep = 285; // between the buttons
    float x = kStep * (1 - static_cast<float>(buttons.size())) / 2;
    for (UIButton* button : buttons) {
        const Vec3 place = button->GetObject().LocalPosition();
        button->GetObject().SetLocalPosition({std::exchange(x, x + kStep), place.y, place.z});
    }
    constexpr float kAside = 190; // beside the item that it is made of
    for (UIWidget* widget : {static_cast<UIWidget*>(itemResult.Get()), static_cast<UIWidget*>(labelSubtitle.Get())}) {
        const Vec3 place = widget->GetObject().LocalPosition();
        widget->GetObject().SetLocalPosition({item->isCraftable ? kAside : 0, place.y, place.z});
    }
    if (!item->isCraftable) return;
    Thing source = ItemsSnapshot::GetInventoryItem(item->shardItemId);
    source.bgFx = ItemsSnapshot::CanCraft(item->shardItemId) > 0;
    itemSource->Show(plain(source));
    labelCount->SetText(fmt::format("{}{}[-]/{}", source.count < item->shardReqCount ? "[F0755F]" : "[7CC56B]", source.count,
                                    item->shardReqCount));
    buttonCraft->SetText(Text(item->canDirectCrafable ? "INVENTORY_CRAFT" : "INVENTORY_GET"));
}

void GameDialogInventoryCraft::ItemTapped(const Thing& item)
{
    if (item.id == m_way.back())
        GoBack();
    else
        GoDown();
}

void GameDialogInventoryCraft::Craft()
{
    if (!ItemsSnapshot::CraftInventoryItem(m_way.back())) return GoDown();
    PlayEffect("fx_ui_hero_craft", itemResult->GetObject());
    PlayUISound("get_items");
}

// Goes on to the item's component, or shows where to find the component if it can't be crafted.
void GameDialogInventoryCraft::GoDown()
{
    const ItemDef* item = ItemMgr::GetInfo(m_way.back());
    const ItemDef* part = item ? ItemMgr::GetInfo(item->shard) : nullptr;
    if (!part) return;
    if (!part->IsCraftable() || Contains(m_way, part->id)) return ShowSourcesOf(part->id);
    m_way.push_back(part->id);
    SetContent();
}

void GameDialogInventoryCraft::GoBack()
{
    if (m_way.size() < 2) return;
    m_way.pop_back();
    SetContent();
}

void GameDialogInventoryCraft::ShowSources() { ShowSourcesOf(m_way.back()); }

void GameDialogInventoryCraft::ShowSourcesOf(const std::string& item)
{
    m_asked = item;
    ShowItemInfo(item, "dialog_inventorycraft_btn_info");
}

void GameDialogInventoryCraft::Equip()
{
    if (!Me().Get<HeroMgr>().Equip(Info().heroId, Info().slot)) return;
    PlayUISound("hero_equip");
    Reply(true);
}

} // namespace kelmor
