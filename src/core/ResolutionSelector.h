#pragma once

#include "engine/MemberName.h"
#include "engine/Process.h"

#include <string>
#include <vector>

namespace kelmor
{

// Lowers the resolution, and if needed the frame rate, on screens with more pixels than the device can draw. The switch itself
// is visible, so it happens later, behind a black cover.
//     selector->UpdateResolution();
//     ResolutionSelector::SwitchIfRequired();
class ResolutionSelector : public Component
{
    COMPONENT(ResolutionSelector)

    struct ResolutionCfg
    {
        std::string platform = "Android";
        float dpiMin = 0, dpiMax = 0; // dots per inch; 0: no limit
        int width = 1280, height = 800;
        int refreshRate = 30; // below 1: the default
        bool enabled = true;
        using Members =
            MemberList<&ResolutionCfg::platform, &ResolutionCfg::dpiMin, &ResolutionCfg::dpiMax, &ResolutionCfg::width,
                       &ResolutionCfg::height, &ResolutionCfg::refreshRate, &ResolutionCfg::enabled>;
    };
    int targetFrameRate = 30;
    std::vector<ResolutionCfg> platforms; // the first match is used

    static void Create(); // from its template, if it doesn't exist yet
    static ResolutionSelector* Current();
    static void SwitchIfRequired();
    static float DeviceSizeInch(); // diagonal of the screen

    bool IsSwitchRequired() const { return m_hasTarget; }
    void UpdateResolution();
    void ResetResolution();
    const ResolutionCfg* GetCfg(const std::string& platform) const;
    void SetTarget(int width, int height, int refreshRate);
    void RealSwitch();
    Process StartSwitchProcess();

    // Shows or hides the black cover. Set by the UI.
    inline static void (*s_cover)(bool covered) = nullptr;

protected:
    void Created() override;

private:
    void SetProperResolution(const ResolutionCfg& cfg);

    bool m_isOriginal = true, m_hasTarget = false;
    int m_targetWidth = 0, m_targetHeight = 0, m_targetRefreshRate = 0;
};

} // namespace kelmor
