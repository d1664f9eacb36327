#pragma once

#include "collection/items/ItemsSnapshot.h"
#include "core/Nodes.h"
#include "ui/Dialog.h"
#include "ui/UIThingCell.h"

namespace kelmor
{

// An equipment slot of a hero, and the item for it. The answer is whether the hero wears the item now.
//     if (co_await Show(UIHeroEquipInfo{.heroId = hero, .itemId = slot.itemId, .slot = slot.slot})) ...
struct UIHeroEquipInfo
{
    std::string heroId, itemId;
    int slot = 0; // from 1
    bool equiped = false;
};

// Shows the parts of which an item is made. Tapping a part shows the parts of that; the back button returns.
class GameDialogInventoryCraft : public Dialog<UIHeroEquipInfo>
{
    COMPONENT(GameDialogInventoryCraft)
    Ref<UIThingCell> itemResult, itemSource;
    Ref<UILabel> labelName, labelSubtitle, labelBody, labelCount, labelAlreadyEquipped;
    Ref<UISprite> arrow;
    Ref<UIButton> buttonCraft, buttonEquip, buttonInfo, buttonBack, buttonClose;

protected:
    void Created() override;
    void Fill(const UIHeroEquipInfo& info) override;

private:
    void SetContent();
    void Craft();
    void Equip();
    void GoDown();
    void GoBack();
    void ShowSources();
    void ShowSourcesOf(const std::string& item);
    void ItemTapped(const Thing& item);
    void Leave();
    void PlaceEntered(const ContextNodeType& place);
    void Return(const std::string& from, const std::string& to);
    std::vector<std::string> m_way, m_leftWay; // from the hero's item to the one shown; m_leftWay: when the dialog was left
    std::string m_asked;                       // the item whose sources were shown last
    std::optional<UIHeroEquipInfo> m_left;     // while the player looks for an item elsewhere
    std::string m_screen;                      // where the dialog was open
};

} // namespace kelmor
