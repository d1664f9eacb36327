#pragma once

#include "engine/Process.h"
#include "engine/Tweener.h"
#include "engine/ui/UIPictures.h"

namespace kelmor
{

// Covers the wait for a scene that isn't there yet: fades a logo in, and goes on to the scene as soon as it can be loaded.
class SplashScreen : public Component
{
    COMPONENT(SplashScreen)

    std::string mainLevel = "Main";
    Ref<UITexture> logo;
    Ref<Tweener> initTweener, loopTweener; // the fade, then what moves while the player waits
    Ref<UILabel> infoLabel;
    float loadMainLevelDelay = 0.25f; // seconds

private:
    void Created() override;
    void Started() override;
    Process OnInitTweenerFinished();
};

} // namespace kelmor
