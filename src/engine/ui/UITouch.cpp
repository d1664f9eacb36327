#include "engine/ui/UITouch.h"

#include "engine/Engine.h"
#include "engine/Guard.h"
#include "engine/ui/UITrigger.h"
#include "engine/ui/UIView.h"

#include <glm/geometric.hpp>
#include <list>

namespace kelmor
{
namespace
{
std::list<UIFinger> s_fingers;
UIFinger* s_current = nullptr;
Ref<Object> s_selected;

template <class Argument>
void Tell(const Ref<Object>& object, const Message<Argument>& message, const Argument& argument)
{
    if (object) object->Tell(message, argument);
}
void Tell(const Ref<Object>& object, const Message<>& message)
{
    if (object) object->Tell(message);
}

template <class Work>
void WithFinger(int number, Work work)
{
    const auto finger =
        std::find_if(s_fingers.begin(), s_fingers.end(), [&](const UIFinger& other) { return other.number == number; });
    if (finger == s_fingers.end()) return;
    UIFinger* before = std::exchange(s_current, &*finger);
    const Guard restore = [before] { s_current = before; };
    work(*finger);
}

bool Accepts(const UIView::Shown& shown, Vec2 pixels)
{
    const UIWidget& widget = *shown.widget;
    if (!widget.IsTouchable()) return false;
    const Vec2 point = shown.root->FromScreen(pixels);
    const Matrix& toWorld = shown.root->GetObject().ToWorld();
    const auto holds = [&](const Object& object, const Box& box) {
        return box.Contains(Vec2(glm::inverse(object.ToWorld()) * toWorld * Vec4(point, 0, 1)));
    };
    if (!holds(widget.GetObject(), widget.TouchBox())) return false;
    for (const Object* object = &widget.GetObject(); object; object = object->Parent())
        if (const auto* panel = object->Get<UIPanel>(); panel && panel->IsClipping() && !holds(*object, panel->FinalClip()))
            return false;
    return true;
}

Object* Draggable(Object* object)
{
    const MessageNumber drag = OnDrag_.Number();
    for (; object; object = object->Parent())
        for (const Component* component : object->Components()) {
            const auto* trigger = dynamic_cast<const UITrigger*>(component);
            if (trigger && !trigger->onDrag.HasHandlers()) continue;
            for (const HandlerInfo& handler : component->GetType().handlers)
                if (handler.message == drag) return object;
        }
    return nullptr;
}

void PassOver(UIFinger& finger, Object* now)
{
    if (finger.over == now) return;
    Tell(finger.over, OnDragOut_, finger.pressed);
    finger.over = now;
    Tell(finger.over, OnDragOver_, finger.pressed);
}

// Releases widgets that were hidden while pressed. Otherwise a button would repeat, or a list be dragged, without end.
void ReleaseHidden()
{
    const auto takeHidden = [](Ref<Object>& held) {
        return held && !held->IsActive() ? std::exchange(held, {}) : Ref<Object>();
    };
    for (UIFinger& finger : s_fingers) {
        UIFinger* before = std::exchange(s_current, &finger);
        const Guard restore = [before] { s_current = before; };
        if (const Ref<Object> dragged = takeHidden(finger.dragged)) dragged->Tell(OnDragEnd_.Number(), nullptr, true);
        if (const Ref<Object> pressed = takeHidden(finger.pressed)) {
            finger.clicks = false;
            const bool down = false;
            pressed->Tell(OnPress_.Number(), &down, true);
        }
    }
}

[[maybe_unused]] const bool s_inFrame = [] {
    Engine::AddToFrame(FrameStep::Input, &ReleaseHidden);
    return true;
}();
} // namespace

UIWidget* UITouch::Topmost(Vec2 position)
{
    const auto& all = UIView::All();
    const auto found =
        std::find_if(all.rbegin(), all.rend(), [&](const UIView::Shown& shown) { return Accepts(shown, position); });
    return found == all.rend() ? nullptr : found->widget;
}

std::optional<Vec2> UITouch::PlaceOf(const UIView::Shown& shown)
{
    const Box seen = UIView::VisibleBox(*shown.widget);
    if (seen.IsEmpty()) return {};
    const Vec2 place = shown.root->ToScreen(seen.Center());
    const UIWidget* top = Topmost(place);
    if (!top || !top->GetObject().IsBelow(shown.widget->GetObject())) return {};
    return place;
}

bool UITouch::Down(int number, Vec2 position)
{
    Up(number); // the device has missed the release
    UIWidget* widget = Topmost(position);
    UIFinger finger{.number = number, .start = position, .position = position};
    if (widget) finger.pressed = finger.over = widget->GetObject();
    OnTouched()(finger);
    if (Selected() && finger.pressed != Selected()) Select(nullptr);
    if (!widget) return false;
    s_fingers.push_back(finger);
    WithFinger(number, [](UIFinger& touch) { Tell(touch.pressed, OnPress_, true); });
    return true;
}

void UITouch::Move(int number, Vec2 position)
{
    WithFinger(number, [position](UIFinger& finger) {
        finger.movement = position - finger.position;
        finger.position = position;
        if (!finger.isDragging) {
            if (glm::length(position - finger.start) < kDragPixels) return;
            finger.isDragging = true;
            finger.clicks = false;
            finger.movement = position - finger.start;
            finger.dragged = Draggable(finger.pressed.Get());
            Tell(finger.dragged, OnDragStart_);
            Tell(finger.pressed, OnDragOver_, finger.pressed);
        }
        Tell(finger.dragged, OnDrag_, finger.movement);
        UIWidget* below = Topmost(position);
        PassOver(finger, below ? &below->GetObject() : nullptr);
    });
}

void UITouch::Up(int number)
{
    WithFinger(number, [](UIFinger& finger) {
        if (finger.isDragging) {
            Tell(finger.over, OnDrop_, finger.pressed);
            Tell(finger.over, OnDragOut_, finger.pressed);
            Tell(finger.dragged, OnDragEnd_);
        }
        Tell(finger.pressed, OnPress_, false);
        const UIWidget* top = finger.clicks ? Topmost(finger.position) : nullptr; // another widget may cover it now
        if (top && finger.pressed == &top->GetObject()) Tell(finger.pressed, OnClick_);
    });
    s_fingers.remove_if([number](const UIFinger& finger) { return finger.number == number; });
}

bool UITouch::Scroll(Vec2 position, float notches)
{
    UIWidget* widget = Topmost(position);
    return widget && widget->GetObject().SendUp(OnScroll_.Number(), &notches);
}

UIFinger* UITouch::Current() { return s_current; }

bool UITouch::IsPressed(const Object& object)
{
    return std::ranges::any_of(s_fingers,
                               [&](const UIFinger& finger) { return finger.pressed && finger.pressed->IsBelow(object); });
}

Object* UITouch::Selected() { return s_selected.Get(); }

void UITouch::Select(Object* object)
{
    if (s_selected == object) return;
    const Ref<Object> before = std::exchange(s_selected, object);
    Tell(before, OnSelect_, false);
    Tell(s_selected, OnSelect_, true);
}

Event<const UIFinger&>& UITouch::OnTouched()
{
    static Event<const UIFinger&> touched;
    return touched;
}

} // namespace kelmor
