#pragma once

#include "engine/ui/UIRows.h"
#include "shop/PremiumShopMgr.h"
#include "ui/Dialog.h"
#include "ui/ProviderView.h"
#include "ui/SmallWidgets.h"
#include "ui/UIPortrait.h"
#include "ui/UIThingCell.h"
#include "ui/UITimeLeft.h"
#include "ui/stage/UIStage.h"

namespace kelmor
{

inline Message<std::string> PremiumItemClick_{"PremiumItemClick"}, PremiumBuyClick_{"PremiumBuyClick"}; // the package

// A package in a list. A tap shows its contents; the button with the price buys it.
class UIStoreItemPremium : public UIChoiceCard
{
    COMPONENT(UIStoreItemPremium)
    Ref<UISprite> itemIcon, iconEvent;
    Ref<UIPortrait> portrait;
    Ref<UIStage> heroView; // of an outfit
    Ref<UILabel> labelName, labelQTY, soldOutTran, specialValue, labelAvailability;
    Ref<UITimeLeft> timeLeftValue;
    Ref<UIAmount> labelPrice;
    Ref<UIButton> btnPrice;
    UIStoreItemPremium();
    bool Show(const UIStoreItemPremiumInfo& info);

private:
    void Click();
    void Buy();
    void TimeIsUp();
    UIStoreItemPremiumInfo m_info;
};
inline Message<> OnStoreItemUpdateReq_{"OnStoreItemUpdateReq"}; // a limit has begun anew

// Shows the contents of a package.
class GameDialogStorePackage : public Dialog<UIStoreItemPremiumDetail>
{
    COMPONENT(GameDialogStorePackage)
    Ref<UILabel> packageTitle, packageDesc, specialLabel, sellOutTran;
    Ref<UIStage> previewer;
    Ref<UISprite> packageIcon;
    Ref<UIPortrait> portrait;
    Rows<UIRewardItem> packageRoot;
    Ref<UITimeLeft> lastDayTime;
    Ref<UIAmount> labelPrice;
    Ref<UIButton> btnBuy, btnHeroDetail, btnPackageClose;

protected:
    void Created() override;

private:
    void Fill(const UIStoreItemPremiumDetail& detail) override;
    void ShowHero();
    void Buy();
    void Leave() { Close(); }
};

// Offers packages of one kind in front of any screen.
class GameDialogStorePremium : public ProviderDialog<PremiumShopMgr>
{
    COMPONENT(GameDialogStorePremium)
    Ref<UILabel> title;
    Rows<UIStoreItemPremium> itemRoot;
    Ref<UIButton> btnClose;

protected:
    void Created() override { itemRoot->SetRoom({920, 620}); }
    void Attach(PremiumShopMgr& shop) override;
    void Fill(PremiumShopMgr& shop) override;

private:
    void HandleItemClick(const std::string& package);
    void HandleBuy(const std::string& package);
};

} // namespace kelmor
