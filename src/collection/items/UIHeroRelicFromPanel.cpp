#include "collection/items/UIHeroRelicFromPanel.h"

#include "collection/items/ItemsSnapshot.h"
#include "player/Player.h"
#include "ui/UIUtility.h"

namespace kelmor
{

void UIInventoryInfoFrom::Describe(Type<Self>& type)
{
    type.Parts<&Self::icon, &Self::description, &Self::dropRate>();
    type.Button<&Self::buttonLink>(&Self::Follow);
}

bool UIInventoryInfoFrom::Show(const ItemPlace& place)
{
    m_link = place.link;
    UIUtility::SetImage(*icon, place.icon);
    description->SetText(place.description);
    dropRate->SetText(place.dropRateDesc.empty() ? Text() : Text(place.dropRateDesc));
    buttonLink->GetObject().SetActive(place.linkable);
    return true;
}

void UIInventoryInfoFrom::Follow() { SendUp(OnFromItemLinkClicked_, m_link); }

void UIHeroRelicFromPanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::header, &Self::labelName, &Self::labelOwned, &Self::labelEmpty, &Self::fromTable>();
    type.Button<&Self::buttonClose>(&Self::CloseDialog);
    type.On(OnFromItemLinkClicked_, &Self::Go);
}

void UIHeroRelicFromPanel::Created()
{
    fromTable->SetRoom({840, 300});
    On(ClientContext::Instance().onContextInto, &Self::Arrive);
}

void UIHeroRelicFromPanel::Go(const std::string& link)
{
    CloseDialog();
    m_isAway = true;
    onFollowed();
    ItemSources::GoTo(link);
}

// Home by another way: the search is over.
void UIHeroRelicFromPanel::Arrive(const ContextNodeType& place)
{
    if (place == ContextNodeType::Manor) m_isAway = false;
}

void UIHeroRelicFromPanel::Return()
{
    if (std::exchange(m_isAway, false)) Show(m_item);
}

void UIHeroRelicFromPanel::Enabled() { On(Player::OnPlayerItemChanged, &Self::Count); }

void UIHeroRelicFromPanel::Show(const std::string& item)
{
    m_item = item;
    std::vector<ItemPlace> places = ItemSources::Of(item);
    labelName->SetText(ItemsSnapshot::GetInventoryItem(item).name);
    labelEmpty->GetObject().SetActive(places.empty());
    fromTable.Show(std::move(places));
    Count();
    GetObject().SetActive(true);
}

void UIHeroRelicFromPanel::Count()
{
    Thing thing = ItemsSnapshot::GetInventoryItem(m_item);
    labelOwned->SetText(Text("ITEM/OWNED", {UIUtility::NumFormat(thing.count)}));
    thing.count = 1;
    header->Show(thing);
}

} // namespace kelmor
