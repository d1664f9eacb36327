#pragma once

#include "collection/spells/SpellWidgets.h"
#include "collection/spells/UISpellAbility.h"
#include "ui/ProviderView.h"
#include "ui/UIGameResourcePanel.h"

namespace kelmor
{

// The brewery: the player's spell books, the spell that the selected book gives, and below the kettles.
class GameScreenSpell : public ProviderScreen<ISpellsInfoProvider>
{
    COMPONENT(GameScreenSpell)
    Ref<UIGameResourcePanel> resPanel;
    Rows<UIInventorySpellBook> gridItems;
    Rows<UIInventorySpellInfo> completeItem, pendingItem; // spells in the kettles, and those waiting for one
    Ref<UILabel> inventoryInfo, queueInfo, defaultDescription;
    Ref<UITimeLeft> inventoryTime;
    Ref<UIAmount> spellInventoryprice;

    // The selected book or spell.
    Ref<UISpellAbility> spellAbilityPreview;
    Ref<UILabel> brewName, playerLv, brewDescribe, brewTime, stockNum;
    Ref<UIAmount> spellBrewPrice, singlePrice;
    Ref<UIThingCell> sacrifice;
    Ref<UILabel> labelSacrifice;
    Ref<UIButton> btnBrew, btnSacrifice, btnCheckBox;
    Ref<UIButton> btnSingleComplete, btnRemove;
    Ref<UIButton> btnComplete, btnClose;

protected:
    void Created() override;
    void Attach(SpellsProvider& spells) override;
    void Fill(SpellsProvider& spells) override;
    void Disabled() override;

private:
    void StockChanged(); // updates the kettles
    void SelectSpellBook(const std::string& id);
    void SelectSpellInfo(const int& index);
    void ShowBook(SpellsProvider& spells, const UISpellBook& book);
    void ShowSpell(const UISpellInfo& spell);
    void ShowStock();
    void ShowPrices(); // of finishing at once; they fall with the time
    const UISpellInfo* Selected() const;

    void HandleBrewSpell();
    void HandleCompleteSpell();
    void HandleCompleteSingeleSpell();
    void HandleRemoveSpellInfo();
    void HandleOpenSacrificeDialog();
    void ItemTapped(const Thing& thing);
    void HandleSetFavoriteSpell();

    std::string m_curSpellBook;
    int m_curSelectSpellIndex = -1; // index of the spell in the stock; negative: the book is shown
    std::string m_previewed;
};

// An ingredient for the next brew. A tap selects it and closes the list. Holding it shows its description and value.
class UIInventoryStoneSacrificeItem : public UIThingCell
{
    PLAIN_COMPONENT(UIInventoryStoneSacrificeItem)
    bool Show(const UISacrifice& one) { return UIThingCell::Show(one.thing); }
    void SetChosen(bool isChosen);

protected:
    void Created() override;

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    bool m_isChosen = false;
};
class GameDialogBrewInventory : public ProviderDialog<ISpellsInfoProvider>
{
    COMPONENT(GameDialogBrewInventory)
    Ref<UILabel> labelTitle, labelContent, labelEmpty;
    Rows<UIInventoryStoneSacrificeItem> gridItems;
    Ref<UIButton> btnClose;

protected:
    void Created() override;
    void Attach(SpellsProvider& spells) override;
    void Fill(SpellsProvider& spells) override;

private:
    void SelectItem(const Thing& thing);
    void Leave() { IGameDialog::Close(); }
};

} // namespace kelmor
