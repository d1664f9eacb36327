#include "ui/options/MemoryWarningListener.h"

#include "assets/characters/CharacterDef.h"
#include "assets/effects/FXMgr.h"
#include "config/Configurations.h"
#include "core/LevelMgr.h"
#include "core/LogReflector.h"
#include "engine/Device.h"
#include "engine/Log.h"
#include "platform/sound/SoundMgr.h"
#include "ui/UIUtility.h"

#include <fmt/format.h>

namespace kelmor
{
namespace
{
const Setting<bool> kLog{"EnableMemoryWarningLog", true}, kDetail{"EnableMemoryWarningLogDetail", false};
const Setting<bool> kCharacters{"MemoryWarningUnloadCharacters", true}, kShrink{"MemoryWarningShrinkCache", true},
    kEffects{"MemoryWarningClearFX", true}, kSounds{"MemoryWarningClearSound", true};

void ShrinkLevels()
{
    if (LevelMgr::Exists()) LevelMgr::Instance().ShrinkCache();
}
} // namespace

void MemoryWarningListener::Describe(Type<Self>& type) { type.On(HandleWarning_, &Self::HandleWarning); }

void MemoryWarningListener::HandleWarning(const std::string& text)
{
    LogWarning("DidReceiveMemoryWarning \"{}\"", text);
    if (kLog) LogError("DidReceiveMemoryWarning");
    const DeviceFacts& device = Device::Facts();
    if (kDetail)
        LogReflector::FatalError(fmt::format("[DidReceiveMemoryWarning]DeviceMode={},SystemMemorySize={},{}", device.model,
                                             device.systemMemory, text));
    const int loads = LevelMgr::Exists() ? LevelMgr::Instance().Loads() : 0;
    if (std::exchange(m_shrunkAt, loads) == loads)
        return Log("MemoryWarning caused cache shrinking/clearing, but just shrinked, skip.");

    const struct
    {
        const Setting<bool>& isWanted;
        void (*give)();
    } steps[] = {
        {kCharacters, &CharacterDef::TryUnload}, {kShrink, &CharacterDef::ShrinkCache}, {kShrink, &ShrinkLevels},
        {kShrink, &UIUtility::ShrinkCache},      {kEffects, &FXMgr::ClearCache},        {kSounds, &SoundMgr::ClearCache}};
    for (const auto& step : steps) {
        if (!step.isWanted) continue;
        try {
            step.give();
        } catch (...) {
            LogFailure("memory warning");
        }
    }
    Log("MemoryWarning caused cache shrinking/clearing.");
}

} // namespace kelmor
