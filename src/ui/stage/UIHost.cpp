#include "ui/stage/UIHost.h"

#include "ui/ScreenAdapter.h"

namespace kelmor
{

void UIHost::Describe(Type<Self>& type) { type.Fields<&Self::model>(); }

void UIHost::Enabled()
{
    UIStage::Enabled();
    On(UIRoot::OnScreenResized(), &Self::Appear);
    Appear();
}

void UIHost::Disabled()
{
    UIStage::Disabled();
    Off(UIRoot::OnScreenResized(), &Self::Appear);
}

void UIHost::Appear()
{
    const UIRoot* root = UIRoot::Above(GetObject());
    const bool hasRoom = root && root->ActiveWidth() >= UIOnWide::kWide;
    SetAlpha(hasRoom ? 1 : 0);
    if (hasRoom) Show({.name = model});
}

} // namespace kelmor
