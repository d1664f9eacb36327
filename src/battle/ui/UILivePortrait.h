#pragma once

#include "ui/stage/UIStage.h"

namespace kelmor
{

// A hero's model in place of the picture, seen from close by. It appears when it is loaded and fades out.
class UILivePortrait : public UIStage
{
    PLAIN_COMPONENT(UILivePortrait)
    UILivePortrait() { viewer = "HeroIconPortraitViewer"; }
    void Enter(const std::string& model, const std::string& awakeningType, float turned = 0); // degrees
    void Leave();

protected:
    void Arrived() override;
    void FadeIn();

private:
    void Left() { GetObject().SetActive(false); }
};

} // namespace kelmor
