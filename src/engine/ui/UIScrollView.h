#pragma once

#include "engine/ui/UIButton.h"

namespace kelmor
{

// Stands beside a clipping panel. Scrolling by d moves this object by d and the panel's clip region by -d, so that the
// frame stands still. Whatever is touched in it scrolls it, unless that can be dragged itself.
class UIScrollView : public UIWidget
{
    COMPONENT(UIScrollView)
    UIScrollView();

    enum class Movement
    {
        Horizontal,
        Vertical,
        Both
    };
    Movement movement = Movement::Vertical;
    enum class Effect
    {
        Stop,
        Momentum,
        SpringBack
    };
    Effect effect = Effect::SpringBack;
    bool keepWithin = true;           // springs back to its content
    bool dragOnlyIfLarger = false;    // content that fits isn't dragged
    float wheelStep = 120;            // units a notch
    Ref<UISlider> barAcross, barDown; // move with the view, and move it

    UIPanel& Frame() const;
    void SetRoom(Vec2 size); // the frame's; what is seen at its start stays there
    // Content smaller than the view stays at its start.
    void ResetPosition();
    void ScrollBy(Vec2 by);
    // 0 at the start (left, top), 1 at the end.
    void SetShare(Vec2 share);
    Vec2 Share() const;
    // Brings the content back into the frame, at once or gliding; false if it was there.
    bool Restrict(bool atOnce);
    void CenterOn(const Object& child, bool atOnce = false);
    void BoundsChanged() { m_boundsKnown = false; }
    virtual Box ContentBounds() const;
    // How high it would like to be where it may choose; 0: as high as usual.
    virtual float WantedHeight() const { return 0; }
    bool IsMoving() const { return m_isDragged || m_momentum != Vec2(0) || Frame().IsGliding(); }

    Event<> onDragStart, onDragEnd, onStopped;

    Box TouchBox() const override { return Frame().FinalClip(); }

protected:
    void Started() override;
    void LateUpdate() override;
    void Move(Vec2 by, bool atOnce); // else it glides there

private:
    void Press(bool down);
    void DragStart();
    void Drag(const Vec2& pixels);
    void DragEnd();
    void Wheel(const float& notches);
    void BarMoved();
    void ShowInBars();
    void FadeEdges();
    Vec2 Allowed(Vec2 by) const;
    Vec2 Back() const; // how the content has to move to lie in the frame
    Box InnerClip() const;

    mutable Box m_bounds;
    mutable bool m_boundsKnown = false;
    bool m_isDragged = false, m_wasMoving = false, m_showsInBars = false;
    Vec2 m_momentum{0}; // units a second
};

// A few objects that serve a long list: those that leave the frame on one side come in on the other, with another
// index. The base of the long lists; every step can be replaced.
class UIWrapContent : public Component
{
    COMPONENT(UIWrapContent)

    float itemSize = 100;
    int lowest = 0, highest = 0; // real indices: growing to the right and up, so a list goes down from 0. Equal: endless
    bool hideOutside = true;     // objects out of the frame are deactivated

    // An object has taken a place: show in it what belongs to the real index.
    Event<Object&, int> onItem;

    virtual void SortItems();  // by their order among the children, from the start
    virtual void PlaceItems(); // one beside the other
    virtual void Wrap();       // at every move of the clip region
    virtual void UpdateItem(Object& item, int index) { onItem(item, index); }
    void UpdateAll();

protected:
    void Started() override;
    UIScrollView* View() const { return m_view.Get(); }
    bool IsHorizontal() const;
    int IndexAt(float place) const;

    std::vector<Ref<Object>> m_items;

private:
    bool IsInList(int index) const { return lowest == highest || (index >= lowest && index <= highest); }
    Ref<UIScrollView> m_view;
};

} // namespace kelmor
