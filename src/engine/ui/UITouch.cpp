#include "engine/ui/UITouch.h"

#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Guard.h"
#include "engine/Handles.h"
#include "engine/ui/UIBackButton.h"
#include "engine/ui/UIScrollView.h"
#include "engine/ui/UITrigger.h"
#include "engine/ui/UIUntouchable.h"
#include "engine/ui/UIView.h"

#include <glm/geometric.hpp>
#include <list>

namespace kelmor
{
namespace
{
constexpr double kNew = 0.5, kNewBack = 0.25; // in seconds of real time
constexpr double kHasty = 1;                  // the same; a player who pauses for longer between two touches isn't hasty
constexpr float kSamePlace = 1 / 18.0f;       // of the screen's height
constexpr float kThumb = 1 / 26.0f;           // the same; how far a thumb misses or rolls
constexpr float kLow = 1 / 54.0f;             // the same; how far below its aim a thumb lands
constexpr float kLarge = 1 / 5.0f;            // of the screen's area

std::list<UIFinger> s_fingers;
UIFinger* s_current = nullptr;
Ref<Object> s_selected;

// A touched object, or the world if there is none. An object that has been destroyed isn't the world.
struct Target
{
    Target(Object* object = nullptr) : object(object), isWorld(!object) {}
    bool operator==(const Object* other) const { return isWorld ? !other : other && object == other; }
    Ref<Object> object;
    bool isWorld;
};

struct LastTap
{
    Vec2 position{-1e6f};         // none yet: far from the screen
    std::optional<Target> target; // empty once something else could be tapped at this position
    bool wasHidden = false;
    bool isBack = false;
    Target now;           // what is at this position now
    double since = -kNew; // when its first picture was complete
    bool isDrawn = true;  // false in the frame in which it has appeared
};
LastTap s_last;
double s_touched = -kHasty; // when the last touch began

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
    for (const Object* object = &widget.GetObject(); object; object = object->Parent()) {
        if (object->Get<UIUntouchable>()) return false;
        if (const auto* panel = object->Get<UIPanel>(); panel && panel->IsClipping() && !holds(*object, panel->FinalClip()))
            return false;
    }
    return true;
}

float ScreenHeight() { return static_cast<float>(Device::Facts().screenHeight); }

Object* ObjectAt(Vec2 position)
{
    const UIWidget* widget = UITouch::Topmost(position);
    return widget ? &widget->GetObject() : nullptr;
}

// Whether the object leads back or closes something.
bool IsBack(const Object* object)
{
    if (!object) return false;
    const auto* back = object->Get<UIBackButton>();
    const auto* button = object->Get<UIButton>();
    return (back && back->IsEnabled()) || (button && button->GetText() == "×"); // some dialogs take the back key themselves
}

bool CanDrag(const Component& component)
{
    const auto* trigger = dynamic_cast<const UITrigger*>(&component);
    return trigger ? trigger->onDrag.HasHandlers() : Handles(component, OnDrag_);
}

bool CanTap(const Object* object)
{
    return object && std::ranges::any_of(object->Components(), [](const Component* component) {
               const auto* trigger = dynamic_cast<const UITrigger*>(component);
               return trigger ? trigger->onClick.HasHandlers() : Handles(*component, OnClick_);
           });
}

// Whether touching the object does more than to scroll a list.
bool HasUse(const Object& object)
{
    return CanTap(&object) || std::ranges::any_of(object.Components(), [](const Component* component) {
               return !dynamic_cast<const UIScrollView*>(component) && (CanDrag(*component) || Handles(*component, OnPress_));
           });
}

// Whether the widget fills a large part of the screen, so that no touch misses it.
bool IsLarge(const UIWidget& widget)
{
    const Vec2 size = UIView::VisibleBox(widget).Size(), screen = UIRoot::Above(widget.GetObject())->ScreenBox().Size();
    return size.x * size.y >= screen.x * screen.y * kLarge;
}

// The object under a finger, the one that the touch is meant for, and a position on that one. Null: the world.
struct Aim
{
    Object *below, *meant;
    Vec2 place;
};

Aim AimAt(Vec2 position)
{
    const UIWidget* below = UITouch::Topmost(position);
    Object* object = below ? &below->GetObject() : nullptr;
    Aim aim{object, object, position};
    const bool hasUse = !object || HasUse(*object);
    if (object && hasUse && !IsLarge(*below)) return aim;
    const Vec2 aimed = position + Vec2(0, ScreenHeight() * kLow);
    float least = ScreenHeight() * kThumb;
    for (const UIView::Shown& shown : UIView::All()) {
        Object& other = shown.widget->GetObject();
        if (!CanTap(&other) || IsLarge(*shown.widget) || (hasUse && !IsBack(&other))) continue;
        constexpr float kEdge = 2; // units; a position exactly at the edge may miss the widget
        const Box seen = UIView::VisibleBox(*shown.widget).Grown(-kEdge);
        if (seen.IsEmpty()) continue;
        const Vec2 point = shown.root->FromScreen(aimed);
        const Vec2 place = shown.root->ToScreen(glm::clamp(point, Vec2(seen.left, seen.bottom), Vec2(seen.right, seen.top)));
        const float away = glm::distance(place, aimed);
        if (away >= least || ObjectAt(place) != &other) continue;
        least = away;
        aim = {object, &other, place};
    }
    return aim;
}

void WatchLastTap()
{
    Object* now = ObjectAt(s_last.position);
    const bool isNew = s_last.now != now;
    // A page's first picture can take long. The player sees it when the next frame begins.
    if (isNew || (!s_last.isDrawn && Clock::Real() > s_last.since)) {
        s_last.since = Clock::Real();
        s_last.isDrawn = !isNew;
    }
    if (!isNew) return;
    s_last.now = now;
    s_last.wasHidden = true;
    if (s_last.target && *s_last.target != now && (!now || CanTap(now))) s_last.target.reset();
}

bool TakesTap(Vec2 position, const Object* meant)
{
    if (glm::distance(position, s_last.position) > ScreenHeight() * kSamePlace) return true;
    WatchLastTap();
    const double now = Clock::Real(), pause = s_last.isBack && IsBack(meant) ? kNewBack : kNew;
    const bool isKnown = s_last.target && *s_last.target == meant && (!s_last.wasHidden || now - s_touched >= kHasty);
    return isKnown || now - s_last.since >= pause;
}

// A list that has nothing to scroll leaves the drag to what is around it.
Object* Draggable(Object* object)
{
    Object* shortList = nullptr;
    for (; object; object = object->Parent())
        for (Component* component : object->Components()) {
            if (!CanDrag(*component)) continue;
            auto* list = dynamic_cast<UIScrollView*>(component);
            if (!list || !list->Fits()) return object;
            if (!shortList) shortList = object;
        }
    return shortList;
}

// How far the finger has to move before the touch is a drag. Null for both objects: the world.
float DragBegins(const Object* pressed, const Object* dragged)
{
    auto* list = dragged ? dragged->Get<UIScrollView>() : nullptr;
    const bool isEarly = list ? pressed->IsBelow(*dragged) && !list->Fits() : pressed && pressed == dragged;
    return isEarly ? UITouch::DragPixels() : UITouch::RollPixels();
}

// Stops the lists around the object that still slide after a swipe. Returns false if there are none.
bool StopLists(const Object* object)
{
    bool stops = false;
    for (; object; object = object->Parent()) {
        auto* list = object->Get<UIScrollView>();
        stops |= list && list->StopSliding();
    }
    return stops;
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
    Engine::AddToFrame(FrameStep::Input, &WatchLastTap);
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

bool UITouch::TakesTap(Vec2 position) { return kelmor::TakesTap(position, AimAt(position).meant); }

void UITouch::Renew()
{
    s_last.target.reset();
    s_last.since = Clock::Real();
    s_last.isDrawn = false;
}

bool UITouch::Down(int number, Vec2 position)
{
    Up(number, false); // the device has missed the release
    const Aim aim = AimAt(position);
    UIFinger finger{.number = number, .start = position, .position = position};
    finger.pressed = aim.meant;
    finger.place = aim.place;
    finger.over = aim.below;
    finger.inWorld = !aim.below;
    finger.clicks = !StopLists(aim.below) && kelmor::TakesTap(position, aim.meant);
    s_touched = Clock::Real();
    OnTouched()(finger);
    if (Selected() && finger.pressed != Selected()) Select(nullptr);
    s_fingers.push_back(finger);
    WithFinger(number, [](UIFinger& touch) { Tell(touch.pressed, OnPress_, true); });
    return aim.meant;
}

void UITouch::Move(int number, Vec2 position)
{
    WithFinger(number, [position](UIFinger& finger) {
        finger.movement = position - finger.position;
        finger.position = position;
        if (!finger.isDragging) {
            const float way = glm::distance(position, finger.start);
            if (way < DragPixels()) return;
            Object* dragged = finger.pressed ? Draggable(finger.over.Get()) : nullptr; // null if it was hidden
            if (way < DragBegins(finger.pressed.Get(), dragged)) return;
            finger.isDragging = true;
            finger.clicks = false;
            finger.movement = position - finger.start;
            finger.dragged = dragged;
            if (finger.pressed && finger.pressed != finger.over)
                Tell(std::exchange(finger.pressed, finger.over), OnPress_, false);
            if (finger.dragged || finger.inWorld) s_last = {}; // what the drag brings to the place of the last tap isn't new
            Tell(finger.dragged, OnDragStart_);
            Tell(finger.pressed, OnDragOver_, finger.pressed);
        }
        Tell(finger.dragged, OnDrag_, finger.movement);
        if (!finger.inWorld) PassOver(finger, ObjectAt(position));
    });
}

bool UITouch::Up(int number, bool mayTap)
{
    bool isTap = false;
    WithFinger(number, [&](UIFinger& finger) {
        if (finger.isDragging) {
            if (mayTap) Tell(finger.over, OnDrop_, finger.pressed);
            Tell(finger.over, OnDragOut_, finger.pressed);
            Tell(finger.dragged, OnDragEnd_);
        }
        Tell(finger.pressed, OnPress_, false);
        Object* top = ObjectAt(finger.place); // another widget may cover it now
        isTap = mayTap && finger.clicks && finger.pressed == top;
        if (!isTap) return;
        s_last = {.position = finger.place, .target = top, .isBack = IsBack(top), .now = top};
        if (CanTap(top)) OnTapped()(*top);
        Tell(finger.pressed, OnClick_);
    });
    s_fingers.remove_if([number](const UIFinger& finger) { return finger.number == number; });
    return isTap;
}

bool UITouch::Scroll(Vec2 position, float notches)
{
    s_last = {}; // what the wheel brings to the place of the last tap isn't new
    UIWidget* widget = Topmost(position);
    return widget && widget->GetObject().SendUp(OnScroll_.Number(), &notches);
}

UIFinger* UITouch::Current() { return s_current; }

bool UITouch::IsPressed(const Object& object)
{
    return std::ranges::any_of(s_fingers,
                               [&](const UIFinger& finger) { return finger.pressed && finger.pressed->IsBelow(object); });
}

float UITouch::DragPixels() { return std::max(10.0f, ScreenHeight() / 60); }
float UITouch::RollPixels() { return std::max(DragPixels(), ScreenHeight() * kThumb); }

void UITouch::Reset()
{
    s_fingers.clear();
    s_last = {};
    s_touched = -kHasty;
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

Event<const Object&>& UITouch::OnTapped()
{
    static Event<const Object&> tapped;
    return tapped;
}

} // namespace kelmor
