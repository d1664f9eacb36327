#pragma once

#include "engine/ui/UIPictures.h"

namespace kelmor
{

// Stands where a label's words end, however long they are. The "?" of a screen has its place behind the title:
//     btnRule
//         position: 0 482
//         [UIBehindWords]
//             words: title
class UIBehindWords : public Component
{
    COMPONENT(UIBehindWords)
    Ref<UILabel> words; // beside it, with the pivot Left
    float away = 24;

protected:
    void LateUpdate() override;
};

} // namespace kelmor
