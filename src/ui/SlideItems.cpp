#include "config/Invoker.h"
#include "engine/Find.h"
#include "engine/Geometry.h"
#include "engine/Numbers.h"
#include "engine/ui/UITweens.h"
#include "ui/SlideShow.h"

// The moving parts of the slide show's pages.
namespace kelmor
{

void UILoadingSlideItem::Describe(Type<Self>& type) { type.Fields<&Self::actions>(); }

void UILoadingSlideItem::TriggerActions(ActionTrigger trigger, const Object& group)
{
    for (const SlideAction& action : actions) {
        const bool answers = action.responseGroups.empty() ? GetObject().Parent() == &group
                                                           : Contains(action.responseGroups, &group, &Ref<Object>::Get);
        if (answers && Contains(action.triggers, trigger)) Do(action);
    }
}

void UILoadingSlideItem::Do(const SlideAction& action)
{
    Object& object = GetObject();
    const TweenPlan plan{.seconds = action.time, .delay = action.delay, .ease = action.ease, .name = EnumName(action.motion)};
    switch (action.motion) {
    case SlideMotion::Move:
        Tweens::Move(object, action.to, plan);
        break;
    case SlideMotion::Rotate:
        Tweens::Turn(object, action.to, plan);
        break;
    case SlideMotion::Scale:
        Tweens::Scale(object, action.to, plan);
        break;
    case SlideMotion::Fade:
        if (auto* widget = object.Get<UIWidget>()) widget->SetAlpha(std::clamp(action.from, 0.0f, 1.0f));
        Tweens::Fade(object, std::clamp(action.until, 0.0f, 1.0f), plan);
        break;
    case SlideMotion::Blur:
        UpdateBlurValue(action.from);
        Tweens::Value(object, action.from, action.until, plan).OnStep(*this, &Self::UpdateBlurValue);
        break;
    case SlideMotion::Show:
        Invoker::Invoke(action.delay, *this, &Self::Appear);
        break;
    case SlideMotion::Hide:
        Invoker::Invoke(action.delay, *this, &Self::Vanish);
        break;
    }
}

void UILoadingSlideItem::UpdateBlurValue(float width)
{
    static const MaterialKey blur{"_Distance"};
    auto* picture = GetObject().Get<UITexture>();
    if (!picture) return;
    const MaterialPtr known = picture->GetMaterial(), material = known ? known : std::make_shared<Material>();
    if (known && std::exchange(m_blur, Round(width)) == Round(width)) return; // drawing it again takes a while
    material->Set(blur, width);
    picture->SetMaterial(material);
}

} // namespace kelmor
