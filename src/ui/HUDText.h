#pragma once

#include "engine/Curve.h"
#include "engine/ui/UIPictures.h"

namespace kelmor
{

// Short texts that rise and fade, such as damage, healing or "Missed". They use real time, independent of the battle's speed.
// Each one stays for the given time and then follows the curves.
//     text->Add(-120, kRed, 0.2f);    text->Add(UIUtility::GetLocal("BATTLE/MISS"), kWhite, 0.5f);
class HUDText : public Component
{
    COMPONENT(HUDText)
    TextLook look{.size = 20};
    Curve offsetXCurve, offsetYCurve, alphaCurve, scaleCurve; // the last one starts when the text appears

    HUDText();
    void Add(float number, const Color& color, float stayDuration, const std::string& icon = {}); // shown with its sign
    void Add(std::string text, const Color& color, float stayDuration, const std::string& icon = {});
    bool isVisible() const { return !m_entries.empty(); }
    Vec2 Size() const; // of the largest text

protected:
    void Update() override;
    void Disabled() override; // hides the texts; their positions are calculated from the time

private:
    struct Entry
    {
        Ref<UILabel> label;
        Ref<UISprite> icon; // created for the first text with an icon
        double time = 0;
        float stay = 0;
    };
    std::vector<Entry> m_entries, m_unused;
};

} // namespace kelmor
