#include "engine/ui/UIFlaws.h"

#include "engine/Handles.h"
#include "engine/draw/Markup.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIFollow.h"
#include "engine/ui/UIPainter.h"
#include "engine/ui/UIPictures.h"
#include "engine/ui/UIScrollView.h"
#include "engine/ui/UITouch.h"

#include <fmt/format.h>
#include <regex>

namespace kelmor
{
namespace
{
constexpr float kNearly = 0.5f; // tolerance for rounding
constexpr float kTouching = 5;  // letters may touch slightly
constexpr float kStep = 3;      // distance between the tested points

struct Written
{
    std::string text;
    Box place;
    bool isInWorld; // follows an object in the world, so texts and buttons in front of the world may cover it
};

bool Meet(const Box& one, const Box& other)
{
    const Box common = one.Common(other);
    return common.Width() > kTouching && common.Height() > kTouching;
}

std::string PathOf(const Object& object)
{
    const Object* parent = object.Parent();
    if (!parent || !parent->Parent() || parent->Get<UIRoot>()) return object.Name();
    return PathOf(*parent) + "/" + object.Name();
}

// Returns how much a list cuts off in the direction in which it can't be scrolled.
float CutByList(const Object& object, const Box& whole, const Box& seen)
{
    for (const Object* above = object.Parent(); above; above = above->Parent())
        if (const auto* list = above->Get<UIScrollView>()) {
            if (list->movement == UIScrollView::Movement::Vertical) return whole.Width() - seen.Width();
            return list->movement == UIScrollView::Movement::Horizontal ? whole.Height() - seen.Height() : 0;
        }
    return 0;
}

bool IsInList(const Object* object)
{
    for (; object; object = object->Parent())
        if (const auto* panel = object->Get<UIPanel>(); panel && panel->IsClipping()) return true;
    return false;
}

// Returns the width and height of the area that can be touched, measured through its centre. 0: it can't be touched.
Vec2 Reach(const UIView::Shown& shown)
{
    const std::optional<Vec2> middle = UITouch::PlaceOf(shown);
    if (!middle) return Vec2(0);
    const auto reach = [&](Vec2 way) {
        float far = 0;
        for (; far < theme::kThumb; far += kStep) {
            const UIWidget* top = UITouch::Topmost(*middle + way * (far + kStep) / shown.root->UnitsPerPixel());
            if (!top || !top->GetObject().IsBelow(shown.widget->GetObject())) break;
        }
        return far;
    };
    return {reach({1, 0}) + reach({-1, 0}), reach({0, 1}) + reach({0, -1})};
}

// Returns the first widget that isn't behind a dialog.
std::size_t FirstInPlay(const std::vector<UIView::Shown>& all)
{
    for (std::size_t place = all.size(); place-- > 0;) {
        const auto* surface = dynamic_cast<const UISurface*>(all[place].widget);
        if (!surface || surface->surface > theme::Surface::Dim || surface->FinalAlpha() < 0.5f) continue;
        if (surface->Height() >= all[place].root->ActiveHeight() && surface->Width() >= all[place].root->ActiveWidth())
            return place;
    }
    return 0;
}
} // namespace

std::vector<std::string> FindFlaws()
{
    static const std::regex key{R"(<[A-Z][A-Z0-9_]*(/[A-Z0-9_]+)*>|\{[0-9]*\})"};
    std::vector<std::string> flaws;
    std::vector<Written> texts;
    const auto& all = UIView::All();
    const auto tell = [&](const Object& object, std::string what) { flaws.push_back(PathOf(object) + ": " + std::move(what)); };
    for (std::size_t order = FirstInPlay(all); order < all.size(); ++order) {
        const UIView::Shown& shown = all[order];
        const UIWidget& widget = *shown.widget;
        const Object& object = widget.GetObject();
        const Box seen = UIView::VisibleBox(widget);
        const Matrix toRoot = glm::inverse(shown.root->GetObject().ToWorld()) * object.ToWorld();
        if (widget.IsTouchable() && widget.Size() == Vec2(0)) { // invisible, and only blocks touches during a tutorial
            const Box taken = widget.TouchBox().Through(toRoot);
            std::erase_if(texts, [&](const Written& below) { return Meet(below.place, taken); });
        }
        if (!shown.root->IsDrawn() || widget.FinalAlpha() < 0.1f || seen.Width() <= 0 || seen.Height() <= 0) continue;
        const float scale = glm::length(Vec2(toRoot[0]));
        const bool isInList = IsInList(&object);
        const bool isInWorld = UIHudRoot::Current() && object.IsBelow(*UIHudRoot::Current());

        // Tips and widgets that block touches may cover texts. A shade doesn't hide them.
        const auto* surface = dynamic_cast<const UISurface*>(&widget);
        if (surface && surface->surface == theme::Surface::TopShade) continue;
        const bool isTip = surface && (surface->surface == theme::Surface::Tip || surface->IsTouchable());
        const bool isVeil = surface && surface->surface <= theme::Surface::TopShade;
        if ((surface && !isVeil) || dynamic_cast<const UIButton*>(&widget))
            std::erase_if(texts, [&](const Written& below) {
                const bool isCovered = Meet(below.place, seen);
                if (isCovered && !isTip && (isInWorld || !below.isInWorld))
                    tell(object, fmt::format("lies over '{}'", below.text));
                return isCovered;
            });

        if (widget.IsTouchable() && Handles(object, OnClick_) && !isInList && !surface) {
            const Vec2 target = Reach(shown);
            if (target != Vec2(0) && std::min(target.x, target.y) < theme::kThumb - 2 * kStep)
                tell(object, fmt::format("{:.0f} x {:.0f} to tap", target.x, target.y));
        }

        const Box local = widget.LocalBox();
        if (widget.IsTouchable() && isInList && Handles(object, OnClick_))
            if (const float cut = CutByList(object, local.Through(toRoot), seen); cut > theme::kThumb / 4)
                tell(object, fmt::format("its list cuts off {:.0f}", cut));
        for (const TextBlock::Shown& text : UIPainter::TextsOf(widget)) {
            Box place = Box{local.left + text.place.x, local.top - text.place.Bottom(), local.left + text.place.Right(),
                            local.top - text.place.y}
                            .Through(toRoot);
            if (std::regex_search(text.text, key) || StripMarkup(text.text) != text.text)
                tell(object, fmt::format("says '{}'", text.text));
            if (text.size * scale < theme::kSmallSize - kNearly)
                tell(object, fmt::format("letters of {:.0f} in '{}'", text.size * scale, text.text));
            if (text.isCut) tell(object, fmt::format("cut off: '{}'", text.text));
            const Box screen = shown.root->ScreenBox();
            if (!isInList && (place.left < screen.left || place.right > screen.right)) // texts may scroll vertically
                tell(object, fmt::format("beyond the picture: '{}'", text.text));
            if (isInList) place = place.Common(seen);
            if (place.Width() <= 0 || place.Height() <= 0) continue;
            for (const Written& other : texts)
                if (!isInWorld && !other.isInWorld && Meet(place, other.place))
                    tell(object, fmt::format("'{}' lies over '{}'", text.text, other.text));
            texts.push_back({text.text, place, isInWorld});
        }
    }
    return flaws;
}

} // namespace kelmor
