#pragma once

#include "engine/ui/UIPictures.h"

namespace kelmor
{

// Frames a second, the screen's size and the quality, on top of everything: for who wants to know how the game runs.
class FPSDisplay : public UILabel
{
    PLAIN_COMPONENT(FPSDisplay)
public:
    static void Follow(); // there as long as the player wants it
    static std::string PrintFPS(int rate);
    void SetCalcInterval(float seconds) { m_calcInterval = seconds > 0 ? seconds : 0.1f; }

protected:
    void Created() override;
    void Enabled() override;
    void LateUpdate() override;

private:
    void Begin();
    float m_calcInterval = 1;
    double m_lastCalcTime = 0;
    std::uint32_t m_renderedFrameCount = 0;
};

} // namespace kelmor
