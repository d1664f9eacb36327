#pragma once

#include "engine/ui/UIPictures.h"

namespace kelmor
{

// Light from behind whoever has arrived, or what was won. It turns slowly.
class UIRays : public UIWidget
{
    PLAIN_COMPONENT(UIRays)
    void Shine(); // it bursts out

protected:
    void Enabled() override;

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
};

} // namespace kelmor
