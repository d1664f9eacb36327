#pragma once

#include "player/PlayerDialogs.h"
#include "ui/Dialog.h"
#include "ui/UIPortrait.h"
#include "ui/UIThingCell.h"

namespace kelmor
{

// The dialog for a new player level: shows the rewards and the new maximum level of heroes.
class GameDialogPlayerLevelUp : public Dialog<UIPlayerLevelUpInfo>
{
    COMPONENT(GameDialogPlayerLevelUp)
    Ref<UILabel> labelTitle, labelLevelFrom, labelLevelTo, labelTip, labelName;
    Ref<UIPortrait> icon;
    Rows<UIThingCell> rewards;
    Ref<UIButton> buttonClose;

protected:
    void Fill(const UIPlayerLevelUpInfo& info) override;

private:
    void Leave() { Reply(true); }
};

} // namespace kelmor
