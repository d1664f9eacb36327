#pragma once

#include "engine/ui/UIPictures.h"

#include <functional>

// The frame that all dialogs share: a card, the head with the title, and the dimmed background.
namespace kelmor
{

class UIButton;

// The card of a dialog that has a layout file. Places the dialog's title and close button, dims everything behind the dialog
// and blocks touches on it. The title and the button are siblings of the card:
//     card
//         [UIDialogCard]
//             size: 900 760
//             title: labelName
//             close: btnClose
//     labelName
//     btnClose
class UIDialogCard : public UISurface
{
    COMPONENT(UIDialogCard)
    UIDialogCard() { SetTouchable(true); }
    Ref<UILabel> title;  // optional
    Ref<UIButton> close; // optional

protected:
    void Enabled() override;
    void Disabled() override;
    void SizeChanged() override { ArrangeLater(); }

private:
    void ArrangeLater();
    void Arrange();
    bool m_isAsked = false;
};

// The upper part of a dialog: the title between the buttons in the corners, above a golden line.
struct DialogHead
{
    UILabel* title = nullptr;
    std::vector<UIButton*> corners{}; // the first one is on the right, the second one on the left

    using Put = std::function<void(Object& part, Vec2 place)>;
    // Passes the place of each part, relative to the middle of the dialog's upper edge. The golden line is created below
    // `dialog`. Returns the height of the head.
    float Arrange(Object& dialog, float width, const Put& put) const;
};

// Dims the screen behind a dialog. A tap there sends OnTapOutside_ to the dialog.
void DimBehind(Object& dialog);

// Returns the widget with this name directly below an object, after creating it if necessary.
UIWidget& OwnWidget(Object& parent, const char* name, const TypeInfo& type, int depth);

} // namespace kelmor
