#include "engine/Device.h"
#include "config/Session.h"
#include "config/SheetSource.h"
#include "core/DeviceProbe.h"
#include "core/KBuildSettings.h"
#include "engine/Numbers.h"
#include "engine/Preferences.h"
#include "support/EngineTest.h"

namespace kelmor
{
namespace
{

using Memory = DeviceProbe::MemorySizeClass;

class DeviceTest : public EngineTest
{
protected:
    DeviceTest()
    {
        std::filesystem::create_directories(folder.path + "/sheets");
        ReplaceFile(folder.path + "/sheets/DeviceModelAndroid.csv",
                    "Group,Model,Quality\na,MAKER POCKET_2,Ultra\na,maker small,High\na,MAKER ODD,Splendid\na,,Low\n");
        SetSheetSource(std::make_shared<FolderSheets>(folder.path + "/sheets"));
        Begin();
    }
    ~DeviceTest() override
    {
        Device::Reset();
        SessionBase::DropAll();
        SetSheetSource(nullptr);
    }
    static void Begin(const std::string& settings = "")
    {
        SessionBase::DropAll();
        Configuration().Load(settings, "test");
    }
    static QualityLevel Quality(int memory, int graphics, int shaders, int processor)
    {
        DeviceFacts& facts = Device::Facts();
        facts.systemMemory = memory;
        facts.graphicsMemory = graphics;
        facts.graphicsShaderLevel = shaders;
        facts.processorFrequency = processor;
        return DeviceProbe::ProbeQualityLevel();
    }
    static bool Instances(const char* api, const char* version, int shaders, const std::string& settings = "")
    {
        Begin(settings);
        DeviceFacts& facts = Device::Facts();
        facts.graphicsName = "Adreno (TM) 540";
        facts.graphicsApi = api;
        facts.graphicsVersion = version;
        facts.graphicsShaderLevel = shaders;
        return DeviceProbe::IsGpuInstancingSupported();
    }
};

TEST_F(DeviceTest, ThisVeryMachineCanPlay)
{
    EXPECT_TRUE(DeviceProbe::Probe());
    EXPECT_TRUE(DeviceProbe::IsGpuInstancingSupported()) << "characters share their animations";
}

TEST_F(DeviceTest, ALanguageKeepsItsCountry)
{
    const char* before = std::getenv("LANG");
    const std::string kept = before ? before : "";
    for (const auto& [said, language] : {std::pair{"pt_BR.UTF-8", "pt_BR"},
                                         {"zh_TW", "zh_TW"},
                                         {"ca_ES@valencia", "ca_ES"},
                                         {"de", "de"},
                                         {"C.UTF-8", "en"},
                                         {"POSIX", "en"},
                                         {"", "en"}}) {
        setenv("LANG", said, 1);
        Device::Reset();
        EXPECT_EQ(Device::Facts().language, language) << said;
    }
    before ? setenv("LANG", kept.c_str(), 1) : unsetenv("LANG");
}

TEST_F(DeviceTest, TheMemoryClassChoosesTheSettings)
{
    EXPECT_NE(DeviceProbe::GetSystemMemoryClass(), Memory::Unknown) << "from this very machine";
    for (const auto& [available, forced, expected] : {std::tuple{0, 0, Memory::Low},
                                                      {399, 0, Memory::Low},
                                                      {400, 0, Memory::Medium},
                                                      {600, 0, Memory::High},
                                                      {100, 2, Memory::Medium},
                                                      {100, 4, Memory::Low},
                                                      {700, -1, Memory::High}}) {
        Begin("CacheSize_Low=1\nCacheSize_Medium=2\nCacheSize_High=3\n");
        Preferences::SetInt("MemorySizeClass", forced);
        Device::Facts().availableMemory = available;
        EXPECT_EQ(DeviceProbe::GetSystemMemoryClass(), expected) << available << " " << forced;
        EXPECT_EQ(DeviceProbe::ForMemory("CacheSize_", 9), static_cast<int>(expected));
        EXPECT_EQ(DeviceProbe::ForMemory("OtherSize_", 9), 9);
    }
}

TEST_F(DeviceTest, TheFirstQualityFollowsTheHardware)
{
    Device::Facts().model = "Maker Unknown";
    EXPECT_EQ(Quality(0, 0, 0, 0), QualityLevel::Medium);
    EXPECT_EQ(Quality(1250, 0, 0, 0), QualityLevel::Low);
    EXPECT_EQ(Quality(1251, 0, 0, 0), QualityLevel::Medium);
    EXPECT_EQ(Quality(3000, 1500, 50, 1100), QualityLevel::Low) << "one weak figure is enough";
    EXPECT_EQ(Quality(3000, 600, 40, 2000), QualityLevel::High);
    EXPECT_EQ(Quality(3000, 600, 40, 1500), QualityLevel::Medium);
}

TEST_F(DeviceTest, AKnownModelHasItsOwnQuality)
{
    Device::Facts().model = "Maker Pocket,2";
    EXPECT_EQ(Quality(100, 0, 0, 0), QualityLevel::Ultra);
    for (const char* model : {"maker small", "Maker Odd", ""}) {
        Device::Facts().model = model;
        EXPECT_EQ(Quality(0, 0, 0, 0), QualityLevel::Medium) << model;
    }
}

TEST_F(DeviceTest, InstancingDependsOnTheGraphicsInterface)
{
    EXPECT_FALSE(Instances("", "", 99));
    EXPECT_FALSE(Instances("OpenGLES2", "OpenGL ES 2.0 x", 99));
    EXPECT_TRUE(Instances("Vulkan", "", 0));
    EXPECT_FALSE(Instances("OpenGLES3", "OpenGL ES 3.0 x", 34));
    EXPECT_TRUE(Instances("OpenGLES3", "OpenGL ES 3.0 x", 35));
    EXPECT_TRUE(Instances("OpenGLES3", "OpenGL ES 3.1 x", 0));
    EXPECT_FALSE(Instances("OpenGLCore", "4.5", 34));
    EXPECT_TRUE(Instances("Something", "", 35));
}

TEST_F(DeviceTest, OnlyNamedDevicesAreDenied)
{
    EXPECT_FALSE(Instances("Vulkan", "", 50, "GpuInstancingBlacklistGeneric=mali,adreno"));
    for (const char* list : {",", "mali,,powervr", "mali,"})
        EXPECT_TRUE(Instances("Vulkan", "", 50, fmt::format("GpuInstancingBlacklistGeneric={}", list))) << list;
    EXPECT_FALSE(Instances("OpenGLES3", "OpenGL ES 3.1 x", 50, "GpuInstancingBlacklistOpenGLES3=adreno"));
    EXPECT_TRUE(Instances("OpenGLCore", "", 50, "GpuInstancingBlacklistOpenGLES3=adreno"));
}

TEST_F(DeviceTest, TheVersionStandsBehindTheWords)
{
    for (const auto& [text, version] : {std::pair{"OpenGL ES 3.2 V@415.0", 3.2f},
                                        {"OpenGL ES 3.2", 0.0f},
                                        {"OpenGL ES ", 0.0f},
                                        {"", 0.0f},
                                        {"OpenGL ES  3", 0.0f},
                                        {"OpenGL ES x y", 0.0f}})
        EXPECT_EQ(DeviceProbe::GetGLESVersionValue(text), version) << text;
}

TEST_F(DeviceTest, TheBuildsSecretsComeFromItsEnvironment)
{
    ReplaceFile(folder.path + "/resources/KBuildSettings.txt",
                R"({"androidMinSdkVersion":"21","androidKeystorePassword":"HUSH","AndroidKeystorePassword":"HUSH"})");
    SetResourceFolder(folder.path);
    const KBuildSettings& settings = KBuildSettings::Instance();
    EXPECT_EQ(settings.androidMinSdkVersion, "21");
    EXPECT_EQ(settings.androidTargetSdkVersion, "24");
    EXPECT_EQ(KBuildSettings::AndroidKeystorePassword(), "");
    setenv("KELMOR_KEYSTORE_PASSWORD", "from outside", 1);
    EXPECT_EQ(KBuildSettings::AndroidKeystorePassword(), "from outside");
    unsetenv("KELMOR_KEYSTORE_PASSWORD");
}

} // namespace
} // namespace kelmor
