#pragma once

#include "engine/ui/UIPictures.h"
#include "ui/StarRating.h"
#include "ui/UIRays.h"

#include <array>

// The top of a report: light, a ribbon with the result, and the stars.
namespace kelmor
{

// Carries the title: blue and gold, or the dull red of a defeat.
class UIRibbon : public UIWidget
{
    PLAIN_COMPONENT(UIRibbon)
    void Unroll(bool isVictory);

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    bool m_isVictory = true;
};

// Three hollows, and the stars that fly into them. Those that the player had before keep a golden edge.
class UIReportStars : public Component
{
    PLAIN_COMPONENT(UIReportStars)
    static constexpr int kMost = 3;
    void Clear(int before);
    void Light(int star); // from 1
    int Stars() const { return m_count; }
    Vec3 PlaceOf(int star) const { return m_lit[static_cast<std::size_t>(star) - 1]->GetObject().Position(); }

protected:
    void Created() override;

private:
    std::array<Ref<UISprite>, kMost> m_hollows;
    std::array<Ref<StarRating>, kMost> m_lit;
    int m_count = 0;
};

} // namespace kelmor
