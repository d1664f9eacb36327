#pragma once

#include "player/PlayerDialogs.h"
#include "ui/Dialog.h"
#include "ui/UIPortrait.h"
#include "ui/UIThingCell.h"

namespace kelmor
{

// The player has reached a new level: what it brings, and how far heroes can rise now.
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
