#include "engine/ui/UIScrollView.h"

#include "engine/Engine.h"
#include "engine/ui/UIView.h"

#include <cmath>
#include <glm/geometric.hpp>

namespace kelmor
{
namespace
{
constexpr float kGlide = 13;          // speed of moving back into the frame
constexpr float kDecay = 4.5f;        // of the momentum, per second
constexpr float kStandstill = 8;      // in units per second
constexpr float kSeen = 60;           // the same; a slower list seems to stand still
constexpr float kFade = 44;           // width of the faded edge in units
constexpr double kLongestFrame = 0.1; // in seconds; after a longer frame, the content doesn't keep moving
constexpr double kSwipe = 0.1;        // in seconds; how much of a finger's way determines the momentum
} // namespace

void UIScrollView::Describe(Type<Self>& type)
{
    type.Fields<&Self::movement, &Self::effect, &Self::keepWithin, &Self::dragOnlyIfLarger, &Self::wheelStep>();
    type.On(OnPress_, &Self::Press);
    type.On(OnDragStart_, &Self::DragStart);
    type.On(OnDrag_, &Self::Drag);
    type.On(OnDragEnd_, &Self::DragEnd);
    type.On(OnScroll_, &Self::Wheel);
}

UIScrollView::UIScrollView()
{
    SetTouchable(true);
    SetSize(Vec2(0));
    SetDepth(-1000); // behind the content
}

UIPanel& UIScrollView::Frame() const { return GetObject().GetOrAdd<UIPanel>(); }

void UIScrollView::SetRoom(Vec2 size)
{
    const Vec2 grows = size - Frame().BaseClip().Size();
    Frame().SetClip(Box::Around(Vec2(0), size));
    ScrollBy(Allowed(grows * Vec2(-0.5f, 0.5f)));
}

void UIScrollView::Started()
{
    for (UISlider* bar : {barAcross.Get(), barDown.Get()})
        if (bar) On(bar->onChanged, &Self::BarMoved);
    ShowInBars();
}

Box UIScrollView::ContentBounds() const
{
    if (!m_boundsKnown) {
        m_bounds = WidgetBounds(GetObject());
        m_boundsKnown = true;
    }
    return m_bounds;
}

Box UIScrollView::InnerClip() const
{
    Box clip = Frame().FinalClip();
    const Vec2 softness = Frame().Softness();
    return {clip.left + softness.x, clip.bottom + softness.y, clip.right - softness.x, clip.top - softness.y};
}

Vec2 UIScrollView::Allowed(Vec2 by) const
{
    if (movement == Movement::Horizontal) by.y = 0;
    if (movement == Movement::Vertical) by.x = 0;
    return by;
}

Vec2 UIScrollView::Back() const
{
    const Box content = ContentBounds(), clip = InnerClip();
    if (content.IsEmpty()) return Vec2(0);
    Vec2 back{0};
    if (content.Width() <= clip.Width() || content.left > clip.left)
        back.x = clip.left - content.left;
    else if (content.right < clip.right)
        back.x = clip.right - content.right;
    if (content.Height() <= clip.Height() || content.top < clip.top)
        back.y = clip.top - content.top;
    else if (content.bottom > clip.bottom)
        back.y = clip.bottom - content.bottom;
    return Allowed(back);
}

void UIScrollView::ScrollBy(Vec2 by)
{
    if (by == Vec2(0)) return;
    GetObject().SetLocalPosition(GetObject().LocalPosition() + Vec3(by, 0));
    Frame().SetClipOffset(Frame().ClipOffset() - by);
    ShowInBars();
}

void UIScrollView::ResetPosition()
{
    Frame().StopGliding();
    m_momentum = Vec2(0);
    BoundsChanged();
    SetShare(Vec2(0));
}

void UIScrollView::SetShare(Vec2 share)
{
    const Box content = ContentBounds(), clip = InnerClip();
    if (content.IsEmpty() || !Frame().IsClipping()) return; // SetRoom scrolls to the start later
    const Vec2 room = glm::max(content.Size() - clip.Size(), Vec2(0));
    const Vec2 start{clip.left - content.left, clip.top - content.top};
    ScrollBy(Allowed(start + Vec2(-room.x, room.y) * glm::clamp(share, Vec2(0), Vec2(1))));
}

Vec2 UIScrollView::Share() const
{
    const Box content = ContentBounds(), clip = InnerClip();
    const Vec2 room = content.Size() - clip.Size();
    return {room.x > 0 ? std::clamp((clip.left - content.left) / room.x, 0.0f, 1.0f) : 0,
            room.y > 0 ? std::clamp((content.top - clip.top) / room.y, 0.0f, 1.0f) : 0};
}

bool UIScrollView::Restrict(bool atOnce)
{
    const Vec2 back = Back();
    if (glm::length(back) < 0.5f) return false;
    if (atOnce)
        ScrollBy(back);
    else
        Frame().Glide(GetObject().LocalPosition() + Vec3(back, 0), kGlide);
    return true;
}

void UIScrollView::CenterOn(const Object& child, bool atOnce)
{
    Move(Allowed(InnerClip().Center() - WidgetBounds(child, GetObject()).Center()), atOnce);
}

void UIScrollView::Move(Vec2 by, bool atOnce)
{
    m_momentum = Vec2(0);
    if (atOnce)
        ScrollBy(by);
    else
        Frame().Glide(GetObject().LocalPosition() + Vec3(by, 0), kGlide);
}

// ---- touches and the mouse wheel

void UIScrollView::Press(bool down)
{
    if (!down) return;
    m_momentum = Vec2(0);
    Frame().StopGliding();
}

bool UIScrollView::StopSliding() { return glm::length(std::exchange(m_momentum, {})) > kSeen; }

bool UIScrollView::Fits()
{
    BoundsChanged();
    const Box content = ContentBounds(), clip = InnerClip();
    return (movement == Movement::Vertical || content.Width() <= clip.Width()) &&
           (movement == Movement::Horizontal || content.Height() <= clip.Height());
}

void UIScrollView::DragStart()
{
    if (Fits() && dragOnlyIfLarger) return;
    Press(true);
    m_swipes.clear();
    m_isDragged = true;
    onDragStart();
}

void UIScrollView::Drag(const Vec2& pixels)
{
    const UIRoot* root = UIRoot::Above(GetObject());
    if (!m_isDragged || !root) return;
    Vec2 by = Allowed(pixels * root->UnitsPerPixel());
    // Beyond the end, the content moves at half speed.
    if (keepWithin && effect == Effect::SpringBack && glm::length(Back()) > 0.5f) by *= 0.5f;
    ScrollBy(by);
    if (keepWithin && effect != Effect::SpringBack) Restrict(true);
    const double now = Clock::Real();
    if (m_swipes.empty() || m_swipes.back().end != now) {
        std::erase_if(m_swipes, [now](const Swipe& swipe) { return now - swipe.end > 1; });
        m_swipes.push_back({now - Clock::RealFrame(), now, Vec2(0)});
    }
    m_swipes.back().way += by;
}

// Returns the finger's speed in units per second. It is 0 if the finger has stopped before it was lifted.
Vec2 UIScrollView::SwipeSpeed() const
{
    const double now = Clock::Real(), since = now - std::max(kSwipe, 1.5 * Clock::RealFrame());
    const auto first = std::ranges::find_if(m_swipes, [since](const Swipe& swipe) { return swipe.end > since; });
    if (first == m_swipes.end()) return Vec2(0);
    Vec2 way{0};
    for (auto swipe = first; swipe != m_swipes.end(); ++swipe) way += swipe->way;
    return way / static_cast<float>(std::max(now - first->begin, 1.0 / 240));
}

void UIScrollView::DragEnd()
{
    if (!m_isDragged) return;
    m_isDragged = false;
    m_momentum = effect == Effect::Stop ? Vec2(0) : SwipeSpeed();
    if (keepWithin && Restrict(effect != Effect::SpringBack)) m_momentum = Vec2(0);
    onDragEnd();
}

void UIScrollView::Wheel(const float& notches)
{
    if (Fits()) return;
    const float by = notches * wheelStep;
    Press(true); // the wheel takes precedence over a movement
    ScrollBy(movement == Movement::Horizontal ? Vec2(by, 0) : Vec2(0, -by));
    Restrict(true);
}

void UIScrollView::LateUpdate()
{
    if (!m_isDragged && m_momentum != Vec2(0)) {
        const auto frame = static_cast<float>(std::min(Clock::RealFrame(), kLongestFrame));
        ScrollBy(m_momentum * frame);
        m_momentum *= std::exp(-kDecay * frame);
        if (glm::length(m_momentum) < kStandstill || (keepWithin && Restrict(effect != Effect::SpringBack)))
            m_momentum = Vec2(0);
    }
    FadeEdges();
    const bool moves = IsMoving();
    if (m_wasMoving && !moves) onStopped();
    m_wasMoving = moves;
}

void UIScrollView::FadeEdges()
{
    if (!Frame().IsClipping()) return;
    const Box content = ContentBounds(), clip = Frame().FinalClip();
    const Vec2 before{clip.left - content.left, clip.bottom - content.bottom};
    const Vec2 after{content.right - clip.right, content.top - clip.top};
    const bool isAcross = movement != Movement::Vertical, isDown = movement != Movement::Horizontal;
    Frame().SetFade(glm::clamp(Vec4(before, after), 0.0f, kFade) * Vec4(isAcross, isDown, isAcross, isDown));
}

// ---- scroll bars

void UIScrollView::BarMoved()
{
    if (m_showsInBars) return;
    const Vec2 share = Share();
    SetShare({barAcross ? barAcross->Value() : share.x, barDown ? barDown->Value() : share.y});
}

void UIScrollView::ShowInBars()
{
    if (!barAcross && !barDown) return;
    m_showsInBars = true;
    const Vec2 share = Share();
    if (barAcross) barAcross->SetSilently(share.x);
    if (barDown) barDown->SetSilently(share.y);
    m_showsInBars = false;
}

// ---- long lists

void UIWrapContent::Describe(Type<Self>& type)
{
    type.Fields<&Self::itemSize, &Self::lowest, &Self::highest, &Self::hideOutside>();
}

void UIWrapContent::Started()
{
    m_view = GetObject().GetAbove<UIScrollView>(true);
    SortItems();
    PlaceItems();
    if (!m_view) return;
    On(m_view->Frame().onClipMove, &Self::Wrap);
    Wrap();
}

bool UIWrapContent::IsHorizontal() const { return m_view && m_view->movement == UIScrollView::Movement::Horizontal; }
int UIWrapContent::IndexAt(float place) const { return static_cast<int>(std::lround(place / itemSize)); }

void UIWrapContent::SortItems()
{
    m_items.clear();
    for (Object* child : GetObject().Children())
        if (!child->IsDestroying()) m_items.emplace_back(child);
}

void UIWrapContent::PlaceItems()
{
    for (std::size_t i = 0; i < m_items.size(); ++i) {
        const float place = static_cast<float>(i) * itemSize;
        m_items[i]->SetLocalPosition(IsHorizontal() ? Vec3(place, 0, 0) : Vec3(0, -place, 0));
    }
    UpdateAll();
}

void UIWrapContent::UpdateAll()
{
    for (const Ref<Object>& item : m_items) {
        if (!item) continue;
        const int index = IndexAt(IsHorizontal() ? item->LocalPosition().x : item->LocalPosition().y);
        if (IsInList(index)) UpdateItem(*item, index);
    }
}

void UIWrapContent::Wrap()
{
    if (!m_view || m_items.empty()) return;
    const bool across = IsHorizontal();
    const Matrix toList = glm::inverse(GetObject().ToWorld()) * m_view->GetObject().ToWorld();
    const Box frame = m_view->Frame().FinalClip().Through(toList);
    const float middle = across ? frame.Center().x : frame.Center().y;
    const float half = (across ? frame.Width() : frame.Height()) / 2 + itemSize;
    const float round = itemSize * static_cast<float>(m_items.size());

    for (const Ref<Object>& item : m_items) {
        if (!item) continue;
        Vec3 position = item->LocalPosition();
        float& place = across ? position.x : position.y;
        // Finds the valid position of this object that is nearest to the centre, even after a jump over many screens.
        const float wanted = place - std::round((place - middle) / round) * round;
        if (wanted != place && IsInList(IndexAt(wanted))) {
            place = wanted;
            item->SetLocalPosition(position);
            UpdateItem(*item, IndexAt(place));
        }
        if (hideOutside && !UITouch::IsPressed(*item)) // hiding a pressed object would end the drag
            item->SetActive(std::abs(place - middle) <= half && IsInList(IndexAt(place)));
    }
    m_view->BoundsChanged();
}

} // namespace kelmor
