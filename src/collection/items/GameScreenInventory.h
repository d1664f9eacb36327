#pragma once

#include "collection/items/ItemsSnapshot.h"
#include "collection/runes/UIInventoryRunes.h"
#include "ui/ProviderView.h"
#include "ui/Tabs.h"
#include "ui/UIGameResourcePanel.h"
#include "ui/UIThingCell.h"

namespace kelmor
{

class UIInventoryItem : public UIThingCell
{
    PLAIN_COMPONENT(UIInventoryItem)
    UIInventoryItem() { SetSize({158, 158}); } // the name is shown beside the list
    bool Show(const UIInventoryItemInfo& info);
    void SetChosen(bool isChosen) { GetObject().SetLocalScale(Vec3(isChosen ? 1.0f : 0.86f)); }
};

// The selected item, with buttons to sell and use it.
class UIInventoryInfoPanel : public Component
{
    COMPONENT(UIInventoryInfoPanel)
    Ref<UIThingCell> item;
    Ref<UILabel> labelName, labelSubtitle, labelBody, labelPriceDesc;
    Ref<UIAmount> labelPrice;
    Ref<UIButton> btnSell, btnApply, buttonInfo;
    void SetInfo(const std::optional<UIInventoryItemDetail>& detail); // empty: hides the panel

private:
    void Sell();
    void Apply();
    void ShowInfo();
    void (*m_apply)() = nullptr;
};

// The player's items, by tabs. Details are only calculated for the selected item.
class GameScreenInventory : public ProviderScreen<IInventoryInfoProvider>
{
    COMPONENT(GameScreenInventory)
    Rows<UIInventoryItem> gridItems;
    Ref<UIInventoryInfoPanel> infoPanel;
    Ref<UIWidget> card;          // behind the selected item or rune
    Ref<UIInventoryRunes> runes; // the tab with runes
    Ref<UIToggle> tabAll, tabElixirs, tabSupplies, tabRelics, tabRunes;
    Ref<UILabel> labelEmpty;
    Ref<UIGameResourcePanel> resPanel;
    Ref<UIButton> buttonClose;

    const std::string& Selected() const { return m_selected; }

protected:
    void Created() override;
    void Attach(IInventoryInfoProvider& items) override;
    void Fill(IInventoryInfoProvider& items) override;
    void Update() override;
    void Disabled() override;

private:
    // Items shown first, and those added when the player scrolls to the end.
    static constexpr std::size_t kFirst = 40, kMore = 20;
    void ShowTab(const std::string& filter);
    std::size_t CountOfTab(IInventoryInfoProvider& items) const;
    void Select(const Thing& item);
    void ShowSelected();
    Process SellSelected();
    void ExplainSelected();

    UIInventoryItemCategory m_category = UIInventoryItemCategory::Hide; // Hide: all
    std::map<UIInventoryItemCategory, std::size_t> m_most;              // number of items shown in each tab
    std::string m_selected;
    bool m_isNewTab = true;
    bool m_returns = false; // the player comes back from a place that was entered here, and finds the list as it was
};

} // namespace kelmor
