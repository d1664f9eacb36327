#pragma once

#include "engine/Message.h"

#include <string>

// What the game asks about the device it runs on, and asks it to do. A test sets what it needs:
//     Device::Facts().network = Network::None;
namespace kelmor
{

enum class Network
{
    None,
    Mobile,
    Local // Wi-Fi or cable
};

enum class Orientation
{
    LandscapeLeft,
    LandscapeRight
};

// A number that isn't known is 0, a text empty.
struct DeviceFacts
{
    int screenWidth = 1920, screenHeight = 1080;
    double dotsPerInch = 96;
    Orientation orientation = Orientation::LandscapeLeft;
    // A practice server on this machine can be reached without any network, so it isn't looked up.
    Network network = Network::Local;

    std::string platform; // "Linux"
    std::string system;   // name and version
    std::string model;
    std::string language; // "en", or with a country "pt_BR"

    int systemMemory = 0, availableMemory = 0;  // MB
    int processors = 1, processorFrequency = 0; // MHz

    // What draws: the processor itself, out of its own memory, with a window or without.
    std::string graphicsName = "Processor", graphicsApi = "Software", graphicsVersion = "1";
    int graphicsMemory = 0;       // MB
    int graphicsShaderLevel = 50; // shader model times ten: it does all that the game's materials ask for

    std::string appVersion, packageId, installer;
    bool debugBuild = false;
};

// What only a window can do; a headless run has none.
class DeviceActions
{
public:
    virtual ~DeviceActions() = default;
    virtual void SetResolution(int width, int height, bool fullScreen) {}
    virtual void KeepAwake(bool awake) {}
    virtual void GoToBackground() {}
    virtual void Quit() {}
    virtual bool OpenAddress(const std::string& address); // in the user's browser
};

// Told to the object named "MemoryWarningListener", with what the system says.
inline Message<std::string> HandleWarning_{"HandleWarning"};

class Device
{
public:
    static DeviceFacts& Facts(); // first as read from this machine
    static void Reset();
    static const std::string& Id(); // made once for a data folder, and kept there

    static void SetActions(DeviceActions* actions); // null: none
    static void SetResolution(int width, int height, bool fullScreen);
    static void KeepAwake(bool awake);
    static void GoToBackground();
    static void Quit();
    static void WarnOfLowMemory(const std::string& text);
    // http, https and the store only. Tells whether it opened.
    static bool OpenAddress(const std::string& address);
};

} // namespace kelmor
