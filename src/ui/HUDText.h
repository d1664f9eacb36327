#pragma once

#include "engine/Curve.h"
#include "engine/ui/UIPictures.h"

namespace kelmor
{

// Short words and numbers that rise from a place and fade: damage, healing, "Missed". They go by real time, however fast the
// battle runs. Each stands still for as long as it is told, then follows the curves.
//     text->Add(-120, kRed, 0.2f);    text->Add(UIUtility::GetLocal("BATTLE/MISS"), kWhite, 0.5f);
class HUDText : public Component
{
    COMPONENT(HUDText)
    TextLook look{.size = 20};
    Curve offsetXCurve, offsetYCurve, alphaCurve, scaleCurve; // the last one from its appearing on

    HUDText();
    void Add(float number, const Color& color, float stayDuration, const std::string& icon = {}); // with its sign
    void Add(std::string text, const Color& color, float stayDuration, const std::string& icon = {});
    bool isVisible() const { return !m_entries.empty(); }
    Vec2 Size() const; // of the largest that floats

protected:
    void Update() override;
    void Disabled() override; // what floats is hidden; where it is then its time has told

private:
    struct Entry
    {
        Ref<UILabel> label;
        Ref<UISprite> icon; // made with the first text that has one
        double time = 0;
        float stay = 0;
    };
    std::vector<Entry> m_entries, m_unused;
};

} // namespace kelmor
