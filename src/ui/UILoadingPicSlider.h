#pragma once

// Not used yet: shows pictures one after another. The loading screen uses SlideShow.h.

#include "config/Invoker.h"
#include "engine/Easing.h"
#include "engine/ui/UIPictures.h"

namespace kelmor
{

// The next picture slides in while the previous one leaves.
class UILoadingPicSlider : public Component
{
    COMPONENT(UILoadingPicSlider)
    std::vector<std::string> slideTextures; // names; empty ones are skipped
    Vec2 pictureSize{800, 450};
    float interval = 4, moveTime = 0.8f, moveInDelay = 0; // seconds
    Ease moveEaseType = Ease::InOutQuad;
    bool firstTextureOnStart = true;
    Vec3 idleLocalPosition{0, 4000, 0}, prepareLocalPosition{2000, 0, 0}, startLocalPosition{0}, exitLocalPosition{-2000, 0, 0};

protected:
    void Enabled() override;
    void Disabled() override;

private:
    void StartMove();
    void Move();
    std::vector<Ref<UISprite>> m_pictures;
    std::size_t m_playIndex = 0; // the next one
    Invoker::Entry m_sliderInvoker;
};

} // namespace kelmor
