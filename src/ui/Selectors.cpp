#include "ui/Selectors.h"

#include <cmath>

namespace kelmor
{

// ---- what can be chosen

void UISelectorClick::Describe(Type<Self>& type) { type.Fields<&Self::centerOnClick>(); }

void UISelectorClick::Tapped()
{
    SetFocus();
    SendUp(OnSelectorItemClick_, Ref<Object>(GetObject()));
}

void UISelectorClick::SetFocus()
{
    auto* view = GetObject().GetAbove<UIScrollView>();
    if (centerOnClick && view) view->CenterOn(GetObject());
}

// ---- grid

void UISelectorGrid::Describe(Type<Self>& type)
{
    type.Fields<&Self::centerOnClick, &Self::adjustMaxLine>();
    type.On(OnSelectorItemClick_, &Self::OnSelectorItemClick);
}

void UISelectorGrid::AddItem(Object& content)
{
    Object& slot = Object::Make("selector", &GetObject());
    auto& button = slot.Add<UISelectorClick>();
    button.centerOnClick = centerOnClick;
    button.SetSize(cell);
    content.SetParent(&slot, Keep::Nothing);
    LayoutLater();
}

void UISelectorGrid::SetFocus(const Object& content)
{
    Object* slot = content.Parent();
    if (slot && slot->Parent() == &GetObject()) slot->Tell(OnClick_);
}

void UISelectorGrid::Clear()
{
    GetObject().ClearChildren();
    LayoutLater();
}

void UISelectorGrid::Layout()
{
    if (const auto* view = adjustMaxLine ? GetObject().GetAbove<UIScrollView>() : nullptr) {
        const Box frame = view->Frame().BaseClip();
        perLine = std::max(static_cast<int>(frame.Width() / cell.x), 1);
        GetObject().SetLocalPosition(
            {cell.x * (1 - static_cast<float>(perLine)) / 2, (frame.Height() - cell.y) / 2, GetObject().LocalPosition().z});
    }
    UIGrid::Layout();
}

void UISelectorGrid::OnSelectorItemClick(const Ref<Object>& button)
{
    if (button && !button->Children().empty()) onItemSelected(*button->Children().front());
}

// ---- wheel

void UISelectorWheel::Describe(Type<Self>& type) { type.On(OnSelectorItemClick_, &Self::OnSelectorItemClick); }

int UISelectorWheel::IndexWrap(int index, int count)
{
    if (count <= 0) return 0;
    const int rest = index % count;
    return rest < 0 ? rest + count : rest;
}

void UISelectorWheel::OnSelectorItemClick(const Ref<Object>& button)
{
    if (button) onItemSelected(button->Children().empty() ? *button : *button->Children().front());
}

} // namespace kelmor
