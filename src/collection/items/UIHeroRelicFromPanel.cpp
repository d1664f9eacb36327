#include "collection/items/UIHeroRelicFromPanel.h"

#include "collection/items/ItemsSnapshot.h"
#include "config/Configurations.h"
#include "player/Player.h"
#include "ui/GameUI.h"
#include "ui/UIUtility.h"

namespace kelmor
{

static const Setting<std::string> kRaidTicket{"Raid Ticket Item", ""};

void UIInventoryInfoFrom::Describe(Type<Self>& type)
{
    type.Parts<&Self::icon, &Self::description, &Self::labelCampaignNo, &Self::dropRate, &Self::raidCost1, &Self::raidCost2>();
    type.Button<&Self::buttonLink>(&Self::Follow);
    type.Text<&Self::buttonLink>("ITEM/GO_THERE");
    type.Button<&Self::buttonRaid>(&Self::Raid);
    type.Text<&Self::buttonRaid>("CAMPAIGN/SWEEP");
}

bool UIInventoryInfoFrom::Show(const ItemPlace& place)
{
    m_link = place.link;
    UIUtility::SetImage(*icon, place.icon);
    description->SetText(place.description);
    labelCampaignNo->SetText(place.campaignNo);
    for (const auto& [part, cost] : {std::pair{raidCost1, &place.cost1}, {raidCost2, &place.cost2}}) {
        part->GetObject().SetActive(place.raidable && cost->amount > 0);
        part->Show(*cost);
    }
    dropRate->SetText(place.dropRateDesc.empty() ? Text() : Text(place.dropRateDesc));
    buttonLink->GetObject().SetActive(place.linkable);
    buttonRaid->GetObject().SetActive(place.raidable);
    buttonRaid->SetClickable(place.raidUnlock);
    return true;
}

void UIInventoryInfoFrom::Follow() { SendUp(OnFromItemLinkClicked_, m_link); }
void UIInventoryInfoFrom::Raid() { SendUp(OnFromItemRaidClicked_, m_link); }

void UIHeroRelicFromPanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::header, &Self::labelName, &Self::labelOwned, &Self::labelEmpty, &Self::fromTable, &Self::sweepPanel>();
    type.Button<&Self::buttonClose>(&Self::CloseDialog);
    type.Part<&Self::buttonClose>([](Self&, UIButton& button) { button.TakeBackKey(); }); // because the panel is on top
    type.On(OnFromItemLinkClicked_, &Self::Go);
    type.On(OnFromItemRaidClicked_, &Self::Raid);
}

void UIHeroRelicFromPanel::Created()
{
    fromTable->SetRoom({840, 520});
    On(ClientContext::Instance().onContextInto, &Self::Arrive);
    On(ItemSources::OnRaided, &Self::Raided);
}

void UIHeroRelicFromPanel::Go(const std::string& link)
{
    CloseDialog();
    m_isAway = true;
    onFollowed();
    ItemSources::GoTo(link);
}

void UIHeroRelicFromPanel::Raid(const std::string& link)
{
    CloseDialog();
    s_raids = *this;
    m_raidsFrom = GameUI::CurrentScreen();
    ItemSources::Raid(link);
}

// The player may need more of the item.
void UIHeroRelicFromPanel::Raided()
{
    if (s_raids != this) return;
    s_raids = nullptr;
    if (GameUI::CurrentScreen() == m_raidsFrom) ShowAgain();
}

// Home by another way: the search is over.
void UIHeroRelicFromPanel::Arrive(const ContextNodeType& place)
{
    if (place == ContextNodeType::Manor) m_isAway = false;
}

// The panel opens after the screen's own buttons have appeared, so that the back key closes the panel first.
void UIHeroRelicFromPanel::Return()
{
    if (std::exchange(m_isAway, false)) Later(0, &Self::ShowAgain);
}

void UIHeroRelicFromPanel::Enabled() { On(Player::OnPlayerItemChanged, &Self::Count); }

void UIHeroRelicFromPanel::Show(const std::string& item)
{
    m_item = item;
    std::vector<ItemPlace> places = ItemSources::Of(item);
    labelName->SetText(ItemsSnapshot::GetInventoryItem(item).name);
    labelEmpty->GetObject().SetActive(places.empty());
    std::vector<Resource> costs{proto::GameFoodCurrency};
    if (!kRaidTicket->empty()) costs.emplace_back(proto::GameItem, kRaidTicket);
    sweepPanel->SetResources(costs);
    fromTable.Show(std::move(places));
    Count();
    GetObject().SetActive(true);
}

void UIHeroRelicFromPanel::Count()
{
    Thing thing = ItemsSnapshot::GetInventoryItem(m_item);
    labelOwned->SetText(Text("ITEM/OWNED", {UIUtility::NumFormat(thing.count)}));
    thing.count = 0; // shown beside the name
    header->Show(thing);
}

} // namespace kelmor
