#pragma once

#include "ui/stage/UIStage.h"

namespace kelmor
{

// A hero in person where his picture stands, seen from close by. He comes when he has been loaded, and goes gently.
class UILivePortrait : public UIStage
{
    PLAIN_COMPONENT(UILivePortrait)
    UILivePortrait() { viewer = "HeroIconPortraitViewer"; }
    void Enter(const std::string& model, const std::string& awakeningType);
    void Leave();

protected:
    void Arrived() override;

private:
    void Left() { GetObject().SetActive(false); }
};

} // namespace kelmor
