#pragma once

#include <string>
#include <string_view>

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

struct DeviceFacts
{
    int screenWidth = 1920, screenHeight = 1080;
    double dotsPerInch = 96;
    Orientation orientation = Orientation::LandscapeLeft;
    Network network = Network::Local;

    std::string platform; // "Linux"
    std::string system;   // name and version
    std::string model;
    std::string deviceId; // stays the same on this device
    std::string language; // "en", "de"

    std::string graphicsName, graphicsVersion, graphicsApi;
    int graphicsMemory = 0, graphicsShaderLevel = 0; // MB; shader model times ten
    bool instancing = false;

    int systemMemory = 0, availableMemory = 0;  // MB
    int processors = 1, processorFrequency = 0; // MHz

    std::string appVersion, packageId, installer;
    bool debugBuild = false;
};

// What only a window can do.
class DeviceActions
{
public:
    virtual ~DeviceActions() = default;
    virtual void SetResolution(int width, int height, bool fullScreen) {}
    virtual void KeepAwake(bool awake) {}
    virtual void GoToBackground() {}
    virtual void Quit() {}
    virtual bool OpenAddress(const std::string& address) { return false; }
};

class Device
{
public:
    static DeviceFacts& Facts();
    static void Reset(); // as read from this machine

    static void SetActions(DeviceActions* actions); // null: none, as in a headless run
    static void SetResolution(int width, int height, bool fullScreen);
    static void KeepAwake(bool awake);
    static void GoToBackground();
    static void Quit();
    // http, https and the store only. Tells whether it opened.
    static bool OpenAddress(const std::string& address);
};

} // namespace kelmor
