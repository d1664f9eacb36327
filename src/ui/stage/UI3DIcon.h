#pragma once

#include "engine/ui/UIWidget.h"
#include "ui/stage/Stages.h"

namespace kelmor
{

// A hero's portrait in 3-D, for a card that draws itself: his bust stands on a stage that is borrowed as long as the card can
// be seen. The card is drawn anew when he has arrived, and whenever he moves.
//     if (UI3DIcon::Use3DIcon()) GetObject().GetOrAdd<UI3DIcon>().SetModel(hero.heroModel, hero.awakeningType);
//     const auto* bust = GetObject().Get<UI3DIcon>();
//     if (!bust || !bust->Paint(canvas, face)) DrawPicture(canvas, hero.heroIcon, face);
class UI3DIcon : public Component
{
    PLAIN_COMPONENT(UI3DIcon)
    static bool Use3DIcon();                                                                 // as the player wishes
    void SetModel(std::string model, std::string awakeningType, bool playAnimation = false); // empty: none
    bool Paint(Canvas& canvas, const Rect& square) const;                                    // false: he isn't there yet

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
