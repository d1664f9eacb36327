#pragma once

#include "engine/ui/UIButton.h"
#include "ui/Dialog.h"
#include "ui/PromptDialogs.h"
#include "ui/UIThingCell.h"

namespace kelmor
{

// A troop can learn another basic ability: chance picks one, and the player keeps the better of the two.
struct UIReRollInfo
{
    std::string troopId; // its index
    std::string content; // what it could learn, ready to be shown
};

class GameDialogReRoll : public Dialog<UIReRollInfo>
{
    COMPONENT(GameDialogReRoll)
    Ref<UILabel> labelTitle;
    Ref<UITextPage> labelContent;
    Ref<UIAmount> labelCost;
    Ref<UIButton> btnRoll, btnClose;

protected:
    void Fill(const UIReRollInfo& info) override;

private:
    void Roll();
    void CloseDialog() { Reply(false); }
};

bool EnableAbilityRoll();
void OpenAbilityRollDialog(std::string_view troop); // or the choice, while one is open

} // namespace kelmor
