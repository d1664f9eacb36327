#include "shop/GameScreenEmporium.h"

#include "config/Configurations.h"
#include "config/Timers.h"
#include "core/Nodes.h"
#include "core/OpenPage.h"
#include "engine/Text.h"
#include "ui/Notices.h"
#include "ui/Prompts.h"
#include "ui/ScreenAdapter.h"
#include "ui/UIUtility.h"

namespace kelmor
{

using namespace proto;

// ---- a landing place

UIAirshipListItem::UIAirshipListItem()
{
    SetSize({410, 112});
    SetTouchable(true);
}

void UIAirshipListItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::icon, &Self::labelName, &Self::labelTime>();
    type.On(OnClick_, &Self::Click);
}

bool UIAirshipListItem::Show(const UIAirshipListItemInfo& info)
{
    m_info = info;
    UIUtility::SetImage(*icon, info.empty ? "icon_airship_dock" : info.icon);
    labelName->SetText(info.storeName.empty() ? Text("STORE/AIRSHIP_EMPTY") : Text("STORE/TITLE_" + ToUpper(info.storeName)));
    const Deadline& until = info.empty ? info.comes : info.leaves;
    labelName->GetObject().SetLocalPosition({labelName->GetObject().LocalPosition().x, until ? 22.0f : 0.0f, 0});
    labelTime->SetColor(info.empty ? theme::kMuted : theme::kGold);
    labelTime->Show(until, info.empty ? "STORE/AIRSHIP_ARRIVE_IN" : "STORE/AIRSHIP_LEAVE_IN", &Self::TimeIsUp,
                    {.singleNum = true});
    return true;
}

void UIAirshipListItem::Click()
{
    if (m_info.empty) return Toast("STORE/AIRSHIP_EMPTY_NOTICE", MessageType::Warning);
    SendUp(OpenAirShip_, m_info.storeName);
}

void UIAirshipListItem::TimeIsUp() { SendUp(UpdateAirshipList_); }

// ---- the emporium

static const Setting<std::string> kNewerGame{"GooglePlayStoreLink", ""};
static const NodeKey<std::string> kTab{"Tab"}; // the tab that the player has chosen, for the way back

void GameScreenEmporium::Describe(Type<Self>& type)
{
    type.Parts<&Self::itemRoot, &Self::emptyRoot, &Self::keeper, &Self::keeperWords, &Self::airshipList, &Self::resPanel,
               &Self::updatingRoot>();
    type.Text<&Self::emptyRoot>("PREMIUM/EMPTY");
    type.Text<&Self::updatingRoot>("QUEST/UPDATING");
    type.Part<&Self::tabGems>(IsTab("gems"));
    type.Text<&Self::tabGems>("SHOP/TAB_GEMS");
    type.Part<&Self::tabResources>(IsTab("resources"));
    type.Text<&Self::tabResources>("SHOP/TAB_RESOURCES");
    type.Part<&Self::tabSubscriptions>(IsTab("subscriptions"));
    type.Text<&Self::tabSubscriptions>("SHOP/TAB_SUBSCRIPTIONS");
    type.Part<&Self::tabPackages>(IsTab("packages"));
    type.Text<&Self::tabPackages>("SHOP/TAB_PACKAGES");
    type.Part<&Self::tabSkins>(IsTab("skins"));
    type.Text<&Self::tabSkins>("SHOP/TAB_SKINS");
    type.Button<&Self::btnItemStore>(&Self::OpenItemStore, "EmporiumItemStore");
    type.Text<&Self::btnItemStore>("STORE/TITLE_ITEMSTORE");
    type.Button<&Self::btnClose>(&Self::Back, "EmporiumBack");
    type.On(OnTabFilterChanged_, &Self::ShowTab);
    type.On(PremiumItemClick_, &Self::HandleItemClick);
    type.On(PremiumBuyClick_, &Self::HandleBuy);
    type.On(OnStoreItemUpdateReq_, &Self::AskAgain);
    type.On(OpenAirShip_, &Self::OpenStore);
    type.On(UpdateAirshipList_, &Self::UpdateAirships);
}

void GameScreenEmporium::Created()
{
    btnClose->TakeBackKey();
    ShowsNotice::On(*tabResources, "Emporium");    // free offers are on this tab
    On(UIRoot::OnScreenResized(), &Self::Changed); // the merchant may have room now, or none
    itemRoot->SetRoom({884, 826});
    airshipList->SetRoom({420, 372});
    airshipList->perLine = 1;
}

void GameScreenEmporium::Attach(PremiumShopMgr& shop)
{
    NodeParameters* place = ClientContext::Instance().ParametersOf(ContextNodeType::Emporium);
    if (place && place->Has(kTab)) shop.SetCategory(place->Get(kTab));
    m_type = shop.Category();
    if (place) place->Set(kTab = m_type); // another visit on the way can choose another one
    m_isNewTab = true;
    ShowResources();
    GetObject().GetOrAdd<TabManager>().SwitchToTab(m_type, false);
    Follow(shop.OnCategoryWanted, &Self::ShowWanted);
    Follow(shop.PremiumDataReady, &Self::Changed);
    Follow(DailyTimerMgr::Instance().onLocalDayChanged, &Self::AskAgain);
    Follow(StoreMgr::Instance().NotifyTimeMerchantUpdate, &Self::UpdateAirships);
    Follow(GameUI::OnResourceUpdate, &Self::PurseChanged);
    UpdateAirships();
    Await(shop.SendPremiumShopUpdateReq());
}

bool GameScreenEmporium::IsUnknown() const { return m_isWaiting && !PremiumShopMgr::Instance().KnowsPurchases(); }

void GameScreenEmporium::Mask(bool isWaiting)
{
    m_isWaiting = isWaiting;
    updatingRoot->GetObject().SetActive(IsUnknown());
    itemRoot->GetObject().SetActive(!IsUnknown());
}

// Outfits can be paid in a currency of their own.
void GameScreenEmporium::ShowResources()
{
    const auto costsStars = [](const ResPremiumPackage& package) {
        return package.IsHeroSkin() && package.currency == GameStarCurrency;
    };
    if (m_type == "skins" && std::ranges::any_of(PremiumShopMgr::GetPremiumPackages(), costsStars))
        resPanel->SetResources({GameStarCurrency, GameGemCurrency});
    else
        resPanel->SetResources({GameFoodCurrency, GameGoldCurrency, GameGemCurrency});
    auto& edge = *resPanel->GetObject().Get<UIAtEdge>();
    edge.fromRight = resPanel->Width() / 2 + 18;
    edge.Fit();
}

void GameScreenEmporium::Fill(PremiumShopMgr& shop)
{
    std::vector<UIStoreItemPremiumInfo> items = shop.GetStorePremiumItems(m_type);
    emptyRoot->GetObject().SetActive(items.empty() && !IsUnknown());
    if (!m_isWaiting && std::exchange(m_isNewTab, false) && items.empty()) UpdateLinkDialog();
    constexpr float kCard = 286;
    const float line = (itemRoot->Frame().BaseClip().Width() + itemRoot->gap) / (kCard + itemRoot->gap);
    const bool hasRoom = items.size() <= static_cast<std::size_t>(line); // below a single line
    keeperWords->GetObject().SetActive(hasRoom);
    keeper->GetObject().SetActive(hasRoom);
    if (hasRoom) keeper->Show({.name = "RIG_MC002_Trader", .greets = true});
    itemRoot.Show(std::move(items), {.keepPlace = true});
}

void GameScreenEmporium::ShowTab(const std::string& category)
{
    m_type = category;
    if (PremiumShopMgr* shop = GetProvider()) shop->SetCategory(category);
    if (NodeParameters* place = ClientContext::Instance().ParametersOf(ContextNodeType::Emporium)) place->Set(kTab = category);
    m_isNewTab = true;
    itemRoot->ScrollTo(0);
    ShowResources();
    Changed();
}

void GameScreenEmporium::ShowWanted()
{
    const std::string& category = PremiumShopMgr::Instance().Category();
    GetObject().Get<TabManager>()->SwitchToTab(category, false);
    ShowTab(category);
    AskAgain(); // a package that is wanted is shown with the answer
}

Process GameScreenEmporium::UpdateLinkDialog()
{
    if (kNewerGame->empty()) co_return;
    if (co_await MessageBox({.title = "UPDATE_REQUIRED", .content = "ANDROID_PURCHASE", .canClose = true}))
        OpenPage(*kNewerGame);
}

void GameScreenEmporium::UpdateAirships() { airshipList.Show(StoreMgr::Instance().GetAirShipList()); }

void GameScreenEmporium::AskAgain()
{
    if (PremiumShopMgr* shop = GetProvider()) shop->SendPremiumShopUpdateReq();
}

void GameScreenEmporium::HandleItemClick(const std::string& package) { PremiumShopMgr::Instance().ShowDetail(package); }
void GameScreenEmporium::HandleBuy(const std::string& package) { PremiumShopMgr::Instance().BuySkinItem(package); }

void GameScreenEmporium::OpenStore(const std::string& store)
{
    SwitchIn(ContextNodeType::Store, {key::Store = store, key::BI = "Emporium_airship_click"});
}

void GameScreenEmporium::Back() { SwitchBack("screen_emporium_btn_back"); }

} // namespace kelmor
