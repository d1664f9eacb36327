#include "engine/ui/UIDialogCard.h"

#include "engine/Handles.h"
#include "engine/draw/Theme.h"
#include "engine/ui/UIArrangement.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UISilentTap.h"

namespace kelmor
{
namespace
{
// The dimmed background of a dialog.
class UIDim : public UISurface
{
    COMPONENT(UIDim)
    UIDim()
    {
        surface = theme::Surface::Dim;
        SetTouchable(true);
    }

protected:
    void Created() override
    {
        if (!IsHeard()) GetObject().GetOrAdd<UISilentTap>();
    }

private:
    bool IsHeard() const // whether a tap closes the dialog
    {
        for (const Object* object = &GetObject(); object; object = object->Parent())
            if (Handles(*object, OnTapOutside_)) return true;
        return false;
    }
    void Tap() { SendUp(OnTapOutside_); }
};
void UIDim::Describe(Type<Self>& type) { type.On(OnClick_, &Self::Tap); }
} // namespace

UIWidget& OwnWidget(Object& parent, const char* name, const TypeInfo& type, int depth)
{
    Object* object = parent.Child(name);
    if (!object) object = &Object::Make(name, &parent);
    auto* widget = object->Get<UIWidget>();
    if (!widget) widget = static_cast<UIWidget*>(&object->Add(type));
    widget->SetDepth(depth);
    return *widget;
}

void DimBehind(Object& dialog)
{
    constexpr int kDepth = -101;
    const UIRoot* root = UIRoot::Above(dialog);
    if (!root) return;
    UIWidget& dim = OwnWidget(dialog, "dim", TypeOf<UIDim>(), kDepth);
    // Larger than the window, because the dialog may still be moving in.
    dim.SetSize(Vec2(root->ActiveWidth(), root->ActiveHeight()) + Vec2(4 * theme::kMargin));
    dim.GetObject().SetLocalPosition(-dialog.LocalPosition());
}

float DialogHead::Arrange(Object& dialog, float width, const Put& put) const
{
    constexpr float kMiddle = 50;            // of title and buttons, below the upper edge; for buttons also from the side
    constexpr float kCorner = theme::kThumb; // side length of a button
    constexpr float kLine = 94, kLineHeight = 16, kLineShare = 0.7f, kMargin = 44;
    constexpr int kTitleDepth = 4, kCornerDepth = 10;
    float room = width - 2 * (kMiddle - kCorner / 2);
    for (std::size_t i = 0; i < corners.size(); ++i) {
        corners[i]->SetSize(Vec2(kCorner));
        corners[i]->SetDepth(kCornerDepth);
        put(corners[i]->GetObject(), {(width / 2 - kMiddle) * (i == 0 ? 1.0f : -1.0f), -kMiddle});
        if (i == 0) room -= 2 * (kCorner + theme::kGap); // on both sides, so that the title remains in the middle
    }
    if (!title) return kMiddle + kCorner / 2 + theme::kGap;
    TextLook look = title->Look();
    look.size = theme::kTitleSize;
    look.title = true;
    if (look.color == theme::kText) look.color = theme::kGold; // unless the dialog has chosen another colour
    look.align = Align::Center;
    title->SetLook(look);
    title->SetSize({room, kCorner});
    title->SetDepth(kTitleDepth);
    put(title->GetObject(), {0, -kMiddle});
    auto& line = static_cast<UISurface&>(OwnWidget(dialog, "thread", TypeOf<UISurface>(), 1));
    line.surface = theme::Surface::Thread;
    line.SetSize({(width - 2 * kMargin) * kLineShare, kLineHeight});
    put(line.GetObject(), {0, -kLine});
    return kLine + kLineHeight / 2 + 2 * theme::kGap;
}

void UIDialogCard::Describe(Type<Self>& type) { type.Fields<&Self::title, &Self::close>(); }

void UIDialogCard::Enabled()
{
    UISurface::Enabled();
    On(UIRoot::OnScreenResized(), &Self::ArrangeLater);
    ArrangeLater();
}

void UIDialogCard::Disabled()
{
    UISurface::Disabled();
    Off(UIRoot::OnScreenResized(), &Self::ArrangeLater);
}

void UIDialogCard::ArrangeLater()
{
    if (!std::exchange(m_isAsked, true)) UIView::BeforeDrawing(*this, &Self::Arrange);
}

void UIDialogCard::Arrange()
{
    m_isAsked = false;
    Object* dialog = GetObject().Parent();
    if (!dialog || !IsActive()) return;
    DimBehind(*dialog);
    if (close) {
        close->SetText("×");
        close->GuessRole(ButtonRole::Quiet);
    }
    const Vec3 top = GetObject().LocalPosition() + Vec3(0, Height() / 2, 0);
    const DialogHead head{title.Get(), close ? std::vector{close.Get()} : std::vector<UIButton*>()};
    head.Arrange(*dialog, Width(), [&top](Object& part, Vec2 place) { part.SetLocalPosition(top + Vec3(place, 0)); });
}

} // namespace kelmor
