#pragma once

#include "collection/spells/SpellWidgets.h"
#include "collection/spells/UISpellAbility.h"
#include "ui/ProviderView.h"
#include "ui/UIGameResourcePanel.h"

namespace kelmor
{

// The brewery: spell books on the shelf, what can be made of the chosen one, and the kettles below.
class GameScreenSpell : public ProviderScreen<ISpellsInfoProvider>
{
    COMPONENT(GameScreenSpell)
    Ref<UIGameResourcePanel> resPanel;
    Rows<UIInventorySpellBook> gridItems;
    Rows<UIInventorySpellInfo> completeItem, pendingItem; // in the kettles, and waiting for one
    Ref<UILabel> inventoryInfo, queueInfo, defaultDescription;
    Ref<UITimeLeft> inventoryTime;
    Ref<UIAmount> spellInventoryprice;

    // The chosen book or spell.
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
    void StockChanged(); // shows what is being brewed
    void SelectSpellBook(const std::string& id);
    void SelectSpellInfo(const int& index);
    void ShowBook(SpellsProvider& spells, const UISpellBook& book);
    void ShowSpell(const UISpellInfo& spell);
    void ShowStock();
    const UISpellInfo* Selected() const;

    void HandleBrewSpell();
    void HandleCompleteSpell();
    void HandleCompleteSingeleSpell();
    void HandleRemoveSpellInfo();
    void HandleOpenSacrificeDialog();
    void ItemTapped(const Thing& thing);
    void HandleSetFavoriteSpell();

    std::string m_curSpellBook;
    int m_curSelectSpellIndex = -1; // of a spell in the stock; below 0: the book is shown
    std::string m_previewed;
};

// What the next brew can be given. A tap chooses, and closes; a longer one tells what it is and what it is worth.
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
