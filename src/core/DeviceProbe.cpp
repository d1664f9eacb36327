#include "core/DeviceProbe.h"

#include "config/Session.h"
#include "config/SheetTable.h"
#include "engine/Device.h"
#include "engine/Find.h"
#include "engine/Log.h"
#include "engine/Material.h"
#include "engine/Numbers.h"
#include "engine/Preferences.h"
#include "engine/Text.h"
#include "engine/draw/RenderTexture.h"

#include <algorithm>
#include <array>
#include <optional>

namespace kelmor
{
namespace
{
constexpr const char* MEMORY_CLASS_KEY = "MemorySizeClass";
constexpr std::size_t kGLESWords = 10; // "OpenGL ES "

const Setting<int> kMediumMemory{"AvailableMemoryMedium", 400}, kHighMemory{"AvailableMemoryHigh", 600}; // MB
const Setting<int> kGoodSpecs{"ProbeQualityLevelGoodSpecsCount", 2};

constexpr std::array ESSENTIAL_SHADERS_LIST{"Kelmor/Unlit/Transparent Colored (Blur)",
                                            "Kelmor/Unlit/Transparent Colored (Gray)",
                                            "Kelmor/Unlit/Transparent Masked (Gray)",
                                            "Kelmor/Unlit/Transparent Colored (Desaturated)",
                                            "Kelmor/City-Buildings-Unlit",
                                            "Kelmor/Flame-PackedV2",
                                            "Kelmor/Multichannel-Water",
                                            "Kelmor/Particles/Additive no soft",
                                            "Kelmor/City-Sky",
                                            "Kelmor/Sails",
                                            "Kelmor/Flags",
                                            "Kelmor/City-Buildings-Tintable",
                                            "Kelmor/City/Buildings-Foliage",
                                            "Kelmor/Map (VertexAlpha)",
                                            "Kelmor/Terrain-Modulator-Mesh",
                                            "Kelmor/Foliage-Leafs-RedGreen",
                                            "Kelmor/Foliage-Bark",
                                            "Kelmor/Combined-Modulator-BlueAlpha",
                                            "Kelmor/Sky-Horizon-VertexColor",
                                            "Kelmor/Combined-Modulator-RGB-Emissive",
                                            "Kelmor/Water-Emissive-Rim",
                                            "Kelmor/Water-Emissive",
                                            "Kelmor/Combined-RGB-Rim-Emissive",
                                            "Kelmor/FX/Additive_Scrolling",
                                            "Kelmor/Character (Fast)",
                                            "Kelmor/Character (Dyed, Fast)",
                                            "Kelmor/Character (Dyed, Statue)",
                                            "Kelmor/Character (Dyed, Shadow)",
                                            "Kelmor/Character (Statue2)"};

// Devices with a preset quality. Their names are in capitals, with "_" for each comma.
struct DeviceModel
{
    std::string name, quality = "Medium";
};
SheetTable<DeviceModel> s_models{"DeviceModelAndroid", [](Columns<DeviceModel>& column) {
                                     column("Model", &DeviceModel::name).Key().Needed();
                                     column("Quality", &DeviceModel::quality);
                                 }};

struct State
{
    DeviceProbe::MemorySizeClass memory = DeviceProbe::MemorySizeClass::Unknown;
    std::optional<bool> instancing;
};
Session<State> s;

DeviceProbe::MemorySizeClass ProbeSystemMemory()
{
    using enum DeviceProbe::MemorySizeClass;
    if (const auto forced = Preferences::GetInt(MEMORY_CLASS_KEY); forced >= 1 && forced <= 3) {
        const auto chosen = static_cast<DeviceProbe::MemorySizeClass>(forced);
        Log("Forced MemorySizeClass={}", EnumName(chosen));
        return chosen;
    }
    const int available = Device::Facts().availableMemory;
    const auto found = available < kMediumMemory ? Low : available < kHighMemory ? Medium : High;
    Log("AndroidAvailableMemory={} MemorySizeClass={}", available, EnumName(found));
    return found;
}

bool IsGpuInstancingBlacklisted(const char* configKey, const std::string& deviceInfo)
{
    const std::string device = ToLower(deviceInfo);
    for (const std::string& keyword : Split(Configuration().Get(configKey), ',')) {
        if (keyword.empty() || device.find(keyword) == std::string::npos) continue;
        Log("GraphicsDevice \"{}\" is {} by keyword \"{}\"", device, configKey, keyword);
        return true;
    }
    return false;
}

// By graphics interface. Those not listed need the default shader level.
struct Instancing
{
    std::string_view api;
    enum
    {
        Never,
        Always,
        ByLevel
    } rule;
    const char *levelKey = "", *blacklistKey = "";
};
constexpr std::array kInstancing{
    Instancing{"", Instancing::Never}, // nothing is drawn, as in tests
    Instancing{"OpenGLES2", Instancing::Never},
    Instancing{"Switch", Instancing::Never},
    Instancing{"OpenGLES3", Instancing::ByLevel, "GpuInstancingSupportedGraphicsShaderLevel",
               "GpuInstancingBlacklistOpenGLES3"},
    Instancing{"OpenGLCore", Instancing::ByLevel, "GpuInstancingSupportedGraphicsShaderLevelGLCore",
               "GpuInstancingBlacklistOpenGLCore"},
    Instancing{"Direct3D11", Instancing::ByLevel, "GpuInstancingSupportedDirect3D11GraphicsShaderLevel"},
    Instancing{"Direct3D12", Instancing::Always},
    Instancing{"Vulkan", Instancing::Always},
    Instancing{"Metal", Instancing::Always},
    Instancing{"PlayStation4", Instancing::Always},
    Instancing{"XboxOne", Instancing::Always},
    Instancing{"XboxOneD3D12", Instancing::Always},
};
constexpr Instancing kOtherInstancing{"", Instancing::ByLevel, "GpuInstancingSupportedGraphicsShaderLevel"};

bool ProbeGpuInstancingSupported()
{
    const DeviceFacts& facts = Device::Facts();
    if (IsGpuInstancingBlacklisted("GpuInstancingBlacklistGeneric", facts.graphicsName)) return false;
    const auto* known = FindIn(kInstancing, facts.graphicsApi, &Instancing::api);
    const Instancing& api = known ? *known : kOtherInstancing;
    if (api.rule != Instancing::ByLevel) return api.rule == Instancing::Always;
    if (IsGpuInstancingBlacklisted(api.blacklistKey, facts.graphicsName)) return false;
    const float version = Configuration().GetFloat("GpuInstancingSupportedGLESVersion", 3.0f);
    if (facts.graphicsApi == "OpenGLES3" && DeviceProbe::GetGLESVersionValue(facts.graphicsVersion) > version) return true;
    return facts.graphicsShaderLevel >= Configuration().GetInt(api.levelKey, 35);
}

// Empty if the sheet doesn't list the device.
std::optional<QualityLevel> PredefinedQuality()
{
    const DeviceModel* model = s_models.Find(ToUpper(ReplaceAll(Device::Facts().model, ",", "_")));
    if (!model || model->quality.empty()) return {};
    const auto quality = Parse<QualityLevel>(model->quality);
    if (quality)
        Log("ProbeQualityLevel: use quality \"{}\" for predefined device model \"{}\".", model->quality, model->name);
    else
        LogWarning("ProbeQualityLevel: invalid quality level \"{}\" of device model \"{}\"", model->quality, model->name);
    return quality;
}

bool ProbeShaders()
{
    bool all = true;
    for (const char* name : ESSENTIAL_SHADERS_LIST) {
        Material material;
        material.shader = name;
        if (material.IsSupported()) continue;
        LogWarning("Shader not supported: {}", name);
        all = false;
    }
    return all;
}
} // namespace

DeviceProbe::MemorySizeClass DeviceProbe::GetSystemMemoryClass()
{
    if (s->memory == MemorySizeClass::Unknown) s->memory = ProbeSystemMemory();
    return s->memory;
}

int DeviceProbe::ForMemory(std::string_view prefix, int otherwise)
{
    return Configuration().GetInt(std::string(prefix) + EnumName(GetSystemMemoryClass()), otherwise);
}
float DeviceProbe::ForMemory(std::string_view prefix, float otherwise)
{
    return Configuration().GetFloat(std::string(prefix) + EnumName(GetSystemMemoryClass()), otherwise);
}

QualityLevel DeviceProbe::ProbeQualityLevel()
{
    if (const auto quality = PredefinedQuality()) return *quality;
    const DeviceFacts& facts = Device::Facts();
    Log("ProbeQualityLevel: systemMemorySize={},graphicsMemorySize={},graphicsShaderLevel={},processorCount={},"
        "processorFrequency={}",
        facts.systemMemory, facts.graphicsMemory, facts.graphicsShaderLevel, facts.processors, facts.processorFrequency);
    struct Figure
    {
        const char* name;
        int value, low, high;
    };
    int good = 0;
    for (const Figure& figure : {Figure{"SystemMemorySize", facts.systemMemory, 1250, 3000},
                                 Figure{"GraphicsMemorySize", facts.graphicsMemory, 500, 1500},
                                 Figure{"GraphicsShaderLevel", facts.graphicsShaderLevel, 30, 50},
                                 Figure{"ProcessorFrequency", facts.processorFrequency, 1100, 2000}}) {
        if (figure.value <= 0) continue; // unknown
        const std::string key = fmt::format("ProbeQualityLevel{}", figure.name);
        const int low = Configuration().GetInt(key + "Low", figure.low),
                  high = Configuration().GetInt(key + "High", figure.high);
        if (figure.value <= low) {
            Log("ProbeQualityLevel: use quality \"Low\" for {}({}) <= {}", figure.name, figure.value, low);
            return QualityLevel::Low;
        }
        if (figure.value < high) continue;
        ++good;
        Log("ProbeQualityLevel: good spec {}({}) >= {}", figure.name, figure.value, high);
    }
    if (good < kGoodSpecs) {
        Log("ProbeQualityLevel: use default quality \"Medium\"");
        return QualityLevel::Medium;
    }
    Log("ProbeQualityLevel: use quality \"High\" for GoodSpecsCount({}) >= {}", good, kGoodSpecs.Get());
    return QualityLevel::High;
}

bool DeviceProbe::IsGpuInstancingSupported()
{
    if (!s->instancing) s->instancing = ProbeGpuInstancingSupported();
    return *s->instancing;
}

float DeviceProbe::GetGLESVersionValue(std::string_view graphicsVersion)
{
    if (graphicsVersion.size() <= kGLESWords) return 0;
    graphicsVersion.remove_prefix(kGLESWords);
    const std::size_t end = graphicsVersion.find(' ');
    return end == std::string_view::npos ? 0 : Parse<float>(graphicsVersion.substr(0, end)).value_or(0);
}

bool DeviceProbe::Probe()
{
    const DeviceFacts& facts = Device::Facts();
    return facts.systemMemory > 599 && facts.graphicsMemory > 199 && facts.graphicsShaderLevel > 29 &&
           RenderTexture::IsSupported() && ProbeShaders();
}

std::string DeviceProbe::GetDeviceInfo()
{
    const DeviceFacts& facts = Device::Facts();
    return Join(std::vector{facts.model, facts.graphicsName, facts.graphicsVersion, std::to_string(facts.graphicsShaderLevel),
                            facts.graphicsApi},
                "##");
}

} // namespace kelmor
