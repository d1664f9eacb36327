#pragma once

#include "config/Configurations.h"

#include <string>
#include <string_view>

namespace kelmor
{

enum class QualityLevel
{
    Low,
    Medium,
    High,
    Ultra,
    Unknown
};

// What kind of device the game runs on. Found out at the first question, once for each session.
class DeviceProbe
{
public:
    enum class MemorySizeClass
    {
        Unknown,
        Low,
        Medium,
        High
    };
    static MemorySizeClass GetSystemMemoryClass(); // never Unknown

    // A setting that each class of memory has its own of: ForMemory("LevelMgrCacheSize_", 4) reads "LevelMgrCacheSize_Low" on
    // a small device.
    static int ForMemory(std::string_view prefix, int otherwise);
    static float ForMemory(std::string_view prefix, float otherwise);

    // To start with: as the sheet of device models says, else by what the hardware can do.
    static QualityLevel ProbeQualityLevel();

    static bool IsGpuInstancingSupported();
    static float GetGLESVersionValue(std::string_view graphicsVersion); // 3.2 of "OpenGL ES 3.2 …"; 0: it says none

    static bool Probe(); // whether the device can do the least that the game needs
    static std::string GetDeviceInfo();
};

} // namespace kelmor
