#pragma once

// Not used yet: measures what a feature costs and uploads the result.

#include "engine/Process.h"

#include <string>
#include <vector>

namespace kelmor
{

// Measures what a feature costs, on any device:
//     const DebugUtility::Sample sample("OpenShop");                  adds the time until the end of the scope to "OpenShop"
//     DebugUtility::BeginFPS("Siege"); ... DebugUtility::EndFPS();    measures the frame rate in between
//     DebugUtility::ReportProfileInfo();                              writes to the log; UploadProfilerInfo sends to a server
struct DebugUtility
{
    static void BeginSample(const std::string& name);
    static void EndSample(); // ends the sample begun last
    static void AddSample(const std::string& name, double cost);
    struct Sample
    {
        explicit Sample(const std::string& name) { BeginSample(name); }
        ~Sample() { EndSample(); }
        Sample(const Sample&) = delete;
    };

    static void BeginFPS(const std::string& name); // only one at a time
    static void UpdateFPS();                       // called each frame; does nothing unless BeginFPS was called
    static void EndFPS();

    struct FPSInfo
    {
        std::string name;
        double min = 0, max = 0, average = 0;
    };
    static const std::vector<FPSInfo>& Frames();
    static std::string WriteReport(); // device, samples and frame rates
    static void ReportProfileInfo(bool clear = false);
    static void ClearProfileInfo();
    static Outcome<bool> UploadProfilerInfo(); // true once the server has received it
    static void MarkProfilerInfoForUpload();
    static void CheckForUploadProfilerInfo(); // uploads once, if marked and allowed by the settings
};

struct FtpUtil
{
    // Uses encryption, also for the password, if the server offers it.
    static Outcome<bool> Upload(std::string fileName, std::string content, std::string server, std::string user,
                                std::string password, std::string path);
    static std::string EscapeFileName(std::string name);
};

} // namespace kelmor
