#include "shop/GameScreenStore.h"

#include "collection/runes/UIRunePopInfoPanel.h"
#include "config/Configurations.h"
#include "core/Nodes.h"
#include "engine/Find.h"
#include "engine/Text.h"
#include "modes/challenges/MiniBoss.h"
#include "platform/Sound.h"
#include "player/Player.h"
#include "proto/event.pb.h"
#include "ui/RankColor.h"
#include "ui/UIUtility.h"

#include <algorithm>

namespace kelmor
{

using namespace proto;

static const Setting<int> kRelicCoinLevel{"RelicCoinShowInItemStore", 0};

// A price of 0 is a gift.
static void ShowPrice(UIAmount& label, const Price& price)
{
    if (price.amount > 0)
        label.Show(price);
    else
        label.Show("", UIUtility::GetLocal("PREMIUM/FREE_TAG"));
}

// Runes are called by their rank and slot, in the colour of their rank.
static void ShowName(UILabel& label, const Thing& thing, const Color& usual)
{
    const auto detail = thing.detail.Record<RuneDetail>();
    const auto rune = detail ? SnapshotUtility::GetRuneItemInfo(detail->rune) : std::nullopt;
    label.SetText(rune ? RuneName(*rune) : thing.name);
    label.SetColor(rune ? RankColor(thing.colorRank) : usual);
}

// ---- a ware

UIStoreItem::UIStoreItem()
{
    SetSize({206, 296});
    SetTouchable(true);
}

void UIStoreItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::generic, &Self::labelName, &Self::soldOutRoot, &Self::LabelRatingLimit, &Self::ratingLimitIcon,
               &Self::iconLock, &Self::labelPrice>();
    type.Text<&Self::soldOutRoot>("STORE/SOLD_OUT");
    type.On(OnClick_, &Self::Click);
    type.On(OnItemClicked_, &Self::Click);
}

bool UIStoreItem::Show(const UIStoreItemInfo& item)
{
    m_info = item;
    GetObject().SetName("ware " + item.Key());
    Thing shown = item.thing;
    shown.name = {};
    generic->Show(shown);
    ShowName(*labelName, item.thing, theme::kText);
    ShowPrice(*labelPrice, item.price);
    soldOutRoot->GetObject().SetActive(!item.inStock);
    // A rating takes the place of the name, points that of the price.
    const bool isLimited = item.inStock && item.ratingLimit, isByPoints = item.requirement == MiniBossPiontReach;
    labelPrice->GetObject().SetActive(item.inStock && !(isLimited && isByPoints));
    labelName->GetObject().SetActive(!isLimited || isByPoints);
    for (const Component* part : std::initializer_list<const Component*>{LabelRatingLimit.Get(), ratingLimitIcon.Get()})
        part->GetObject().SetLocalPosition({part->GetObject().LocalPosition().x, isByPoints ? -114.0f : -45.0f, 0});
    LabelRatingLimit->GetObject().SetActive(isLimited);
    iconLock->GetObject().SetActive(isLimited && isByPoints);
    ratingLimitIcon->GetObject().SetActive(isLimited && !item.ratingIcon.empty());
    if (!item.ratingIcon.empty()) UIUtility::SetImage(*ratingLimitIcon, item.ratingIcon);
    const std::string least = UIUtility::NumFormat(item.ratingLimitValue);
    if (isByPoints)
        LabelRatingLimit->SetText(Text("MINIBOSS/STORE_UNLOCK", {least}));
    else
        LabelRatingLimit->SetText(least);
    return true;
}

// ---- all of them

void GameScreenStore::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::description, &Self::adHintLabel, &Self::emptyRoot, &Self::itemGrid, &Self::merchant,
               &Self::labelRefreshTime, &Self::labelLeaveTime, &Self::resetTime, &Self::labelRefreshCost, &Self::resPanel,
               &Self::updatingRoot>();
    type.Text<&Self::updatingRoot>("QUEST/UPDATING");
    type.Text<&Self::emptyRoot>("STORE/EMPTY");
    type.Button<&Self::buttonRefresh>(&Self::Refresh, "StoreRefresh");
    type.Button<&Self::adWatchBtn>(&Self::HandleOnAdWatch, "StoreWatchAd");
    type.Text<&Self::adWatchBtn>("STORE/WATCH_AD");
    type.Button<&Self::btnAllianceMemberPoint>(&Self::HandleDisplayAllianceMemberPoint);
    type.Text<&Self::btnAllianceMemberPoint>("MINIBOSS/DIALOG_MINI_EVENT_POINT_TITLE");
    type.Button<&Self::buttonClose>(&Self::Back, "StoreBack");
    type.On(OnStoreItemClick_, &Self::HandleItemClick);
}

void GameScreenStore::Created()
{
    buttonClose->TakeBackKey();
    itemGrid->SetRoom({880, 912});
}

void GameScreenStore::Attach(StoreMgr& stores)
{
    Follow(stores.onStoreUpdate, &Self::Changed);
    Follow(stores.onItemSold, &Self::ItemSold);
    Follow(GameUI::OnResourceUpdate, &Self::PurseChanged);
    if (const std::string& greeting = stores.Row().soundAction; !greeting.empty()) PlayUISound(greeting);
    Await(stores.AskForGoods());
}

void GameScreenStore::Mask(bool isWaiting)
{
    const StoreMgr* stores = GetProvider();
    updatingRoot->GetObject().SetActive(isWaiting && stores && !stores->Shown());
}

void GameScreenStore::Fill(StoreMgr& stores)
{
    const ResStoreInfo& row = stores.Row();
    const bool isSame = std::exchange(m_store, row.storeName) == row.storeName;
    const std::string name = ToUpper(row.storeName);
    labelTitle->SetText(Text("STORE/TITLE_" + name));
    std::vector<UIStoreItemInfo> items = stores.Items();
    const bool asksForPoints = Contains(items, MiniBossPiontReach, &UIStoreItemInfo::requirement);
    const Text points("MINIBOSS/ALLIANCE_PROGRESS",
                      {std::to_string(StoreMgr::s_miniBossPoints ? StoreMgr::s_miniBossPoints() : 0)});
    std::string words = UIUtility::GetLocal("STORE/DESC_" + name);
    if (row.storeName == "SiegeStore") words += "\n" + Text("REPORT/RATING", {std::to_string(Me().siegeRating)}).Shown();
    description->SetText(Text::Ready(asksForPoints ? words + "\n" + points.Shown() : words));
    // The button for a video has the same place.
    btnAllianceMemberPoint->GetObject().SetActive(asksForPoints && Me().allianceId > 0 && !stores.CanWatchAd());
    emptyRoot->GetObject().SetActive(stores.Shown() && items.empty());
    ShowResources(items);
    const Store* const store = stores.Shown();
    const std::pair<std::int64_t, int> goods(store ? store->autoRefreshTime : 0, store ? store->manualRefreshTimes : 0);
    const bool areNew = std::exchange(m_goods, goods) != goods;
    itemGrid.Show(std::move(items), {.keepPlace = isSame && !areNew});
    merchant->GetObject().SetActive(!row.merchantPrefab.empty());
    merchant->Show({.name = row.merchantPrefab, .greets = !isSame});
    labelLeaveTime->Show(stores.LeaveTime(), "STORE/LEAVES_IN", &Self::MerchantLeaves);
    labelRefreshTime->Show(stores.RefreshTime(), "STORE/REFRESH_IN", &Self::AskAgain);
    resetTime->Show(stores.PhaseUntil(), "AWAKENING/RESET_IN", &Self::PhaseEnds);
    ShowRefresh(stores);
    ShowVideo(stores);
}

// The text about the reward for a video replaces the store's own text.
void GameScreenStore::ShowVideo(StoreMgr& stores)
{
    const bool canWatch = stores.CanWatchAd(), isFree = stores.CanBuyFree();
    adWatchBtn->GetObject().SetActive(canWatch);
    adHintLabel->GetObject().SetActive(canWatch || isFree);
    adHintLabel->SetText(Text(isFree ? "STORE/GET_AD_REWARD_HINT" : "STORE/WATCH_AD_HINT"));
    description->GetObject().SetActive(!canWatch && !isFree);
}

// Shows the currencies in which the goods are paid, and gems.
void GameScreenStore::ShowResources(const std::vector<UIStoreItemInfo>& items)
{
    std::vector<Resource> money;
    const bool hidesRelicCoins = m_store == "ItemStore" && Me().Level() < kRelicCoinLevel;
    for (const UIStoreItemInfo& item : items)
        if (std::ranges::none_of(
                money, [&](const Resource& known) { return known.thing == item.price.thing && known.id == item.price.item; }))
            money.emplace_back(item.price.thing, item.price.item);
    if (hidesRelicCoins) std::erase_if(money, [](const Resource& known) { return known.thing == GameRelicCoinCurrency; });
    if (std::ranges::none_of(money, [](const Resource& known) { return known.thing == GameGemCurrency; }))
        money.emplace_back(GameGemCurrency);
    resPanel->SetResources(money);
}

void GameScreenStore::ShowRefresh(StoreMgr& stores)
{
    const auto cost = stores.RefreshCost();
    buttonRefresh->GetObject().SetActive(cost.has_value());
    labelRefreshCost->GetObject().SetActive(cost.has_value());
    if (!cost) return;
    buttonRefresh->SetText(Text(stores.Row().locTagRefresh.empty() ? "STORE/REFRESH" : stores.Row().locTagRefresh));
    labelRefreshCost->Show(*cost);
    buttonRefresh->SetClickable(cost->IsHeld());
}

// Other prices are red now.
void GameScreenStore::PurseChanged()
{
    itemGrid->ShowAgain();
    if (StoreMgr* stores = GetProvider()) ShowRefresh(*stores);
}

void GameScreenStore::ItemSold(int index)
{
    const StoreMgr* stores = GetProvider();
    const auto& shown = itemGrid->Records();
    const auto place = std::ranges::find(shown, index, &UIStoreItemInfo::index);
    if (!stores || !stores->Shown() || place == shown.end()) return;
    itemGrid->Replace(static_cast<int>(place - shown.begin()),
                      StoreMgr::ToUIItem(stores->Shown()->goods[static_cast<std::size_t>(index)], index));
}

void GameScreenStore::AskAgain()
{
    if (StoreMgr* stores = GetProvider()) Await(stores->AskForGoods());
}

void GameScreenStore::Refresh()
{
    if (StoreMgr* stores = GetProvider()) stores->Refresh();
}

void GameScreenStore::HandleOnAdWatch()
{
    if (StoreMgr* stores = GetProvider()) stores->WatchAd();
}

void GameScreenStore::HandleDisplayAllianceMemberPoint() { MiniBossMgr::AskForMembers(); }

void GameScreenStore::MerchantLeaves()
{
    Toast("STORE/MERCHANT_LEFT", MessageType::Warning);
    Close();
}

void GameScreenStore::PhaseEnds()
{
    Toast("TIME_IS_UP", MessageType::Warning);
    Close();
}

// Also closes the question about buying an item.
void GameScreenStore::Close()
{
    if (GameUI::IsDialogOpened("StoreConfirmation")) GameUI::CloseDialog("StoreConfirmation");
    Back();
}
void GameScreenStore::Back() { SwitchBack("screen_store_btn_back"); }

Process GameScreenStore::Confirm(UIStoreItemInfo item)
{
    if (item.requirement == MiniBossPiontReach && item.ratingLimit) {
        const bool isMember = Me().allianceId > 0;
        Toast(isMember ? "MINIBOSS/NOT_ENOUGH_POINT" : "MINIBOSS/NEED_ALLIANCE",
              isMember ? MessageType::Warning : MessageType::Error);
        co_return;
    }
    const bool isWanted = co_await Show(UIStoreConfirmationInfo{item}, "dialog_store_item_click");
    if (StoreMgr* stores = GetProvider(); isWanted && stores) stores->Buy(item);
}

// ---- whether to buy it

void GameDialogStoreConfirmation::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelName, &Self::labelDescription, &Self::labelOwnAmount, &Self::itemGeneric, &Self::labelPrice>();
    type.Button<&Self::buttonPurchase>(&Self::Purchase, "StoreItemPurchase");
    type.Button<&Self::buttonClose>(&Self::Close);
    type.On(OnTapOutside_, &Self::Close);
}

void GameDialogStoreConfirmation::Fill(const UIStoreConfirmationInfo& info)
{
    const UIStoreItemInfo& item = info.item;
    Thing shown = item.thing;
    shown.name = {};
    itemGeneric->Show(shown);
    ShowName(*labelName, item.thing, theme::kGold);
    labelDescription->SetText(item.description);
    labelOwnAmount->GetObject().SetActive(Things::Of(item.thing.thing).owned != nullptr);
    labelOwnAmount->SetText(Text("INVENTORY/OWNED", {UIUtility::NumFormat(Owned(item.thing))}));
    ShowPrice(*labelPrice, item.price);
    const bool canBuy = item.IsForSale() && item.price.IsHeld();
    buttonPurchase->SetText(Text(item.inStock ? "STORE/BUY" : "STORE/SOLD_OUT"));
    buttonPurchase->SetClickable(item.IsForSale()); // without enough money, a tap shows where to get more
    buttonPurchase->PaintDisabled(!canBuy);
}

void GameDialogStoreConfirmation::Purchase() { Reply(true); }

} // namespace kelmor
