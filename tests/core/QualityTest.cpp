#include "assets/ResourceMgr.h"
#include "config/SheetSource.h"
#include "core/GameCore.h"
#include "core/GameQualities.h"
#include "core/HalcyraMgr.h"
#include "core/Nodes.h"
#include "core/QualityTuner.h"
#include "core/ResolutionSelector.h"
#include "engine/Device.h"
#include "engine/Fog.h"
#include "engine/FrameRate.h"
#include "engine/Preferences.h"
#include "engine/Renderer.h"
#include "platform/ReelvistaMgr.h"
#include "support/EngineTest.h"
#include "support/MoreSheets.h"

#include <gmock/gmock.h>

namespace kelmor
{
namespace
{

class QualityTest : public EngineTest
{
protected:
    QualityTest()
    {
        MoreSheets::Use({{"DeviceModelAndroid", ",Model,Quality\na,POCKET,High\n"},
                         {"QualitySwitch", ",Name,Low,Medium,High,Ultra\nq,banners,false,true,true,true\n"}});
        PutQualities();
        Device::Facts().model = "Pocket";
        Device::Facts().processors = 4;
    }
    ~QualityTest() override
    {
        ResourceMgr::SetExternalLoader(nullptr, nullptr);
        SetSheetSource(nullptr);
        Device::Reset();
        FrameRate::SetTarget(60);
        SceneLook::detail = SceneLook::Detail::Usual;
        Fog::isAllowed = true;
    }
    static void PutQualities()
    {
        ResourceMgr::SetExternalLoader(
            [](std::string_view, std::string_view name, std::string_view) -> AssetPtr {
                if (name != "qualities") return nullptr;
                return std::make_shared<Asset>(Asset{"qualities", "GameObject", ".template",
                                                     "qualities\n    [GameQualities]\n        levels:\n"
                                                     "            - Low no no yes 3 0.5 no\n"
                                                     "            - Medium yes yes no 2 1 yes\n"
                                                     "            - High yes yes no 1 1 yes\n"});
            },
            nullptr);
    }
    void BeginAgain() const // the program's next start
    {
        Preferences::Save();
        SessionBase::DropAll();
        ReadAnew();
        PutQualities();
        GameQualities::Load();
    }
};

TEST_F(QualityTest, TwoProcessorsHaveNoTimeForSmoothEdges)
{
    Device::Facts().processors = 2;
    GameQualities::Load();
    EXPECT_EQ(GameQualities::Level(), QualityLevel::High);
    EXPECT_EQ(SceneLook::detail, SceneLook::Detail::Usual);
}

TEST_F(QualityTest, IsFoundOutOnceAndRemembered)
{
    GameQualities::Load();
    EXPECT_EQ(GameQualities::Level(), QualityLevel::High); // the device's
    EXPECT_EQ(SceneLook::detail, SceneLook::Detail::Full);
    GameQualities::SetRecommendedQualityLevel(QualityLevel::Medium);
    EXPECT_EQ(GameQualities::Level(), QualityLevel::High); // counts for the next start
    BeginAgain();
    EXPECT_EQ(GameQualities::Level(), QualityLevel::Medium);

    int told = 0;
    GameQualities::onQualityLevelChange().Add([&told](QualityLevel) { ++told; });
    GameQualities::SetLevel(QualityLevel::Medium);
    GameQualities::SetLevel(QualityLevel::Low);
    EXPECT_EQ(told, 1);
    EXPECT_EQ(SceneLook::detail, SceneLook::Detail::Low); // shadows and edges, at once
    EXPECT_FALSE(Fog::isAllowed);
    BeginAgain();
    EXPECT_EQ(GameQualities::Level(), QualityLevel::Low);
    EXPECT_EQ(GameQualities::Settings().troopCapFactor, 0.5f);

    Preferences::SetText("QualityLevel", "Splendid");
    BeginAgain();
    EXPECT_EQ(GameQualities::Level(), QualityLevel::Medium); // the settings' own
    EXPECT_EQ(Count(LogKind::Warning), 1);
    GameQualities::SetLevel(QualityLevel::Ultra); // nothing says what that is: what was stays
    EXPECT_EQ(GameQualities::Settings().name, "Medium");
    EXPECT_EQ(Count(LogKind::Error), 1);
}

TEST_F(QualityTest, PartsOfScenesComeAndGoWithTheLevel)
{
    GameQualities::Load();
    const auto make = [](const char* key, QualityLevel from, bool isOn) {
        Object& object = Object::MakeInactive("part");
        auto& light = object.Add<Light>();
        light.SetEnabled(isOn);
        auto& part = object.Add<GameQualitySwitch>();
        part.targets = {light};
        part.configKey = key;
        part.beginQuality = from;
        object.SetActive(true);
        return Ref<Light>(light);
    };
    const auto bySheet = make("banners", QualityLevel::Ultra, false), byRange = make("nobody", QualityLevel::High, false);
    EXPECT_TRUE(bySheet->IsEnabled() && byRange->IsEnabled());
    GameQualities::SetLevel(QualityLevel::Medium);
    EXPECT_TRUE(bySheet->IsEnabled() && !byRange->IsEnabled());
    GameQualities::SetLevel(QualityLevel::Low);
    EXPECT_FALSE(bySheet->IsEnabled() || byRange->IsEnabled());
}

TEST_F(QualityTest, FewerPixelsAreDrawnBehindTheCover)
{
    static std::string seen;
    seen.clear();
    ResolutionSelector::s_cover = [](bool covered) { seen += fmt::format("{}{} ", covered, Device::Facts().screenWidth); };
    DeviceFacts& device = Device::Facts();
    device.screenWidth = 2560;
    device.screenHeight = 1440;
    device.platform = "Linux";
    ResolutionSelector::Create();
    GameQualities::Load();
    ResolutionSelector& selector = *ResolutionSelector::Current();
    selector.ResetResolution();
    EXPECT_FALSE(selector.IsSwitchRequired());
    GameQualities::SetLevel(QualityLevel::Low);
    EXPECT_TRUE(selector.IsSwitchRequired());
    EXPECT_EQ(device.screenWidth, 2560);
    ResolutionSelector::SwitchIfRequired();
    Run(0.2);
    EXPECT_EQ(device.screenWidth, 1280);
    EXPECT_EQ(device.screenHeight, 720);
    GameQualities::SetLevel(QualityLevel::High);
    selector.RealSwitch();
    EXPECT_EQ(device.screenHeight, 1440);
    EXPECT_EQ(seen, "true2560 false1280 ");

    device.platform = "Elsewhere";
    GameQualities::SetLevel(QualityLevel::Low);
    EXPECT_FALSE(selector.IsSwitchRequired());
    ResolutionSelector::s_cover = nullptr;
}

TEST_F(QualityTest, TheTunerProposesWhatDiffers)
{
    struct Library : TunerLibrary
    {
        bool Start() override { return true; }
        void SetAnnotation(const TunerAnnotation& now) override { places.push_back(now.currentEnvironment); }
        void SetFidelity(int level) override { fidelity = level; }
        std::vector<int> places;
        int fidelity = -1;
    } library;
    GameQualities::Load();
    QualityTuner::Init();
    Run(0.1);
    QualityTuner::UpdateFidelityParameters(); // the library never starts here, so nothing is sent
    TunerLibrary::Set(&library);
    GameCore::Instance().GetObject().DestroyNow();
    BeginAgain();
    QualityTuner::Init();
    Run(0.1);
    EXPECT_EQ(library.fidelity, 2);
    for (const char* level : {"CityCampaign", "Reg2@SVS", "Reg2", "SiegeMain"}) QualityTuner::UpdateEnvironment(level);
    ClientContext::Instance().onContextInto(ContextNodeType::HeroTempleSelect);
    EXPECT_THAT(library.places, testing::ElementsAre(TunerAnnotation::City, TunerAnnotation::City, TunerAnnotation::Battlefield,
                                                     TunerAnnotation::Siegemain, TunerAnnotation::Herotemple));
    for (const int level : {2, 4, -1}) library.onFidelity(level);
    EXPECT_FALSE(GameQualities::PromptQualityLevelValid());
    library.onFidelity(1);
    EXPECT_EQ(GameQualities::Proposed(), QualityLevel::Medium);
    EXPECT_FALSE(GameQualities::ImproveQualityLevel());
    TunerLibrary::Set(nullptr);
}

TEST_F(QualityTest, RemoteSettingsAreKeptForTheNextStart)
{
    HalcyraMgr::GotSettings(R"({"TroopCapFactor":0.5,"RecommendedQualityLevel":"Low"})", false, "small devices");
    EXPECT_EQ(GameQualities::RecommendedQualityLevel(), QualityLevel::Low);
    EXPECT_EQ(Preferences::GetText("SegmentName"), "Low");
    HalcyraMgr::GotSettings("{broken", false, "");
    HalcyraMgr::GotSettings(R"({"RecommendedQualityLevel":"Splendid"})", false, "");
    EXPECT_EQ(GameQualities::RecommendedQualityLevel(), QualityLevel::Low);
    EXPECT_EQ(Count(LogKind::Warning), 2);
    HalcyraMgr::GotSettings("", true, "");
    EXPECT_FALSE(Preferences::Has("SegmentName"));
}

TEST_F(QualityTest, SomeDevicesMayRecord)
{
    Configuration().Load("ReelvistaEnabledDevices=;POCK;\nReelvistaDisabledDevices=pocket;tab", "test");
    EXPECT_TRUE(ReelvistaMgr::IsSupported()); // the list of allowed devices has priority
    Device::Facts().model = "TAB 3";
    EXPECT_FALSE(ReelvistaMgr::IsSupported());
    Configuration().Load("ReelvistaEnabled_Android=true", "test");
    EXPECT_FALSE(ReelvistaMgr::IsSupported());
    Device::Facts().model = "other";
    EXPECT_TRUE(ReelvistaMgr::IsSupported());
}

} // namespace
} // namespace kelmor
