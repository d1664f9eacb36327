#pragma once

#include "engine/ui/UIButton.h"
#include "engine/ui/UIInput.h"
#include "engine/ui/UIPictures.h"
#include "ui/Dialog.h"

#include <optional>

namespace kelmor
{

// Asks for the name of something that the player saves. The answer is empty if the dialog was closed.
struct UIPresetNameInfo
{
    using Answer = std::optional<std::string>;
    std::string defaultText;
    Text title;
    bool keepsBlanks = false;
};

class GameDialogPresetTeamSet : public Dialog<UIPresetNameInfo>
{
    COMPONENT(GameDialogPresetTeamSet)
    Ref<UILabel> popTitle;
    Ref<UIInput> input;
    Ref<UIButton> btnClose, btnOK;

protected:
    void Created() override;
    void Fill(const UIPresetNameInfo& info) override;

private:
    void Tidy();
    void Okay();
};

} // namespace kelmor
