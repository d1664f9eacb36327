#include "shop/PromotionDialogs.h"

#include "collection/heroes/HeroMgr.h"
#include "collection/items/ItemDef.h"
#include "engine/Find.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"
#include "shop/PowerUpPackages.h"
#include "ui/Press.h"
#include "ui/UIUtility.h"

namespace kelmor
{

// ---- side by side

void UIPromotionPackage::Describe(Type<Self>& type)
{
    type.Parts<&Self::itemIcon, &Self::previewer, &Self::packageTitle, &Self::packageDesc, &Self::sellOutTran,
               &Self::packageRoot, &Self::labelPrice>();
    type.Text<&Self::sellOutTran>("STORE/SOLD_OUT");
    type.Button<&Self::btnBuy>(&Self::Buy);
}

void UIPromotionPackage::Created()
{
    packageRoot->SetRoom({460, 112});
    packageRoot->centered = true;
}

bool UIPromotionPackage::Show(const UIStoreItemPremiumDetail& detail)
{
    m_id = detail.id;
    m_forWhom = detail.heroId;
    btnBuy->SetName("Buy_" + detail.id);
    const bool isSomebody = !detail.model.empty();
    itemIcon->GetObject().SetActive(!isSomebody);
    previewer->GetObject().SetActive(isSomebody);
    if (isSomebody)
        previewer->Show({.name = detail.model, .greets = true});
    else
        UIUtility::SetImage(*itemIcon, detail.icon);
    packageTitle->SetText(detail.name);
    packageDesc->SetText(detail.desc);
    packageRoot.Show(detail.itemList);
    const bool isThere = detail.inStock != 0, isFree = detail.price.amount < 1;
    sellOutTran->GetObject().SetActive(!isThere);
    btnBuy->GetObject().SetActive(isThere);
    btnBuy->GetObject().SetLocalPosition({isFree ? 0.0f : 100.0f, btnBuy->GetObject().LocalPosition().y, 0});
    btnBuy->SetText(Text(isFree ? "PREMIUM/FREE_TAG_DETAIL" : "STORE/BUY"));
    btnBuy->PaintDisabled(!detail.price.IsHeld());
    labelPrice->GetObject().SetActive(isThere && !isFree);
    labelPrice->Show(detail.price);
    return true;
}

void UIPromotionPackage::Buy() { PremiumShopMgr::Instance().BuyItem(m_id, m_forWhom); }
void UIPromotionPackage::Draw(Canvas& canvas, const Rect& area) const
{
    theme::PaintSurface(canvas, theme::Surface::Card, area);
}

void GameDialogPromotionNew::Describe(Type<Self>& type)
{
    type.Parts<&Self::title, &Self::lastTime, &Self::packageList, &Self::evolvePanel, &Self::card>();
    type.Part<&Self::iconRarity>(ShowsTip(&Self::ExplainRarity));
    type.Button<&Self::BtnClose>(&Self::Leave);
    type.On(OnTapOutside_, &Self::Leave);
}

void GameDialogPromotionNew::Created()
{
    constexpr float kMargin = 40;
    packageList->SetRoom({card->Width() - 2 * kMargin, 600}); // a tap beside the card closes the dialog
    packageList->centered = true;
    On(PremiumShopMgr::Instance().PremiumDataReady, &Self::ShowPackages);
    On(PowerUpPackageMgr::Instance().OnChanged, &Self::ShowPackages);
    On(HeroMgr::heroPromoted, &Self::Promoted);
    On(PremiumShopMgr::Instance().GainsSeen, &Self::Celebrate);
}

void GameDialogPromotionNew::Fill(const UIPromotionPackagesInfo& info)
{
    title->SetText(info.title);
    lastTime->Show(info.end, "SHOP/PROMOTION_TIME_LEFT", &Self::Leave);
    const auto offer = PowerUpPackageMgr::Instance().Find(info.forWhom);
    iconRarity->GetObject().SetActive(offer && !offer->rarityIcon.empty());
    if (offer) {
        UIUtility::SetImage(*iconRarity, offer->rarityIcon);
        m_rarity = offer->rarity;
    }
    evolvePanel->HandleClosePanel();
    m_promoted.reset();
    ShowPackages();
}

// Whether the package brings its hero closer to a star.
static bool HoldsRelics(const std::string& id)
{
    const ResPremiumPackage* package = PremiumShopMgr::GetPremiumPackage(id);
    return package && Contains(package->things, proto::GameHeroStone, &proto::GameThingInfo::thing);
}

void GameDialogPromotionNew::ShowPackages()
{
    const std::string& whom = Info().forWhom;
    const PowerUpPackageMgr& powerUps = PowerUpPackageMgr::Instance();
    const auto offer = powerUps.Find(whom);
    std::vector<UIStoreItemPremiumDetail> packages;
    for (const std::string& id : Info().packages)
        if (auto detail = PremiumShopMgr::Instance().GetDetail(id, whom)) {
            if (!whom.empty() && !powerUps.IsThere(whom, id)) detail->inStock = 0;
            const ItemDef* stone = offer ? ItemMgr::GetInfo(offer->relic) : nullptr;
            if (stone && HoldsRelics(id))
                detail->desc = Text("PREMIUM/RES_HERO_RELIC_DESC", {Text(stone->name).Shown(), offer->name.Shown()});
            if (offer && packages.empty()) detail->model = offer->model; // in person once
            packages.push_back(std::move(*detail));
        }
    packageList.Show(std::move(packages), {.keepPlace = true});
}

void GameDialogPromotionNew::Promoted(const Hero& hero, const UIHeroPromotedInfo& info)
{
    if (hero.info.id != Info().forWhom) return;
    m_promoted = info;
    if (std::ranges::none_of(hero.info.abilityLevels, [](int level) { return level < 0; }))
        m_promoted->unlockAll = Text("PROMOTION_ABILITIES_UNLOCKED_ALL").Shown();
}
void GameDialogPromotionNew::Celebrate()
{
    if (const auto promoted = std::exchange(m_promoted, {})) evolvePanel->Show(*promoted, "HERO/RANK_INCREASED");
}

// ---- of one kind

void UIPromotionItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::mainItemIcon, &Self::mainItemAmountValue, &Self::bonusItems, &Self::labelPrice>();
    type.Button<&Self::buttonBuy>(&Self::Buy);
    type.Text<&Self::buttonBuy>("STORE/BUY");
}

void UIPromotionItem::Created()
{
    bonusItems->SetRoom({300, 112});
    bonusItems->centered = true;
}

bool UIPromotionItem::Show(const UIStoreItemPremiumDetail& detail)
{
    if (detail.itemList.empty()) return false;
    m_id = detail.id;
    buttonBuy->SetName("Promotion_" + detail.id);
    UIUtility::SetImage(*mainItemIcon, detail.icon);
    mainItemAmountValue->SetText(Text::Plain(std::to_string(detail.itemList.front().count)));
    bonusItems.Show({detail.itemList.begin() + 1, detail.itemList.end()});
    labelPrice->Show(detail.price);
    buttonBuy->PaintDisabled(detail.inStock == 0);
    return true;
}

void UIPromotionItem::Buy() { PremiumShopMgr::Instance().ShowDetail(m_id); }
void UIPromotionItem::Draw(Canvas& canvas, const Rect& area) const { theme::PaintSurface(canvas, theme::Surface::Card, area); }

void GameDialogPromotion::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::labelAvailable, &Self::labelLimit, &Self::items>();
    type.Button<&Self::buttonCloseCorner>(&Self::Leave);
    type.Button<&Self::buttonCloseBottom>(&Self::Leave);
    type.Text<&Self::buttonCloseBottom>("OKAY");
    type.On(OnTapOutside_, &Self::Leave);
}

void GameDialogPromotion::Created()
{
    items->SetRoom({1040, 580});
    items->centered = true;
    On(PremiumShopMgr::Instance().PremiumDataReady, &Self::ShowPackages);
}

void GameDialogPromotion::Fill(const UIPromotionInfo& info)
{
    const PremiumShopMgr& shop = PremiumShopMgr::Instance();
    const std::string texts = "STORE/" + ToUpper(info.category) + "_PROMOTION_";
    std::vector<UIStoreItemPremiumDetail> packages;
    for (const UIStoreItemPremiumInfo& item : shop.GetStorePremiumItems(info.category))
        if (auto detail = shop.GetDetail(item.id)) packages.push_back(std::move(*detail));
    const auto left = std::ranges::count_if(packages, [](const auto& package) { return package.inStock != 0; });
    labelTitle->SetText(Text(texts + "TITLE"));
    labelAvailable->SetText(Text("STORE/PROMOTION_AVAILABLE", {std::to_string(left)}));
    labelLimit->SetText(Text(texts + "INFO"));
    items.Show(std::move(packages), {.keepPlace = true});
}

// ---- the heroes' offer

void GameDialogHeroesPromo::Describe(Type<Self>& type)
{
    type.Parts<&Self::picture, &Self::title, &Self::briefLabel, &Self::detaillabel>();
    type.Button<&Self::closebtn>(&Self::Leave);
    type.Text<&Self::closebtn>("OKAY");
}

void GameDialogHeroesPromo::Fill(const HeroPromoBaseData& offer)
{
    const auto say = [](UILabel& label, const std::string& key) {
        label.GetObject().SetActive(!key.empty() && key != "NULL");
        label.SetText(Text(key));
    };
    picture->SetName(offer.iconPath);
    say(*title, offer.titleStr);
    say(*briefLabel, offer.briefStr);
    say(*detaillabel, offer.detailStr);
}

} // namespace kelmor
