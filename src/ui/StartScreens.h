#pragma once

#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "ui/Screens.h"

namespace kelmor
{

// An empty screen that fades slowly.
class GameScreenInit : public Component, public IGameScreen
{
    COMPONENT(GameScreenInit)
    float transitionInTime = 1, transitionOutTime = 1; // seconds
    bool BeginTransitionIn() override;
    bool BeginTransitionOut() override;

private:
    void Fade(bool in);
    void FadeIn();
    void FadeOut();
};

// The progress of the asset update.
class ScreenUpdating : public Component
{
    COMPONENT(ScreenUpdating)
    Ref<UILabel> labelMessage;
    Ref<UIProgress> sliderProgress;

protected:
    void Started() override;
    void Update() override;

private:
    const char* m_status = "";
    float m_progress = -1;
};

} // namespace kelmor
