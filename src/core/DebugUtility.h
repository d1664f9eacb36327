#pragma once

#include "engine/Process.h"

#include <string>
#include <vector>

namespace kelmor
{

// What a feature costs, on whatever device it runs:
//     const DebugUtility::Sample sample("OpenShop");                  its time counts under this name until the scope ends
//     DebugUtility::BeginFPS("Siege"); ... DebugUtility::EndFPS();    and so do the frames of a stretch
//     DebugUtility::ReportProfileInfo();                              into the log; UploadProfilerInfo sends all of it away
struct DebugUtility
{
    static void BeginSample(const std::string& name);
    static void EndSample(); // the one begun last
    static void AddSample(const std::string& name, double cost);
    struct Sample
    {
        explicit Sample(const std::string& name) { BeginSample(name); }
        ~Sample() { EndSample(); }
        Sample(const Sample&) = delete;
    };

    static void BeginFPS(const std::string& name); // one at a time
    static void UpdateFPS();                       // each frame; does nothing unless something is measured
    static void EndFPS();

    struct FPSInfo
    {
        std::string name;
        double min = 0, max = 0, average = 0;
    };
    static const std::vector<FPSInfo>& Frames();
    static std::string WriteReport(); // device, samples, frames
    static void ReportProfileInfo(bool clear = false);
    static void ClearProfileInfo();
    static Outcome<bool> UploadProfilerInfo(); // true once the server has taken it
    static void MarkProfilerInfoForUpload();
    static void CheckForUploadProfilerInfo(); // once, if it is marked and the settings allow it
};

struct FtpUtil
{
    // Where the server offers it the way is encrypted, password included.
    static Outcome<bool> Upload(std::string fileName, std::string content, std::string server, std::string user,
                                std::string password, std::string path);
    static std::string EscapeFileName(std::string name);
};

} // namespace kelmor
