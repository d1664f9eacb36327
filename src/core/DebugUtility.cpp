#include "core/DebugUtility.h"

#include "config/Configurations.h"
#include "config/ServerTime.h"
#include "config/Session.h"
#include "core/DeviceProbe.h"
#include "core/GameQualities.h"
#include "engine/Background.h"
#include "engine/Device.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "engine/Singleton.h"
#include "engine/Text.h"
#include "engine/Web.h"
#include "platform/KAccount.h"

#include <ctime>
#include <curl/curl.h>
#include <fmt/format.h>
#include <map>

namespace kelmor
{
namespace
{
const Setting<float> kFpsInterval{"FpsInterval", 0.5f};
const Setting<std::string> kServer{"ProfilerUploadServer", ""}, kField{"ProfilerUploadField", "file"},
    kVersion{"ProfilerVersion", "1"}, kUser{"ProfilerUploadUsername", ""}, kPassword{"ProfilerUploadPassword", ""},
    kPath{"ProfilerUploadPath", ""}, kBuildName{"BuildName", ""}, kCodeVersion{"CodeVersion", ""};
const Setting<bool> kAutoUpload{"AutoUploadProfilerInfo", false};
constexpr int PROFILE_REPORT_GROUP_SIZE = 5;

struct ProfileInfo
{
    double totalTime = 0, latestTime = 0;
    int count = 0;
    double Average() const { return totalTime / count; }
};
struct SampleInfo
{
    std::string name;
    double time;
};

struct Measured // frame rates between BeginFPS and EndFPS
{
    std::string name;
    double begun = 0, intervalBegun = 0, min = 0, max = 0;
    int frames = 0, intervalFrames = 0;
};

struct State
{
    std::vector<SampleInfo> samples;
    std::map<std::string, ProfileInfo> profiles;
    std::vector<DebugUtility::FPSInfo> frames;
    std::optional<Measured> measured;
    bool isMarked = false, isUploaded = false;
};
Session<State> s;

double Now() { return KUtility::realtimeSinceStartup(); }

// Exists only while frames are being measured.
struct FrameCounter : Singleton<FrameCounter>
{
    PLAIN_COMPONENT(FrameCounter)
    void Update() override { DebugUtility::UpdateFPS(); }
};

std::string DeviceReport()
{
    const DeviceFacts& device = Device::Facts();
    const auto flag = [](bool is) { return is ? "True" : "False"; };
    std::string text = fmt::format("BundleIdentifier: {}\nBuildName: {}\nAppVersion: {}\nCodeVersion: {}\n", device.packageId,
                                   *kBuildName, device.appVersion, *kCodeVersion);
    if (KAccount::IsLogin()) text += fmt::format("AccountId: {}\n", KAccount::AccountId());
    text += fmt::format("DeviceModel: {}\nProcessorType: {}\nProcessorCount: {}\nSystemMemorySize: {}\n", device.model,
                        device.platform, device.processors, device.systemMemory);
    text += fmt::format("GraphicsDeviceName: {}\nGraphicsDeviceVendor: {}\nGraphicsMemorySize: {}\nGraphicsShaderLevel: {}\n",
                        device.graphicsName, device.graphicsApi, device.graphicsMemory, device.graphicsShaderLevel);
    text += "GraphicsMultiThreaded: True\nSupportsImageEffects: True\nSupportsRenderTextures: True\nSupportsShadows: True\n"
            "NpotSupport: Full\nSupportsVibration: False\n\n";
    return text + fmt::format("DeviceProbePass: {}\n\nQualityLevel: {}\nResolution: {}x{}\n\n", flag(DeviceProbe::Probe()),
                              EnumName(GameQualities::Level()), device.screenWidth, device.screenHeight);
}
} // namespace

// ---- samples

void DebugUtility::BeginSample(const std::string& name) { s->samples.push_back({name, Now()}); }

void DebugUtility::EndSample()
{
    if (s->samples.empty()) return LogWarning("A sample ends that was never begun");
    const SampleInfo ended = std::move(s->samples.back());
    s->samples.pop_back();
    AddSample(ended.name, Now() - ended.time);
}

void DebugUtility::AddSample(const std::string& name, double cost)
{
    ProfileInfo& profile = s->profiles[name];
    ++profile.count;
    profile.totalTime += cost;
    profile.latestTime = cost;
}

void DebugUtility::ClearProfileInfo() { s->profiles.clear(); }

void DebugUtility::ReportProfileInfo(bool clear)
{
    std::string text;
    int count = 0;
    for (const auto& [name, profile] : s->profiles) {
        text += fmt::format("\n  # {:<40} (Count={}, Total={:.6f}, Average={:.6f}, Latest={:.6f})", name, profile.count,
                            profile.totalTime, profile.Average(), profile.latestTime);
        if (++count % PROFILE_REPORT_GROUP_SIZE == 0) Log("ProfileInfo:{}", std::exchange(text, {}));
    }
    if (!text.empty()) Log("ProfileInfo:{}", text);
    if (clear) ClearProfileInfo();
}

// ---- frames

void DebugUtility::BeginFPS(const std::string& name)
{
    if (s->measured) return;
    s->measured = Measured{.name = name, .begun = Now(), .intervalBegun = Now()};
    FrameCounter::Instance();
}

void DebugUtility::UpdateFPS()
{
    if (!s->measured) return;
    Measured& now = *s->measured;
    ++now.frames;
    ++now.intervalFrames;
    const double passed = Now() - now.intervalBegun;
    if (passed < kFpsInterval || passed <= 0) return;
    const double rate = now.intervalFrames / passed;
    now.min = now.max == 0 ? rate : std::min(now.min, rate);
    now.max = std::max(now.max, rate);
    now.intervalBegun = Now();
    now.intervalFrames = 0;
}

void DebugUtility::EndFPS()
{
    if (!s->measured || Now() <= s->measured->begun) return;
    const Measured all = std::move(*s->measured);
    s->measured.reset();
    if (FrameCounter::Exists()) FrameCounter::Instance().GetObject().Destroy();
    const double average = all.frames / (Now() - all.begun);
    const bool hasInterval = all.max > 0; // a short measurement only has an average
    s->frames.push_back({all.name, hasInterval ? all.min : average, hasInterval ? all.max : average, average});
}

const std::vector<DebugUtility::FPSInfo>& DebugUtility::Frames() { return s->frames; }

// ---- report

std::string DebugUtility::WriteReport()
{
    std::string text = DeviceReport() + "///= Profiling =////////////////////\nName,Count,Total,Average,Latest\n";
    for (const auto& [name, profile] : s->profiles)
        text += fmt::format("{},{},{:.6f},{:.6f},{:.6f}\n", name, profile.count, profile.totalTime, profile.Average(),
                            profile.latestTime);
    text += "\n///= FPS =////////////////////\nName,Min,Max,Average\n";
    std::ranges::sort(s->frames, {}, &FPSInfo::name);
    for (const FPSInfo& frames : s->frames)
        text += fmt::format("{},{:.1f},{:.1f},{:.1f}\n", frames.name, frames.min, frames.max, frames.average);
    return text;
}

namespace
{
struct Uploader : Singleton<Uploader>
{
    PLAIN_COMPONENT(Uploader)
    Process Send(WebRequest request, Resolver<bool> done)
    {
        const WebRequest answer = co_await request;
        if (!answer.IsOk()) LogError("Profiler info: {}", answer.Error());
        done.Resolve(answer.IsOk());
    }
    Process SendByFtp(std::function<std::string()> upload, Resolver<bool> done)
    {
        const std::string error = co_await InBackground(std::move(upload));
        if (!error.empty()) LogError("Error uploading file: {}", error);
        done.Resolve(error.empty());
    }
    Process Once()
    {
        if (co_await DebugUtility::UploadProfilerInfo()) {
            Log("Profiler info uploaed.");
            s->isUploaded = true;
        }
    }
};
} // namespace

Outcome<bool> DebugUtility::UploadProfilerInfo()
{
    if (s->profiles.empty()) return LogWarning("No profiler info!"), false;
    const std::string& server = *kServer;
    if (server.empty()) return LogWarning("Failed to upload profiler info: ProfilerUploadServer is not set!"), false;
    std::string name = ToUpper(Device::Facts().model);
    if (KAccount::IsLogin()) name += "_" + KAccount::AccountId();
    name = FtpUtil::EscapeFileName(fmt::format("{}_V{}_{}.csv", name, *kVersion, std::time(nullptr)));
    if (!server.starts_with("http://") && !server.starts_with("https://"))
        return FtpUtil::Upload(name, WriteReport(), server, *kUser, *kPassword, *kPath);
    Resolver<bool> done;
    const Outcome<bool> outcome = done.GetOutcome();
    Uploader::Instance().Send(
        Fetch(server,
              {.form = {{.name = *kField, .value = WriteReport(), .fileName = name, .type = "text/csv"}}, .timeout = 60}),
        std::move(done));
    return outcome;
}

void DebugUtility::MarkProfilerInfoForUpload() { s->isMarked = true; }
void DebugUtility::CheckForUploadProfilerInfo()
{
    if (s->isMarked && !s->isUploaded && kAutoUpload) Uploader::Instance().Once();
}

// ---- by FTP

std::string FtpUtil::EscapeFileName(std::string name)
{
    std::erase_if(name, [](char letter) {
        return static_cast<signed char>(letter) < 0 || std::string_view(R"(\/:*?|<>")").find(letter) != std::string_view::npos;
    });
    return name;
}

Outcome<bool> FtpUtil::Upload(std::string fileName, std::string content, std::string server, std::string user,
                              std::string password, std::string path)
{
    if (!server.starts_with("ftp://")) server = "ftp://" + server;
    const std::string address = server + "/" + (path.empty() ? "" : path + "/") + EscapeValue(fileName);
    const auto upload = [=] {
        CURL* transfer = curl_easy_init();
        std::string_view left = content;
        using Give = std::size_t (*)(char*, std::size_t, std::size_t, void*);
        const auto give = static_cast<Give>([](char* to, std::size_t one, std::size_t count, void* from) {
            auto& rest = *static_cast<std::string_view*>(from);
            const std::size_t size = rest.copy(to, one * count);
            rest.remove_prefix(size);
            return size;
        });
        curl_easy_setopt(transfer, CURLOPT_URL, address.c_str());
        curl_easy_setopt(transfer, CURLOPT_PROTOCOLS_STR, "ftp,ftps");
        curl_easy_setopt(transfer, CURLOPT_USERNAME, user.c_str());
        curl_easy_setopt(transfer, CURLOPT_PASSWORD, password.c_str());
        curl_easy_setopt(transfer, CURLOPT_USE_SSL, static_cast<long>(CURLUSESSL_TRY));
        curl_easy_setopt(transfer, CURLOPT_NOSIGNAL, 1L);
        curl_easy_setopt(transfer, CURLOPT_TIMEOUT, 60L);
        curl_easy_setopt(transfer, CURLOPT_UPLOAD, 1L);
        curl_easy_setopt(transfer, CURLOPT_INFILESIZE_LARGE, static_cast<curl_off_t>(content.size()));
        curl_easy_setopt(transfer, CURLOPT_READFUNCTION, give);
        curl_easy_setopt(transfer, CURLOPT_READDATA, &left);
        const CURLcode code = curl_easy_perform(transfer);
        curl_easy_cleanup(transfer);
        return std::string(code == CURLE_OK ? "" : curl_easy_strerror(code));
    };
    Resolver<bool> done;
    const Outcome<bool> outcome = done.GetOutcome();
    Uploader::Instance().SendByFtp(upload, std::move(done));
    return outcome;
}

} // namespace kelmor
