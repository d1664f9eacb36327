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
    m_canRaid = place.raidUnlock;
    buttonRaid->PaintDisabled(!m_canRaid); // a tap says why
    return true;
}

void UIInventoryInfoFrom::Follow() { SendUp(OnFromItemLinkClicked_, m_link); }
void UIInventoryInfoFrom::Raid()
{
    if (!m_canRaid) return Toast("CAMPAIGN/STARS_LIMIT_FOR_RAID", MessageType::Warning);
    SendUp(OnFromItemRaidClicked_, m_link);
}

void UIHeroRelicFromPanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::header, &Self::labelName, &Self::labelOwned, &Self::labelEmpty, &Self::fromTable, &Self::sweepPanel>();
    type.Button<&Self::buttonClose>(&Self::Dismiss);
    type.Part<&Self::buttonClose>([](Self&, UIButton& button) { button.TakeBackKey(); }); // because the panel is on top
    type.On(OnFromItemLinkClicked_, &Self::Go);
    type.On(OnFromItemRaidClicked_, &Self::Raid);
    type.On(OnMoreClicked_, &Self::WantMore);
}

void UIHeroRelicFromPanel::Created()
{
    fromTable->SetRoom({840, 520});
    On(ClientContext::Instance().onContextInto, &Self::Arrive);
    On(GameUI::OnScreenAsked, &Self::ScreenAsked);
    On(GameUI::OnScreenSwitchEnd, &Self::Return);
    On(ItemSources::OnRaided, &Self::Raided);
}

void UIHeroRelicFromPanel::Dismiss()
{
    m_left.clear();
    m_wantsMore = false;
    CloseDialog();
}

// ---- away and back

void UIHeroRelicFromPanel::Depart()
{
    // The crafting dialog opens again itself, and then shows the places.
    m_left = GameUI::IsDialogOpened("InventoryCraft") ? "" : GameUI::CurrentScreen();
    onFollowed();
}

void UIHeroRelicFromPanel::Go(const std::string& link)
{
    CloseDialog();
    Depart();
    ItemSources::GoTo(link);
}

void UIHeroRelicFromPanel::ScreenAsked()
{
    if (std::exchange(m_wantsMore, false) && IsActive()) Depart();
}

// In the city, the search is over.
void UIHeroRelicFromPanel::Arrive(const ContextNodeType& place)
{
    if (place == ContextNodeType::Manor) m_left.clear();
}

// The screen's own buttons have appeared before, so that the back key closes the panel first.
void UIHeroRelicFromPanel::Return(const std::string&, const std::string& to)
{
    if (m_left.empty() || to != m_left) return;
    m_left.clear();
    ShowAgain();
}

// ---- without a fight

void UIHeroRelicFromPanel::Raid(const std::string& link)
{
    CloseDialog();
    s_raids = *this;
    m_raidsFrom = GameUI::CurrentScreen();
    m_raidedLink = link;
    ItemSources::Raid(link);
}

// The player may need more of the item.
void UIHeroRelicFromPanel::Raided(const std::string& link)
{
    if (s_raids != this || m_raidedLink != link) return;
    s_raids = nullptr;
    if (GameUI::CurrentScreen() == m_raidsFrom) ShowAgain();
}

// ---- what is shown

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
