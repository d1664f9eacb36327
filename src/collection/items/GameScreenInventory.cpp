#include "collection/items/GameScreenInventory.h"

#include "collection/heroscreen/HeroSnapshot.h"
#include "collection/items/ItemDialogs.h"
#include "collection/items/ItemKinds.h"
#include "collection/items/Sources.h"
#include "collection/runes/RuneSnapshot.h"
#include "collection/towers/TowerMgr.h"
#include "collection/troops/TroopOverrideMgr.h"
#include "collection/units/UseItem.h"
#include "core/Ask.h"
#include "core/Nodes.h"
#include "engine/Find.h"
#include "engine/Numbers.h"
#include "player/Player.h"
#include "ui/ButtonHabits.h"
#include "ui/Notices.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

namespace
{
Message<> RequestSellItem_{"RequestSellItem"}, OnButtonInfoClick_{"OnButtonInfoClick"};
constexpr float kNearEnd = 0.7f; // of the way down
} // namespace

// The sound of a tap. Empty: the usual one.
static const char* SoundOf(const ItemDef& item)
{
    if (item.IsStone()) return "inventory_item_stone";
    const bool isUsual = item.IsShard() || item.IsScroll() || item.IsSoloCmd() || item.IsTeamCmd() || item.IsTheme();
    return isUsual ? "" : "inventory_item_normal";
}

bool UIInventoryItem::Show(const UIInventoryItemInfo& info)
{
    GetObject().GetOrAdd<GameUIPlaySound>().element = info.item ? SoundOf(*info.item) : "";
    if (info.item) return UIThingCell::Show(ItemThing(*info.item, info.quantity));
    const Rune* rune = Me().GetRune(info.rune);
    return rune && UIThingCell::Show(ThingOf({.thing = GameRune, .count = 1, .rune = *rune}));
}

// ---- the chosen one

void UIInventoryInfoPanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::item, &Self::labelName, &Self::labelSubtitle, &Self::labelBody, &Self::labelPriceDesc,
               &Self::labelPrice>();
    type.Text<&Self::labelPriceDesc>("INVENTORY/PRICE");
    type.Button<&Self::btnSell>(&Self::Sell, "ItemSell");
    type.Text<&Self::btnSell>("INVENTORY/SELL");
    type.Button<&Self::btnApply>(&Self::Apply, "ItemApply");
    type.Text<&Self::btnApply>("INVENTORY/APPLY");
    type.Button<&Self::buttonInfo>(&Self::ShowInfo, "ItemInfo");
    type.Text<&Self::buttonInfo>("INVENTORY/FOUND_AT");
}

void UIInventoryInfoPanel::Sell() { SendUp(RequestSellItem_); }
void UIInventoryInfoPanel::Apply()
{
    if (m_apply) m_apply();
}
void UIInventoryInfoPanel::ShowInfo() { SendUp(OnButtonInfoClick_); }

void UIInventoryInfoPanel::SetInfo(const std::optional<UIInventoryItemDetail>& detail)
{
    GetObject().SetActive(detail.has_value());
    if (!detail) return;
    Thing shown = detail->thing;
    shown.count = 0; // shown below
    item->Show(shown);
    labelName->SetText(detail->thing.name);
    labelSubtitle->SetText(Text("INVENTORY/OWNED", {std::to_string(detail->Quantity())}));
    labelBody->SetText(detail->longDescription);
    const bool isForSale = detail->forSale > 0;
    labelPrice->GetObject().SetActive(isForSale);
    labelPriceDesc->GetObject().SetActive(isForSale);
    labelPrice->Show(detail->price.Icon(), detail->price.amount);
    btnSell->SetClickable(isForSale);
    m_apply = ItemKinds::Of(detail->tag).apply;
    btnSell->GetObject().SetActive(!m_apply);
    btnApply->GetObject().SetActive(m_apply != nullptr);
    buttonInfo->GetObject().SetActive(!ItemSources::Of(detail->Id()).empty());
}

// ---- the bag

void GameScreenInventory::Describe(Type<Self>& type)
{
    type.Parts<&Self::gridItems, &Self::infoPanel, &Self::card, &Self::labelEmpty, &Self::runes>();
    type.Part<&Self::resPanel>(ShowsResources({GameGoldCurrency, GameRelicCoinCurrency, GameGemCurrency}));
    type.Part<&Self::tabAll>(IsTab("all"));
    type.Part<&Self::tabElixirs>(IsTab("elixirs"));
    type.Part<&Self::tabSupplies>(IsTab("supplies"));
    type.Part<&Self::tabRelics>(IsTab("relics"));
    type.Part<&Self::tabRunes>(IsTab("runes", &Self::runes));
    type.Text<&Self::tabAll>("INVENTORY/TAB_ALL");
    type.Text<&Self::tabElixirs>("INVENTORY/TAB_ELIXIRS");
    type.Text<&Self::tabSupplies>("INVENTORY/TAB_SUPPLIES");
    type.Text<&Self::tabRelics>("INVENTORY/TAB_RELICS");
    type.Text<&Self::tabRunes>("INVENTORY/TAB_RUNES");
    type.Text<&Self::labelEmpty>("INVENTORY/EMPTY");
    type.Button<&Self::buttonClose>(&Self::Back, "InventoryExit");
    type.On(OnTabFilterChanged_, &Self::ShowTab);
    type.On(OnItemClicked_, &Self::Select);
    type.On(RequestSellItem_, &Self::SellSelected);
    type.On(OnButtonInfoClick_, &Self::ExplainSelected);
}

void GameScreenInventory::Created()
{
    gridItems->SetRoom({860, 820});
    ShowsNotice::On(*tabRunes, "HeroRunes");
}

void GameScreenInventory::Attach(IInventoryInfoProvider&)
{
    Follow(ItemsSnapshot::onInventoryItemChanged, &Self::Changed);
    Follow(Player::OnPlayerDataChanged, &Self::Changed);
    Follow(RuneSnapshot::onUpdateRuneItems, &Self::Changed);
    if (std::exchange(m_returns, false)) return;
    m_most.clear();
    m_isNewTab = true;
}

void GameScreenInventory::Disabled()
{
    m_returns = ClientContext::Instance().HasNodeInStack(ContextNodeType::ItemManage);
    ProviderScreen::Disabled();
}

void GameScreenInventory::ShowTab(const std::string& filter)
{
    using enum UIInventoryItemCategory;
    m_category = filter == "elixirs"    ? Elixirs
                 : filter == "supplies" ? Supplies
                 : filter == "relics"   ? Relics
                 : filter == "runes"    ? Rune
                                        : Hide;
    m_isNewTab = true;
    Changed();
}

// Keeps the selected item, or selects the one that is now in its place.
void GameScreenInventory::Fill(IInventoryInfoProvider& items)
{
    using enum UIInventoryItemCategory;
    for (const auto& [tab, category] : {std::pair(tabElixirs, Elixirs), {tabSupplies, Supplies}, {tabRelics, Relics}}) {
        const bool isEmpty = items.Listed(category).empty();
        tab->SetClickable(!isEmpty);
    }
    tabRunes->SetClickable(!Me().RuneBag().empty());
    gridItems->GetObject().SetActive(m_category != Rune);
    card->GetObject().SetActive(true);
    if (m_category == Rune) {
        labelEmpty->GetObject().SetActive(false);
        return infoPanel->SetInfo({});
    }
    const auto& listed = items.Listed(m_category);
    const std::size_t most = m_most.try_emplace(m_category, kFirst).first->second;
    const auto& before = gridItems->Records();
    const auto placeBefore = std::ranges::find(before, m_selected, &UIInventoryItemInfo::Key) - before.begin();
    std::vector<UIInventoryItemInfo> shown(listed.begin(),
                                           listed.begin() + static_cast<std::ptrdiff_t>(std::min(most, listed.size())));
    const std::size_t count = shown.size(); // runes follow, which have no details here
    if (m_category == Hide && shown.size() < most)
        for (const UIRuneRow& row : RuneSnapshot::Mine().GetRuneItems())
            if (shown.size() < most) shown.push_back({.rune = row.rune.id});
    if (!Contains(shown, m_selected, &UIInventoryItemInfo::Key)) {
        const std::size_t place = m_isNewTab ? 0 : std::min(static_cast<std::size_t>(placeBefore), count - 1);
        m_selected = count == 0 ? "" : shown[place].Key();
    }
    labelEmpty->GetObject().SetActive(shown.empty());
    card->GetObject().SetActive(count > 0);
    gridItems.Show(std::move(shown), {.keepPlace = !std::exchange(m_isNewTab, false)});
    ShowSelected();
}

void GameScreenInventory::Update()
{
    IInventoryInfoProvider* items = GetProvider();
    if (!items || gridItems->Count() < kFirst || gridItems->Share().y < kNearEnd) return;
    std::size_t& most = m_most[m_category];
    if (most >= CountOfTab(*items)) return;
    most += kMore;
    Changed();
}

std::size_t GameScreenInventory::CountOfTab(IInventoryInfoProvider& items) const
{
    const bool hasRunes = m_category == UIInventoryItemCategory::Hide;
    return items.Listed(m_category).size() + (hasRunes ? Me().RuneBag().size() : 0);
}

// The runes tab handles its own selection.
void GameScreenInventory::Select(const Thing& item)
{
    if (m_category == UIInventoryItemCategory::Rune) return;
    if (item.thing == GameRune) {
        GetObject().Get<TabManager>()->SwitchToTab("runes");
        return runes->Choose(Parse<int>(item.id).value_or(0));
    }
    m_selected = item.id;
    ShowSelected();
}

void GameScreenInventory::ShowSelected()
{
    gridItems->Choose(m_selected);
    infoPanel->SetInfo(ItemsSnapshot::GetInventoryItemDetail(m_selected));
}

// Whether the stone's hero or tower has all stars and needs no more stones.
static bool IsSpare(const ItemDef& stone)
{
    const auto hero = Me().Get<HeroMgr>().Find(stone.HeroId());
    const auto tower = Me().Get<TowerMgr>().Find(stone.HeroId());
    return (hero && hero->info.star >= HERO_MAX_STAR) || (tower && tower->info.star >= HERO_MAX_STAR);
}

// Whether one of the player's units can still use stones that count as those of several.
static bool HasUseFor(const ItemDef& wildcard)
{
    const auto isFor = [&](UnitKind kind, std::string_view unit, int star) {
        const ItemUseRow* use = star < HERO_MAX_STAR ? ItemUses::Of(wildcard, kind) : nullptr;
        return use && (!use->fits || use->fits(wildcard, unit));
    };
    return std::ranges::any_of(HeroMgr::AllHeroDef(),
                               [&](const HeroDef& def) { // also heroes that the player has yet to call
                                   const auto hero = HeroSnapshot::GetHeroSelectInfo(def.id);
                                   return hero && isFor(UnitKind::Hero, def.id, hero->starRating);
                               }) ||
           std::ranges::any_of(Me().Get<TroopOverrideMgr>().GetAll(),
                               [&](const auto& troop) { return isFor(UnitKind::Troop, troop->Id(), troop->info.star); }) ||
           std::ranges::any_of(Me().Get<TowerMgr>().All(),
                               [&](const auto& tower) { return isFor(UnitKind::Tower, tower->Id(), tower->info.star); });
}

// Asks before selling stones, because new ones are hard to find.
Process GameScreenInventory::SellSelected()
{
    const std::string id = m_selected;
    const ItemDef* item = ItemMgr::GetInfo(id);
    const bool isWildcard = item && item->tag.ends_with("Wildcard"); // fits many units
    if (isWildcard ? HasUseFor(*item) : item && item->IsStone() && !IsSpare(*item)) {
        const HeroDef* hero = HeroMgr::GetDef(item->HeroId());
        const bool canCall = hero && HeroSnapshot::CanBeCalled(hero->id);
        const Text title = canCall ? Text("HERO/CAN_BE_CALLED", {Text(hero->DisplayName).Shown()}) : Text(item->name);
        const Text use = canCall ? "HERO/CAN_BE_CALLED_DESC" : item->locShortDesc.c_str();
        if (!co_await Ask(title, use, {.yes = "INVENTORY/SELL", .no = "RUNE/SELL_HIGH_LEVEL_CANCEL", .redYes = true}))
            co_return;
    }
    if (auto detail = ItemsSnapshot::GetInventoryItemDetail(id))
        Show(UIInventoryItemSellInfo{std::move(*detail)}, "screen_inventory_item_sell");
}

void GameScreenInventory::ExplainSelected()
{
    if (!m_selected.empty()) ShowItemInfo(m_selected, "dialog_inventory_btn_info");
}

} // namespace kelmor
