#pragma once

#include "engine/ui/UIWidget.h"
#include "ui/stage/Stages.h"

namespace kelmor
{

// A 3D portrait for cards that draw themselves. Uses a stage while the card is visible. The card is redrawn when the model has
// been loaded and whenever it moves.
//     if (UI3DIcon::Use3DIcon()) GetObject().GetOrAdd<UI3DIcon>().SetModel(hero.heroModel, hero.awakeningType);
//     const auto* bust = GetObject().Get<UI3DIcon>();
//     if (!bust || !bust->Paint(canvas, face)) DrawPicture(canvas, hero.heroIcon, face);
class UI3DIcon : public Component
{
    PLAIN_COMPONENT(UI3DIcon)
    static bool Use3DIcon();                                                                 // the player's setting
    static float Quality();                                                                  // of all small 3D portraits
    void SetModel(std::string model, std::string awakeningType, bool playAnimation = false); // empty model: none
    bool Paint(Canvas& canvas, const Rect& square) const; // false if the model hasn't been loaded yet

protected:
    void Enabled() override;
    void Disabled() override;

private:
    void SetupStage();
    void Redraw();
    std::string m_model, m_awakeningType;
    bool m_playAnimation = false;
    Ref<Stage> m_stage;
};

} // namespace kelmor
