#pragma once

#include "shop/StoreMgr.h"
#include "shop/StorePackage.h"
#include "ui/Tabs.h"
#include "ui/UIGameResourcePanel.h"
#include "ui/stage/UIStage.h"

#include <array>

namespace kelmor
{

// A landing place with the present or the next merchant.
class UIAirshipListItem : public UIChoiceCard
{
    COMPONENT(UIAirshipListItem)
    Ref<UISprite> icon;
    Ref<UILabel> labelName;
    Ref<UITimeLeft> labelTime;
    UIAirshipListItem();
    bool Show(const UIAirshipListItemInfo& info);

private:
    void Click();
    void TimeIsUp();
    UIAirshipListItemInfo m_info;
};
inline Message<std::string> OpenAirShip_{"OpenAirShip"}; // the store
inline Message<> UpdateAirshipList_{"UpdateAirshipList"};

// Everything that isn't a merchant's, by tabs, and the way to the merchants.
class GameScreenEmporium : public ProviderScreen<PremiumShopMgr>
{
    COMPONENT(GameScreenEmporium)
    Ref<UIToggle> tabGems, tabResources, tabSubscriptions, tabPackages, tabSkins;
    Rows<UIStoreItemPremium> itemRoot;
    Ref<UILabel> emptyRoot, keeperWords, updatingRoot;
    Ref<UIStage> keeper; // the merchant's model, if there is room beside the shelf
    Rows<UIAirshipListItem> airshipList;
    Ref<UIGameResourcePanel> resPanel;
    Ref<UIButton> btnItemStore, btnClose;

protected:
    void Created() override;
    void Attach(PremiumShopMgr& shop) override;
    void Fill(PremiumShopMgr& shop) override;
    void Mask(bool isWaiting) override;

private:
    void ShowTab(const std::string& category);
    void ShowWanted();
    void ShowResources();
    bool IsUnknown() const;                        // whether the client is still waiting to learn which packages are sold out
    void PurseChanged() { itemRoot->ShowAgain(); } // other prices are red now
    void UpdateAirships();
    void AskAgain();
    void HandleItemClick(const std::string& package);
    void HandleBuy(const std::string& package);
    void OpenStore(const std::string& store);
    void OpenItemStore() { OpenStore(StoreMgr::NORMAL_MERCHANT_NAME); }
    void Back();
    Process UpdateLinkDialog(); // the way to a newer game, if there is one
    std::string m_type;         // the tab
    bool m_isWaiting = false, m_isNewTab = true;
};

} // namespace kelmor
