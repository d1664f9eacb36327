#pragma once

#include "engine/ui/UIPictures.h"

namespace kelmor
{

// Places an object directly behind a label's text, for example a screen's "?" behind the title:
//     btnRule
//         position: 0 482
//         [UIBehindWords]
//             words: title
class UIBehindWords : public Component
{
    COMPONENT(UIBehindWords)
    Ref<UILabel> words; // a sibling with the pivot Left
    float away = 24;

protected:
    void LateUpdate() override;
};

} // namespace kelmor
