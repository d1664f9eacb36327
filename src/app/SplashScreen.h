#pragma once

#include "engine/Process.h"
#include "engine/Tweener.h"
#include "engine/ui/UIPictures.h"

namespace kelmor
{

// Shows a logo until the next scene can be loaded, and then loads it.
class SplashScreen : public Component
{
    COMPONENT(SplashScreen)

    std::string mainLevel = "Main";
    Ref<UITexture> logo;
    Ref<Tweener> initTweener, loopTweener; // the fade, and the animation while waiting
    Ref<UILabel> infoLabel;
    float loadMainLevelDelay = 0.25f; // seconds

private:
    void Created() override;
    void Started() override;
    Process OnInitTweenerFinished();
};

} // namespace kelmor
