#include "ui/Selectors.h"

#include "ui/UIUtility.h"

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

void UISelectorGrid::AddItem(Object& content, const std::string& option)
{
    Object& slot = Object::Make("selector", &GetObject());
    auto& button = slot.Add<UISelectorClick>();
    button.centerOnClick = centerOnClick;
    if (!option.empty()) button.SetName(button.Name() + "_" + option);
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

void UISelectorGrid::ResetPosition()
{
    if (auto* view = GetObject().GetAbove<UIScrollView>()) view->ResetPosition();
}

void UISelectorGrid::Enabled()
{
    UIGrid::Enabled();
    On(UIRoot::OnScreenResized(), &UILayout::LayoutLater);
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

void UISelectorWheel::Started()
{
    UIWrapContent::Started();
    ChooseFirst();
}

void UISelectorWheel::ChooseFirst()
{
    if (!m_items.empty() && m_items.front()) m_items.front()->Tell(OnClick_);
}

void UISelectorWheel::RefreshContents(bool reselect)
{
    if (!View()) return;
    PlaceItems();
    View()->ResetPosition();
    Wrap();
    if (reselect) ChooseFirst();
}

void UISelectorWheel::OnSelectorItemClick(const Ref<Object>& button)
{
    if (button) onItemSelected(button->Children().empty() ? *button : *button->Children().front());
}

// ---- what a wheel shows

void UISelectorWheelCtrl::AttachWheel(UISelectorWheel& wheel)
{
    m_wheel = wheel;
    On(wheel.onItem, &Self::OnWheelUpdate);
    On(wheel.onItemSelected, &Self::OnWheelSelect);
}

void UISelectorWheelCtrl::LoadCtx(const Ref<ISelectorWheelCtx>& context, bool reselect)
{
    UnloadCtx();
    m_context = context;
    if (m_context) m_context->Reset();
    if (m_wheel) m_wheel->RefreshContents(reselect);
}

void UISelectorWheelCtrl::UnloadCtx()
{
    m_context = nullptr;
    for (const Ref<Object>& item : m_items)
        if (item) item->DestroyNow();
    m_items.clear();
}

void UISelectorWheelCtrl::OnWheelUpdate(Object& slot, int index)
{
    if (!m_context) return;
    Object* item = slot.Children().empty() ? nullptr : slot.Children().front();
    if (!item && (item = m_context->CreateWheelItem())) {
        m_items.emplace_back(item);
        item->SetParent(&slot, Keep::Nothing);
    }
    if (item) m_context->OnWheelUpdate(*item, index);
}

void UISelectorWheelCtrl::OnWheelSelect(Object& item)
{
    if (m_context) m_context->OnWheelSelect(item);
}

// ---- a plain hero

void SelectorHeroItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::image, &Self::labelName, &Self::labelLevel, &Self::stars, &Self::highlight>();
}

void SelectorHeroItem::SetImage(const std::string& imageName)
{
    image->SetTexture(imageName.empty() ? nullptr : UIUtility::GetUITexture("VoskTemp/" + imageName));
}

void SelectorHeroItem::SetSpecial(const std::string& nameTag, const std::string& imageName)
{
    SetNameTag(nameTag);
    SetImage(imageName);
    SetStars(0);
    SetLevel(0);
}

} // namespace kelmor
