#include "shop/StorePackage.h"

#include "collection/heroscreen/HeroDialogs.h"
#include "engine/Find.h"
#include "player/PlayerMgr.h"
#include "ui/UIUtility.h"

namespace kelmor
{

using namespace proto;

static bool IsPortrait(const std::string& id)
{
    const ResPremiumPackage* package = PremiumShopMgr::GetPremiumPackage(id);
    return package && !package->things.empty() && package->things.front().thing == GamePortrait;
}

// ---- a package in a list

UIStoreItemPremium::UIStoreItemPremium()
{
    SetSize({286, 392});
    SetTouchable(true);
}

void UIStoreItemPremium::Describe(Type<Self>& type)
{
    type.Parts<&Self::itemIcon, &Self::portrait, &Self::iconEvent, &Self::heroView, &Self::labelName, &Self::labelQTY,
               &Self::soldOutTran, &Self::specialValue, &Self::labelAvailability, &Self::timeLeftValue, &Self::labelPrice>();
    type.Text<&Self::soldOutTran>("STORE/SOLD_OUT");
    type.Button<&Self::btnPrice>(&Self::Buy);
    type.On(OnClick_, &Self::Click);
}

bool UIStoreItemPremium::Show(const UIStoreItemPremiumInfo& info)
{
    m_info = info;
    GetObject().SetName("item_" + info.id);
    const bool isSkin = !info.heroSkinModel.empty(), isThere = info.inStock != 0, isPortrait = IsPortrait(info.id);
    itemIcon->GetObject().SetActive(!isSkin && !isPortrait);
    portrait->GetObject().SetActive(isPortrait);
    portrait->Show(isPortrait ? info.icon : std::string());
    heroView->GetObject().SetActive(isSkin);
    if (isSkin)
        heroView->Show({.name = info.heroSkinModel, .greets = true});
    else
        UIUtility::SetImage(*itemIcon, info.icon);
    labelName->SetText(info.name);
    labelQTY->SetText(info.qty);
    specialValue->SetText(info.specialOffer);
    specialValue->SetColor(info.specialColor);
    iconEvent->GetObject().SetActive(!info.eventIconStr.empty());
    if (!info.eventIconStr.empty()) UIUtility::SetImage(*iconEvent, info.eventIconStr);
    soldOutTran->GetObject().SetActive(!isThere);
    timeLeftValue->Show(isThere ? Deadline() : info.reset, "PREMIUM/AGAIN_IN", &Self::TimeIsUp);
    const bool countsLeft = info.availability.IsEmpty() && isThere && info.inStock > 0 && !isSkin;
    labelAvailability->SetText(countsLeft ? Text("PREMIUM/LEFT", {std::to_string(info.inStock)}) : info.availability);
    btnPrice->GetObject().SetActive(isThere);
    btnPrice->PaintDisabled(!info.heroRequire || !info.price.IsHeld());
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
               &Self::packageIcon, &Self::portrait, &Self::packageRoot, &Self::lastDayTime, &Self::labelPrice>();
    type.Text<&Self::sellOutTran>("STORE/SOLD_OUT");
    type.Button<&Self::btnBuy>(&Self::Buy, "StorePackageBuy");
    type.Button<&Self::btnPackageClose>(&Self::Close);
    type.Button<&Self::btnHeroDetail>(&Self::ShowHero);
    type.Text<&Self::btnHeroDetail>("HERO/PREVIEW");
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
    specialLabel->SetColor(detail.specialColor);
    previewer->GetObject().SetActive(!detail.model.empty());
    const bool isPortrait = IsPortrait(detail.id);
    portrait->GetObject().SetActive(isPortrait);
    packageIcon->GetObject().SetActive(detail.model.empty() && !isPortrait);
    if (isPortrait)
        portrait->Show(detail.icon);
    else if (detail.model.empty())
        UIUtility::SetImage(*packageIcon, detail.icon);
    else
        previewer->Show({.name = detail.model, .greets = true});
    packageRoot.Show(detail.itemList);
    btnHeroDetail->GetObject().SetActive(Contains(detail.itemList, GameHero, &Thing::thing));
    lastDayTime->Show(detail.promotionLeft, "SHOP/PROMOTION_TIME_LEFT", &Self::Leave);
    const bool isThere = detail.inStock != 0, isFree = detail.price.amount < 1;
    sellOutTran->GetObject().SetActive(!isThere);
    btnBuy->GetObject().SetActive(isThere);
    btnBuy->SetText(Text(isFree ? "PREMIUM/FREE_TAG_DETAIL" : "STORE/BUY"));
    btnBuy->PaintDisabled(!detail.price.IsHeld());
    labelPrice->GetObject().SetActive(isThere && !isFree);
    labelPrice->Show(detail.price);
}

void GameDialogStorePackage::ShowHero()
{
    const auto& things = Info().itemList;
    if (const auto* hero = FindIn(things, GameHero, &Thing::thing)) ShowHeroPreview(hero->id);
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
