#pragma once

#include "engine/ui/UIRows.h"
#include "shop/StoreMgr.h"
#include "ui/Dialog.h"
#include "ui/ProviderView.h"
#include "ui/SmallWidgets.h"
#include "ui/UIGameResourcePanel.h"
#include "ui/UIThingCell.h"
#include "ui/UITimeLeft.h"
#include "ui/stage/UIStage.h"

namespace kelmor
{

inline Message<UIStoreItemInfo> OnStoreItemClick_{"OnStoreItemClick"};

// A ware, its price, and what keeps it from being bought.
class UIStoreItem : public UIChoiceCard
{
    COMPONENT(UIStoreItem)
    Ref<UIThingCell> generic;
    Ref<UILabel> labelName, soldOutRoot, LabelRatingLimit;
    Ref<UISprite> ratingLimitIcon, iconLock;
    Ref<UIAmount> labelPrice;
    UIStoreItem();
    bool Show(const UIStoreItemInfo& item);
    const UIStoreItemInfo& Shown() const { return m_info; }

private:
    void Click() { SendUp(OnStoreItemClick_, m_info); }
    UIStoreItemInfo m_info;
};

// A store: its goods, the merchant, and the time of the next goods.
class GameScreenStore : public ProviderScreen<StoreMgr>
{
    COMPONENT(GameScreenStore)
    Ref<UILabel> labelTitle, description, adHintLabel, emptyRoot, updatingRoot;
    Rows<UIStoreItem> itemGrid;
    Ref<UIStage> merchant;
    Ref<UITimeLeft> labelRefreshTime, labelLeaveTime, resetTime;
    Ref<UIAmount> labelRefreshCost;
    Ref<UIButton> buttonRefresh, adWatchBtn, btnAllianceMemberPoint, buttonClose;
    Ref<UIGameResourcePanel> resPanel;

protected:
    void Created() override;
    void Attach(StoreMgr& stores) override;
    void Fill(StoreMgr& stores) override;
    void Mask(bool isWaiting) override;

private:
    void ShowResources(const std::vector<UIStoreItemInfo>& items);
    void ShowRefresh(StoreMgr& stores);
    void ShowVideo(StoreMgr& stores);
    void PurseChanged();
    void ItemSold(int index);
    void AskAgain();
    void Refresh();
    void HandleOnAdWatch();
    void HandleDisplayAllianceMemberPoint();
    void HandleItemClick(const UIStoreItemInfo& item) { Confirm(item); }
    Process Confirm(UIStoreItemInfo item);
    void MerchantLeaves();
    void PhaseEnds();
    void Close();
    void Back();
    std::string m_store;                  // the store whose goods are shown
    std::pair<std::int64_t, int> m_goods; // since when, and how often they were changed for gems
};

// Whether to buy it.
struct UIStoreConfirmationInfo
{
    UIStoreItemInfo item;
};
class GameDialogStoreConfirmation : public Dialog<UIStoreConfirmationInfo>
{
    COMPONENT(GameDialogStoreConfirmation)
    Ref<UILabel> labelName, labelDescription, labelOwnAmount;
    Ref<UIThingCell> itemGeneric;
    Ref<UIAmount> labelPrice;
    Ref<UIButton> buttonPurchase, buttonClose;

private:
    void Fill(const UIStoreConfirmationInfo& info) override;
    void Purchase();
};

} // namespace kelmor
