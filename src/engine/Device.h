#pragma once

#include "engine/Message.h"

#include <string>

// Facts about the device, and actions that it can perform. Tests set the facts they need:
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

// Unknown numbers are 0, unknown texts empty.
struct DeviceFacts
{
    int screenWidth = 1920, screenHeight = 1080;
    double dotsPerInch = 96;
    Orientation orientation = Orientation::LandscapeLeft;
    // Not detected, because a practice server on this machine can be reached without a network.
    Network network = Network::Local;

    std::string platform; // "Linux"
    std::string system;   // name and version
    std::string model;
    std::string language; // "en", or with a country: "pt_BR"

    int systemMemory = 0, availableMemory = 0;  // MB
    int processors = 1, processorFrequency = 0; // MHz

    // The game draws with the processor and its memory, with or without a window.
    std::string graphicsName = "Processor", graphicsApi = "Software", graphicsVersion = "1";
    int graphicsMemory = 0;       // MB
    int graphicsShaderLevel = 50; // shader model times ten; high enough for all materials of the game

    std::string appVersion, packageId, installer;
    bool debugBuild = false;
};

// Actions that need a window. Without one they do nothing.
class DeviceActions
{
public:
    virtual ~DeviceActions() = default;
    virtual void SetResolution(int width, int height) {}
    virtual void UseFullResolution() {}
    virtual void KeepAwake(bool awake) {}
    virtual void GoToBackground() {}
    virtual bool OpenAddress(const std::string& address); // in the user's browser
};

// Sent to the object named "MemoryWarningListener" with the system's message.
inline Message<std::string> HandleWarning_{"HandleWarning"};

class Device
{
public:
    static DeviceFacts& Facts(); // initially read from this machine
    static void Reset();
    static const std::string& Id(); // created once and stored in the data folder

    static void SetActions(DeviceActions* actions); // null: none
    // Draws at most this many pixels, with the screen's proportions. It also applies if the screen's size changes later.
    static void SetResolution(int width, int height);
    static void UseFullResolution(); // undoes SetResolution: draws all pixels of the screen again
    static void KeepAwake(bool awake);
    static void GoToBackground();
    static void WarnOfLowMemory(const std::string& text);
    // Returns whether the address was opened. Only http, https and store addresses are allowed.
    static bool OpenAddress(const std::string& address);
};

} // namespace kelmor
