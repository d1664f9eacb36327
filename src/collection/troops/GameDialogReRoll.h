#pragma once

#include "engine/ui/UIButton.h"
#include "ui/Dialog.h"
#include "ui/PromptDialogs.h"
#include "ui/UIThingCell.h"

namespace kelmor
{

// A troop's basic ability can be replaced: a random one is drawn, and the player chooses between the two.
struct UIReRollInfo
{
    std::string troopId; // the troop's index
    std::string content; // the new ability, as a finished text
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
    void Roll() { Reply(true); }
    void CloseDialog() { Reply(false); }
};

bool EnableAbilityRoll();
void OpenAbilityRollDialog(std::string_view troop); // or the choice, if one hasn't been made yet

} // namespace kelmor
