#include "ui/UICenteredRow.h"

namespace kelmor
{

void UICenteredRow::Describe(Type<Self>& type) { type.Fields<&Self::step>(); }

void UICenteredRow::Reposition()
{
    std::vector<Object*> shown = GetObject().Children();
    std::erase_if(shown, [](const Object* child) { return !child->IsActiveSelf(); });
    float place = -step * static_cast<float>(shown.size() - 1) / 2;
    for (Object* child : shown) {
        child->SetLocalPosition({place, 0, 0});
        place += step;
    }
}

} // namespace kelmor
