#pragma once

#include "collection/items/ItemsSnapshot.h"
#include "core/Nodes.h"
#include "ui/Dialog.h"
#include "ui/UIThingCell.h"

namespace kelmor
{

// A place for equipment that a hero has, and what belongs there. Answers whether he wears it now.
//     if (co_await Show(UIHeroEquipInfo{.heroId = hero, .itemId = slot.itemId, .slot = slot.slot})) ...
struct UIHeroEquipInfo
{
    std::string heroId, itemId;
    int slot = 0; // from 1
    bool equiped = false;
};

// What an item is made of, and what that is made of: a tap on the part leads down, "back" up again.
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
    void Return(const ContextNodeType& place);
    std::vector<std::string> m_way;        // from what the hero needs down to what is shown
    std::optional<UIHeroEquipInfo> m_left; // while the player looks for an item elsewhere
    ContextNodeType m_place{};             // where it was open then
};

} // namespace kelmor
