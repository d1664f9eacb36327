#include "core/ResolutionSelector.h"

#include "config/Session.h"
#include "engine/Device.h"
#include "engine/Find.h"
#include "engine/FrameRate.h"
#include "engine/Guard.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "engine/Object.h"
#include "engine/Template.h"

#include <algorithm>
#include <cmath>

namespace kelmor
{
namespace
{
constexpr const char* PREFAB = "resolution_selector";

struct State
{
    Ref<ResolutionSelector> selector;
    float sizeInch = 10;
};
Session<State> s;
} // namespace

void ResolutionSelector::Describe(Type<Self>& type) { type.Fields<&Self::targetFrameRate, &Self::platforms>(); }

ResolutionSelector* ResolutionSelector::Current() { return s->selector.Get(); }
float ResolutionSelector::DeviceSizeInch() { return s->sizeInch; }

void ResolutionSelector::Create()
{
    if (s->selector) return;
    const TemplatePtr found = FindTemplate(PREFAB);
    if (!found) return LogWarning("ResolutionSelector: there is no template \"{}\"", PREFAB);
    found->Copy().KeepOverScenes();
}

void ResolutionSelector::Created()
{
    s->selector = *this;
    FrameRate::SetTarget(targetFrameRate);
    Device::UseFullResolution(); // the last session may have lowered it
    const DeviceFacts& device = Device::Facts();
    if (device.dotsPerInch > 0)
        s->sizeInch = static_cast<float>(std::hypot(device.screenWidth, device.screenHeight) / device.dotsPerInch);
    if (device.debugBuild)
        Log("Screen diagonal: {} inches, density {}, size {}x{}", s->sizeInch, device.dotsPerInch, device.screenWidth,
            device.screenHeight);
}

const ResolutionSelector::ResolutionCfg* ResolutionSelector::GetCfg(const std::string& platform) const
{
    const auto density = static_cast<float>(Device::Facts().dotsPerInch);
    return FindIn(platforms, [&](const ResolutionCfg& cfg) {
        return cfg.enabled && cfg.platform == platform && (cfg.dpiMin <= 0 || density >= cfg.dpiMin) &&
               (cfg.dpiMax <= 0 || density <= cfg.dpiMax);
    });
}

void ResolutionSelector::UpdateResolution()
{
    if (!m_isOriginal) return;
    if (const ResolutionCfg* cfg = GetCfg(Device::Facts().platform)) SetProperResolution(*cfg);
}

void ResolutionSelector::SetProperResolution(const ResolutionCfg& cfg)
{
    const int width = Device::Facts().screenWidth, height = Device::Facts().screenHeight;
    if (width < 1 || height < 1) return;
    const int rate = cfg.refreshRate >= 1 ? cfg.refreshRate : targetFrameRate;
    if (Device::Facts().debugBuild)
        Log("SetProperResolution: {}x{} original: {}x{} targetFrameRate={}", cfg.width, cfg.height, width, height, rate);
    SetTarget(cfg.width, cfg.height, rate);
    m_isOriginal = false;
}

void ResolutionSelector::ResetResolution()
{
    if (m_isOriginal) return;
    SetTarget(0, 0, targetFrameRate);
    m_isOriginal = true;
}

void ResolutionSelector::SetTarget(int width, int height, int refreshRate)
{
    m_targetWidth = width;
    m_targetHeight = height;
    m_targetRefreshRate = refreshRate;
    m_hasTarget = true;
}

void ResolutionSelector::RealSwitch()
{
    if (!m_hasTarget) return;
    m_hasTarget = false;
    m_targetWidth > 0 ? Device::SetResolution(m_targetWidth, m_targetHeight) : Device::UseFullResolution();
    FrameRate::SetTarget(m_targetRefreshRate);
}

void ResolutionSelector::SwitchIfRequired()
{
    if (ResolutionSelector* selector = Current(); selector && selector->IsSwitchRequired()) selector->StartSwitchProcess();
}

Process ResolutionSelector::StartSwitchProcess()
{
    co_await EndOfFrame();
    if (s_cover) s_cover(true);
    const Guard uncover = [] {
        if (s_cover) s_cover(false);
    };
    co_await EndOfFrame();
    RealSwitch();
    co_await EndOfFrame();
    co_await EndOfFrame();
}

} // namespace kelmor
