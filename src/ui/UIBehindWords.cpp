#include "ui/UIBehindWords.h"

#include <algorithm>
#include <cmath>

namespace kelmor
{

void UIBehindWords::Describe(Type<Self>& type) { type.Fields<&Self::words, &Self::away>(); }

void UIBehindWords::LateUpdate()
{
    const auto* own = GetObject().Get<UIWidget>();
    if (!words || !own) return;
    const Vec3 place = GetObject().LocalPosition();
    const float x =
        words->GetObject().LocalPosition().x + std::min(words->PrintedSize().x, words->Width()) + away + own->Width() / 2;
    if (std::abs(place.x - x) > 0.5f) GetObject().SetLocalPosition({x, place.y, place.z});
}

} // namespace kelmor
