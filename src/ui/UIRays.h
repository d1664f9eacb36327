#pragma once

#include "engine/ui/UIPictures.h"

namespace kelmor
{

// Slowly rotating rays of light behind a new hero or a reward.
class UIRays : public UIWidget
{
    PLAIN_COMPONENT(UIRays)
    void Shine(); // plays the opening flash

protected:
    void Enabled() override;

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    float Fineness() const override { return 0.5f; }
};

} // namespace kelmor
