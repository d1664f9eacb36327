#include "shop/StorePackage.h"

#include "player/PlayerMgr.h"
#include "ui/UIUtility.h"

namespace kelmor
{

using namespace proto;

// ---- a package in a list

UIStoreItemPremium::UIStoreItemPremium()
{
    SetSize({286, 392});
    SetTouchable(true);
}

void UIStoreItemPremium::Describe(Type<Self>& type)
{
    type.Parts<&Self::itemIcon, &Self::heroView, &Self::labelName, &Self::labelQTY, &Self::soldOutTran, &Self::specialValue,
               &Self::labelAvailability, &Self::timeLeftValue, &Self::labelPrice>();
    type.Text<&Self::soldOutTran>("STORE/SOLD_OUT");
    type.Button<&Self::btnPrice>(&Self::Buy);
    type.On(OnClick_, &Self::Click);
}

bool UIStoreItemPremium::Show(const UIStoreItemPremiumInfo& info)
{
    m_info = info;
    GetObject().SetName("item_" + info.id);
    const bool isSkin = !info.heroSkinModel.empty(), isThere = info.inStock != 0;
    itemIcon->GetObject().SetActive(!isSkin);
    heroView->GetObject().SetActive(isSkin);
    if (isSkin)
        heroView->Show({.name = info.heroSkinModel});
    else
        UIUtility::SetImage(*itemIcon, info.icon);
    labelName->SetText(info.name);
    labelQTY->SetText(info.qty);
    specialValue->SetText(info.specialOffer);
    soldOutTran->GetObject().SetActive(!isThere);
    timeLeftValue->Show(isThere ? Deadline() : info.reset, "PREMIUM/AGAIN_IN", &Self::TimeIsUp);
    labelAvailability->SetText(isThere && info.inStock > 0 && !isSkin ? Text("PREMIUM/LEFT", {std::to_string(info.inStock)})
                                                                      : info.availability);
    btnPrice->GetObject().SetActive(isThere);
    btnPrice->PaintDisabled(!info.heroRequire);
    btnPrice->SetText(info.price.amount < 1 ? Text("PREMIUM/FREE_TAG") : Text());
    labelPrice->GetObject().SetActive(isThere && info.price.amount > 0);
    labelPrice->Show(info.price);
    return true;
}

void UIStoreItemPremium::Click()
{
    if (m_info.inStock != 0 && m_info.heroSkinModel.empty()) SendUp(PremiumItemClick_, m_info.id);
}

void UIStoreItemPremium::Buy()
{
    if (!m_info.heroRequire) return Toast("PREMIUM/HERO_SKIN_AQUIRE_HERO_NOTICE", MessageType::Warning);
    SendUp(m_info.heroSkinModel.empty() ? PremiumItemClick_ : PremiumBuyClick_, m_info.id);
}

void UIStoreItemPremium::TimeIsUp() { SendUp(OnStoreItemUpdateReq_); }

// ---- a package's contents

void GameDialogStorePackage::Describe(Type<Self>& type)
{
    type.Parts<&Self::packageTitle, &Self::packageDesc, &Self::specialLabel, &Self::sellOutTran, &Self::previewer,
               &Self::packageIcon, &Self::packageRoot, &Self::lastDayTime, &Self::labelPrice>();
    type.Text<&Self::sellOutTran>("STORE/SOLD_OUT");
    type.Button<&Self::btnBuy>(&Self::Buy, "StorePackageBuy");
    type.Button<&Self::btnPackageClose>(&Self::Close);
    type.On(OnTapOutside_, &Self::Close);
}

void GameDialogStorePackage::Created()
{
    packageRoot->SetRoom({480, 420});
    packageRoot->perLine = 1;
}

void GameDialogStorePackage::Fill(const UIStoreItemPremiumDetail& detail)
{
    packageTitle->SetText(detail.name);
    packageDesc->SetText(detail.desc);
    specialLabel->SetText(detail.specialOffer);
    previewer->GetObject().SetActive(!detail.model.empty());
    packageIcon->GetObject().SetActive(detail.model.empty());
    if (detail.model.empty())
        UIUtility::SetImage(*packageIcon, detail.icon);
    else
        previewer->Show({.name = detail.model, .greets = true});
    packageRoot.Show(detail.itemList);
    lastDayTime->Show(detail.promotionLeft, "PREMIUM/ENDS_IN", &Self::Leave);
    const bool isThere = detail.inStock != 0, isFree = detail.price.amount < 1;
    sellOutTran->GetObject().SetActive(!isThere);
    btnBuy->GetObject().SetActive(isThere);
    btnBuy->SetText(Text(isFree ? "PREMIUM/FREE_TAG_DETAIL" : "STORE/BUY"));
    btnBuy->PaintDisabled(!detail.price.IsHeld());
    labelPrice->GetObject().SetActive(isThere && !isFree);
    labelPrice->Show(detail.price);
}

void GameDialogStorePackage::Buy()
{
    PremiumShopMgr::Instance().BuyItem(Info().id, Info().heroId);
    Reply(true);
}

// ---- the dialog

void GameDialogStorePremium::Describe(Type<Self>& type)
{
    type.Parts<&Self::title, &Self::itemRoot>();
    type.Button<&Self::btnClose>(&Self::Close);
    type.On(PremiumItemClick_, &Self::HandleItemClick);
    type.On(PremiumBuyClick_, &Self::HandleBuy);
    type.On(OnTapOutside_, &Self::Close);
}

void GameDialogStorePremium::Attach(PremiumShopMgr& shop)
{
    Follow(shop.PremiumDataReady, &Self::Changed);
    Await(shop.SendPremiumShopUpdateReq());
}

void GameDialogStorePremium::Fill(PremiumShopMgr& shop)
{
    title->SetText(Text("SHOP/TAB_" + ToUpper(shop.Category())));
    itemRoot.Show(shop.GetStorePremiumItems(shop.Category()), {.keepPlace = true});
}

void GameDialogStorePremium::HandleItemClick(const std::string& package) { PremiumShopMgr::Instance().ShowDetail(package); }
void GameDialogStorePremium::HandleBuy(const std::string& package) { PremiumShopMgr::Instance().BuySkinItem(package); }

} // namespace kelmor
