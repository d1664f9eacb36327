#pragma once

#include "collection/spells/SpellsProvider.h"
#include "engine/ui/UIPanel.h"
#include "engine/ui/UIRows.h"
#include "ui/Press.h"
#include "ui/UIThingCell.h"
#include "ui/UITimeLeft.h"

// Spells and spell books as lists, team screens and tool-tips show them.
namespace kelmor
{

struct UIFinger;

// ---- tool-tip

struct UISpellItemDetailInfo
{
    std::string id; // id of the spell book
    int level = 0;
    bool isBook = false;
};
class UISpellTipsPanel : public Component
{
    COMPONENT(UISpellTipsPanel)
    Ref<UISprite> icon;
    Ref<UIThingCell> book; // in place of the icon
    Ref<UILabel> labelTitle, labelLevel, labelDesc;
    void Show(const UISpellItemDetailInfo& spell);
};
std::string SpellDescription(const ResSpellInfo& spell, int level); // with the numbers of this level

// ---- a book

inline Message<std::string> SelectSpellBook_{"SelectSpellBook"}; // its id

class UIInventorySpellBook : public UIThingCell
{
    COMPONENT(UIInventorySpellBook)
    UIInventorySpellBook() { SetSize({166, 206}); }
    bool Show(const UISpellBook& book);
    void SetChosen(bool isChosen);

private:
    void Click() { SendUp(SelectSpellBook_, m_id); }
    std::string m_id;
};

// ---- a spell in the stock: ready, being brewed, or waiting

inline Message<int> SelectSpellInfo_{"SelectSpellInfo"}; // its index

class UIInventorySpellInfo : public UIButton
{
    COMPONENT(UIInventorySpellInfo)
    UIInventorySpellInfo() { SetSize({190, 190}); }
    Ref<UISprite> icon;
    Ref<UILabel> labelState;
    Ref<UITimeLeft> completeTime;
    Ref<UIProgress> cooldownProgressBar;
    bool Show(const UISpellInfo& spell);
    void ShowEmpty();
    void SetChosen(bool isChosen);

private:
    void Tapped() override;
    void Draw(Canvas& canvas, const Rect& area) const override;
    void Done(); // the brewing time is over: requests the result
    int m_index = -1;
    int m_rank = 0;
    bool m_isChosen = false;
};

// ---- the spell for the next battle. A template can use it directly:
//     spell
//         template: ui/UISpellSelectButton

inline Message<UISpellInfo> OnSpellItemSelect_{"OnSpellItemSelect"};

class UISpellSelectItem : public UIButton
{
    PLAIN_COMPONENT(UISpellSelectItem)
    UISpellSelectItem() { SetSize({112, 112}); }
    bool Show(const UISpellInfo& spell);

protected:
    void Created() override;

private:
    void Tapped() override { SendUp(OnSpellItemSelect_, m_spell); }
    Tip Explain();
    void Draw(Canvas& canvas, const Rect& area) const override;
    UISpellInfo m_spell;
};

class UISpellSelectButton : public Component
{
    COMPONENT(UISpellSelectButton)
    Ref<UIButton> spellSelectBtn;
    Ref<UISpellSelectItem> textureSelected;
    Ref<UISprite> lockRoot;
    Ref<UILabel> labelCaption;
    Ref<UIPanel> list; // opens above the button, in front of everything else on the screen
    Rows<UISpellSelectItem> grid;
    void Admit(SpellInventory::MayUse mayUse);

protected:
    void Created() override;
    void Enabled() override;

private:
    void Refresh();
    void HandleOnSpellSelectClick();
    void HandleOnSpellItemSelect(const UISpellInfo& spell);
    Tip Explain();
    const UISpellInfo* Chosen() const;
    std::vector<UISpellInfo> Ready() const;
    void OpenList(bool isOpen) { list->GetObject().SetActive(isOpen); }
    void CloseList() { OpenList(false); }
    void Touched(const UIFinger& finger);
    SpellInventory::MayUse m_mayUse;
};

} // namespace kelmor
