#pragma once

#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "ui/Dialog.h"

namespace kelmor
{

// Announces that one of the player's fights will be on TV, or asks for permission.
struct UIStreamerPerspectiveInfo
{
    int channelId = 0;
    double until = 0;       // real time
    bool willLived = false; // it is settled
    std::int64_t battleId = 0;
};
class GameDialogStreamerPerspective : public Dialog<UIStreamerPerspectiveInfo>
{
    COMPONENT(GameDialogStreamerPerspective)
    Ref<UILabel> titleLabel, contentLabel;
    Ref<UIButton> btnOkay, btnCancle, btnConfirm;

protected:
    void Fill(const UIStreamerPerspectiveInfo& info) override;

private:
    void Tick();
    void UpdateTime();
    void Leave() { Reply(true); }
    void HandleButtonConfrimClick();
};

} // namespace kelmor
