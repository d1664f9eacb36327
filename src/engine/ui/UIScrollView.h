#pragma once

#include "engine/ui/UIButton.h"

namespace kelmor
{

// Scrolls the content of the clipping panel on the same object. Scrolling by d moves the object by d and the clip region by -d,
// so the frame remains in place. Dragging anything in it scrolls, unless that widget can be dragged itself.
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
    bool keepWithin = true;           // moves back if scrolled beyond the content
    bool dragOnlyIfLarger = false;    // content that fits into the frame can't be dragged
    float wheelStep = 120;            // units per notch
    Ref<UISlider> barAcross, barDown; // show the scroll position and change it when dragged

    UIPanel& Frame() const;
    void SetRoom(Vec2 size); // sets the frame's size; the content at its start stays there
    // Scrolls to the start. Content smaller than the frame always stays there.
    void ResetPosition();
    void ScrollBy(Vec2 by);
    // Sets the scroll position: 0 is the start (left, top), 1 the end.
    void SetShare(Vec2 share);
    Vec2 Share() const;
    // Moves the content back into the frame. Returns false if it was already there.
    bool Restrict(bool atOnce);
    void CenterOn(const Object& child, bool atOnce = false);
    void BoundsChanged() { m_boundsKnown = false; }
    virtual Box ContentBounds() const;
    // Preferred height for generated layouts; 0: the default.
    virtual float WantedHeight() const { return 0; }
    bool Fits();        // whether there is nothing to scroll
    bool StopSliding(); // returns false if the player doesn't see it slide after a swipe
    bool IsMoving() const { return m_isDragged || m_momentum != Vec2(0) || Frame().IsGliding(); }

    Event<> onDragStart, onDragEnd, onStopped;

    Box TouchBox() const override { return Frame().FinalClip(); }

protected:
    void Started() override;
    void LateUpdate() override;
    void Move(Vec2 by, bool atOnce); // otherwise it scrolls smoothly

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
    Vec2 Back() const; // movement that brings the content back into the frame
    Vec2 SwipeSpeed() const;
    Box InnerClip() const;

    mutable Box m_bounds;
    mutable bool m_boundsKnown = false;
    bool m_isDragged = false, m_wasMoving = false, m_showsInBars = false;
    Vec2 m_momentum{0}; // in units per second
    struct Swipe
    {
        double begin, end; // in real time; devices can send several positions in a frame, which are added up
        Vec2 way;
    };
    std::vector<Swipe> m_swipes; // the latest movements of the finger
};

// Shows a long list with a few objects. Those that leave the frame on one side are reused on the other side with a new index.
// Derived classes can replace every step.
class UIWrapContent : public Component
{
    COMPONENT(UIWrapContent)

    float itemSize = 100;
    // Indices grow to the right and upwards, so a list that runs down begins at 0 and ends at `lowest`; equal: endless.
    int lowest = 0, highest = 0;
    bool hideOutside = true; // deactivates objects outside the frame

    // Raised when an object gets a new index. The handler must show the content for this index.
    Event<Object&, int> onItem;

    virtual void SortItems();  // in their order among the children, beginning at the start
    virtual void PlaceItems(); // next to each other
    virtual void Wrap();       // called whenever the clip region moves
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
