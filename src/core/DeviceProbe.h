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

// The capabilities of the device. They are determined at first use, once for each session.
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

    // Reads a setting that has a value for each memory class: ForMemory("LevelMgrCacheSize_", 4) reads "LevelMgrCacheSize_Low"
    // on a device with little memory.
    static int ForMemory(std::string_view prefix, int otherwise);
    static float ForMemory(std::string_view prefix, float otherwise);

    // The quality to start with: from the sheet of device models if it lists this device, otherwise from the hardware.
    static QualityLevel ProbeQualityLevel();

    static bool IsGpuInstancingSupported();
    static float GetGLESVersionValue(std::string_view graphicsVersion); // 3.2 for "OpenGL ES 3.2 …"; 0 if there is no version

    static bool Probe(); // whether the device meets the minimum requirements
    static std::string GetDeviceInfo();
};

} // namespace kelmor
