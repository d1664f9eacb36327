#include "ui/ContextMenuBase.h"

#include "config/Configurations.h"
#include "engine/ui/UIPictures.h"
#include "engine/ui/UIScrollView.h"
#include "engine/ui/UITweens.h"
#include "ui/GameUIObjects.h"

namespace kelmor
{
namespace
{
const Setting<bool> kScale{"DIALOG_SCALE_ANIAMTION", false};
}

void ContextMenuBase::Describe(Type<Self>& type) { type.Fields<&Self::itemTemplate, &Self::yOffset>(); }

Object* ContextMenuBase::AddItem(const std::string& name)
{
    if (!itemTemplate) return nullptr;
    const std::size_t place = GetItemsCount();
    Object& item = itemTemplate->Copy(&GetObject());
    item.SetName(std::to_string(place) + "_" + name);
    const Object* words = item.Child("Label");
    if (auto* label = words ? words->Get<UILabel>() : nullptr) label->SetText(Text(name));
    return &item;
}

void ContextMenuBase::Reposition()
{
    auto& grid = GetObject().GetOrAdd<UIGrid>();
    grid.Layout();
    const std::size_t count = GetItemsCount();
    GetObject().SetLocalPosition(count ? Vec3(-grid.cell.x * static_cast<float>(count - 1) / 2, yOffset, 0) : Vec3(0));
}

void UInnerDialogAnimationHelper::Describe(Type<Self>& type) { type.Fields<&Self::doAlpha, &Self::doScale>(); }

void UInnerDialogAnimationHelper::Enabled()
{
    const auto play = [](auto& tween, auto from) -> Tweener& {
        tween.duration = GameUIObjects::DIALOG_DO_ALPHA_TIME;
        tween.from = from;
        return tween.ToStart().PlayForward();
    };
    if (doAlpha) play(GetObject().GetOrAdd<AlphaTween>(), 0.0f);
    if (doScale && kScale) play(GetObject().GetOrAdd<ScaleTween>(), Vec3(0)).Then(*this, &Self::ReSetPosition);
}

void UInnerDialogAnimationHelper::ReSetPosition()
{
    for (UILayout* layout : GetObject().GetAllBelow<UILayout>()) layout->LayoutLater();
    for (UIScrollView* scroll : GetObject().GetAllBelow<UIScrollView>()) scroll->ResetPosition();
}

} // namespace kelmor
