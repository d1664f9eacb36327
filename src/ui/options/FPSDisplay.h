#pragma once

#include "engine/ui/UIPictures.h"

namespace kelmor
{

// Shows frames per second, screen size and graphics quality in front of everything.
class FPSDisplay : public UILabel
{
    PLAIN_COMPONENT(FPSDisplay)
public:
    static void Follow(); // shows or hides it according to the settings
    static std::string PrintFPS(int rate);

protected:
    void Created() override;
    void Enabled() override;
    void LateUpdate() override;

private:
    void Begin();
    double m_lastCalcTime = 0;
    std::uint32_t m_renderedFrameCount = 0;
};

} // namespace kelmor
