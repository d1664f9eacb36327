#include "ui/ScreenAdapter.h"

#include "engine/Device.h"
#include "engine/ui/UIPictures.h"
#include "engine/ui/UIScrollView.h"

#include <cmath>
#include <utility>

namespace kelmor
{

void FollowsScreen::Enabled()
{
    On(UIRoot::OnScreenResized(), &FollowsScreen::Fit);
    Fit();
}
void FollowsScreen::Disabled() { Off(UIRoot::OnScreenResized(), &FollowsScreen::Fit); }

void UIAtEdge::Describe(Type<Self>& type) { type.Fields<&Self::fromLeft, &Self::fromRight>(); }

void UIAtEdge::Fit()
{
    const UIRoot* root = UIRoot::Above(GetObject());
    if (!root) return;
    const float half = root->ActiveWidth() / 2;
    Vec3 place = GetObject().LocalPosition();
    place.x = fromLeft > 0 ? fromLeft - half : half - fromRight;
    GetObject().SetLocalPosition(place);
}

void UIOnWide::Describe(Type<Self>& type)
{
    type.Fields<&Self::moved, &Self::grown, &Self::movedBy, &Self::grownBy, &Self::only>();
}

void UIOnWide::Fit()
{
    const UIRoot* root = UIRoot::Above(GetObject());
    if (!root) return;
    const bool isWide = root->ActiveWidth() >= kWide;
    auto* widget = GetObject().Get<UIWidget>();
    if (only && widget) widget->SetAlpha(isWide ? 1 : 0);
    const float beyond = std::max(root->ActiveWidth() - root->ActiveHeight() * 16 / 9, 0.0f);
    const Vec2 move = isWide ? moved + Vec2(movedBy * beyond, 0) : Vec2(0);
    const Vec2 grow = isWide ? grown + Vec2(grownBy * beyond, 0) : Vec2(0);
    if (move == m_moved && grow == m_grown) return;
    const Vec2 more = grow - std::exchange(m_grown, grow);
    GetObject().SetLocalPosition(GetObject().LocalPosition() + Vec3(move - std::exchange(m_moved, move), 0));
    if (auto* list = dynamic_cast<UIScrollView*>(widget))
        list->SetRoom(list->Frame().BaseClip().Size() + more);
    else if (widget)
        widget->SetSize(widget->Size() + more);
}

void UIFitted::Describe(Type<Self>& type) { type.Fields<&Self::margin, &Self::sides>(); }

static Box ShownIn(const Object& object)
{
    Box all;
    if (!object.IsActiveSelf()) return all;
    const auto* widget = object.Get<UIWidget>();
    const auto* list = dynamic_cast<const UIScrollView*>(widget);
    const auto* label = dynamic_cast<const UILabel*>(widget);
    if (list) {
        const float wanted = list->WantedHeight();
        if (wanted > 0) all = list->Frame().BaseClip().Moved(list->Frame().ClipOffset());
        all.bottom = std::max(all.bottom, all.top - wanted);
    } else {
        // Groups and disabled widgets, such as a time left that has passed, show nothing of their own.
        const bool isShown = widget && widget->IsEnabled() && &widget->GetType() != &TypeOf<UIWidget>();
        if (isShown && (!label || !label->GetText().empty())) all = widget->LocalBox();
        if (label && !all.IsEmpty() && label->Look().align == Align::Center) {
            const float free = std::max(all.Width() - label->PrintedSize().x, 0.0f) / 2;
            all.left += free;
            all.right -= free;
        }
        for (const Object* child : object.Children()) all.Include(ShownIn(*child));
    }
    return all.IsEmpty() ? all : all.Moved(Vec2(object.LocalPosition()));
}

void UIFitted::LateUpdate()
{
    auto* card = GetObject().Get<UIWidget>();
    Box all;
    for (const Object* beside : GetObject().Parent()->Children())
        if (beside != &GetObject()) all.Include(ShownIn(*beside));
    if (!card) return;
    card->SetAlpha(all.IsEmpty() ? 0 : 1); // hidden while it has no content
    if (all.IsEmpty()) return;
    card->SetSize({sides > 0 ? all.Width() + 2 * sides : card->Width(), all.Height() + 2 * margin});
    constexpr float kShadow = 3; // below a panel there is more of it
    GetObject().SetLocalPosition({sides > 0 ? all.Center().x : GetObject().LocalPosition().x, all.Center().y - kShadow, 0});
}

void ScreenAdapter::Describe(Type<Self>& type)
{
    type.Fields<&Self::verticalAlign, &Self::relativeHeight, &Self::relativeHMarginMin, &Self::relativeHMarginMax>();
}

void ScreenAdapter::Fit()
{
    auto* widget = GetObject().Get<UIWidget>();
    const UIRoot* root = UIRoot::Above(GetObject());
    if (!widget || !root || root->ActiveWidth() <= 0) return;
    const float width = root->ActiveWidth(), height = root->ActiveHeight(), ratio = width / height;
    const float base = ratio > SCREEN_RATIO_MAX ? SCREEN_RATIO_MAX / ratio : 1;
    const float share = std::clamp((ratio - SCREEN_RATIO_MIN) / (SCREEN_RATIO_MAX - SCREEN_RATIO_MIN), 0.0f, 1.0f);
    const float scale = base / (1 + relativeHMarginMin + (relativeHMarginMax - relativeHMarginMin) * share);
    const float high = std::nearbyint(relativeHeight * width);
    const float room = (height - std::nearbyint(scale * relativeHeight * width)) / 2;
    const float offset = verticalAlign == Top ? room : verticalAlign == Bottom ? -room : std::min(room, 0.0f);
    widget->SetSize({width, high});
    GetObject().SetLocalScale(Vec3(scale));
    GetObject().SetLocalPosition({0, std::nearbyint(offset), GetObject().LocalPosition().z});
}

void StretchBasedOnWidth::Describe(Type<Self>& type)
{
    type.Fields<&Self::container, &Self::relativeSize, &Self::initialSize, &Self::borderPadding>();
}

void StretchBasedOnWidth::Fit()
{
    auto* widget = GetObject().Get<UIWidget>();
    const UIRoot* root = UIRoot::Above(GetObject());
    if (!widget || !root || initialSize.x <= 0) return;
    float width = root->ActiveWidth();
    if (container) {
        const auto* panel = container->Get<UIPanel>();
        const auto* whole = container->Get<UIWidget>();
        if (whole)
            width = whole->Width();
        else if (panel && panel->IsClipping())
            width = panel->FinalClip().Width();
        else if (!panel)
            width = WidgetBounds(*container).Width();
    }
    const Vec2 size = width * relativeSize * Vec2(1, initialSize.y / initialSize.x) - borderPadding;
    widget->SetSize({std::nearbyint(size.x), std::nearbyint(size.y)});
}

void UIScaleBasedOnWidth::Describe(Type<Self>& type) { type.Fields<&Self::screenWidth, &Self::initialSize>(); }

void UIScaleBasedOnWidth::Fit()
{
    const UIRoot* root = UIRoot::Above(GetObject());
    if (!root || screenWidth <= 0 || initialSize.x <= 0) return;
    const float x = root->ActiveWidth() / static_cast<float>(screenWidth);
    GetObject().SetLocalScale({x, initialSize.y * x / initialSize.x, GetObject().LocalScale().z});
}

PlatformFloat::operator float() const
{
    const DeviceFacts& screen = Device::Facts();
    const double inches = std::hypot(screen.screenWidth, screen.screenHeight) / std::max(screen.dotsPerInch, 1.0);
    if (ranges.size() == values.size())
        for (std::size_t i = 0; i < ranges.size(); ++i)
            if (ranges[i].InRange(static_cast<float>(inches))) return values[i];
    return value;
}

} // namespace kelmor
