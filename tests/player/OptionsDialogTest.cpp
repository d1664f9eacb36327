#include "core/GameQualities.h"
#include "core/LevelMgr.h"
#include "engine/Calendar.h"
#include "engine/Preferences.h"
#include "modes/city/QualityProposal.h"
#include "ui/options/FPSDisplay.h"
#include "ui/options/GameDialogOptions.h"
#include "ui/options/MemoryWarningListener.h"

#include "support/PlayerTest.h"

namespace kelmor
{
namespace
{

class OptionsDialogTest : public PlayerTest
{
protected:
    OptionsDialogTest()
    {
        GameQualities::SetLevel(QualityLevel::High);
        Open();
    }
    void Open()
    {
        GameUI::OpenDialog("Options", PlayerMgr::Instance());
        Run(0.5);
        dialog = root->GetObject().GetBelow<GameDialogOptions>();
        ASSERT_NE(dialog, nullptr);
    }
    UIToggle& Toggle(std::string_view setting) const
    {
        for (auto* helper : dialog->GetObject().GetAllBelow<UIGameSettingHelper>())
            if (helper->gameSettingMsg == setting) return *helper->GetObject().Get<UIToggle>();
        throw std::out_of_range(std::string(setting));
    }
    static void Tap(const UIButton& button)
    {
        button.GetObject().Tell(OnClick_);
        Frame();
    }
    GameDialogOptions* dialog = nullptr;
};

TEST_F(OptionsDialogTest, WhatIsMovedCountsAtOnceAndIsKeptOnce)
{
    EXPECT_FALSE(dialog->btnOkay->IsClickable());
    EXPECT_EQ(GameQualities::Level(), QualityLevel::High) << "opening it changes nothing";
    EXPECT_EQ(dialog->qualityBar->Value(), 1);
    dialog->musicBar->Set(0.125f);
    EXPECT_EQ(dialog->musicPercent->GetText(), "[8D8D8DFF](12%)");
    EXPECT_EQ(UserMgr::MusicVolume, 0.125f);
    dialog->qualityBar->Set(0);
    EXPECT_EQ(GameQualities::Level(), QualityLevel::Low);
    EXPECT_EQ(Preferences::GetText("QualityLevel"), "Low");
    Tap(Toggle("enemy_deploy_target_lines"));
    EXPECT_TRUE(UserMgr::EnemyDeployTargetLines) << "only when it is saved";
    EXPECT_TRUE(dialog->btnOkay->IsClickable());
    Tap(*dialog->btnOkay);
    EXPECT_FALSE(UserMgr::EnemyDeployTargetLines);
    EXPECT_EQ(UserMgr::GraphicQuality, 0);
    EXPECT_FALSE(dialog->btnOkay->IsClickable());
    EXPECT_TRUE(GameUI::IsDialogOpened("Options"));
}

TEST_F(OptionsDialogTest, BackTakesItBack)
{
    dialog->soundEffectBar->Set(0);
    dialog->qualityBar->Set(0);
    Tap(Toggle("building_name"));
    EXPECT_FALSE(UserMgr::BuildingName);
    dialog->OnBackKey();
    Run(0.5);
    EXPECT_FALSE(GameUI::IsDialogOpened("Options"));
    EXPECT_EQ(UserMgr::SoundEffectVolume, 1);
    EXPECT_TRUE(UserMgr::BuildingName);
    EXPECT_EQ(GameQualities::Level(), QualityLevel::High);
}

TEST_F(OptionsDialogTest, ATimeZoneIsFoundAgain)
{
    Tap(*dialog->btnTimeZone);
    Run(0.1);
    EXPECT_TRUE(dialog->timeZoneListPanel->IsActive());
    const auto& zones = PlayerMgr::GetTimeZoneList();
    const int london = static_cast<int>(std::ranges::find(zones, 0, &ResTimeZoneInfo::timeZoneOffset) - zones.begin());
    EXPECT_EQ(dialog->timeZoneGrid->Cell(london - 3), nullptr) << "the list begins at London";
    const UITimeZoneItem* row = dialog->timeZoneGrid->Cell(london + 2);
    ASSERT_NE(row, nullptr);
    Tap(*row->GetObject().GetBelow<UIButton>());
    EXPECT_FALSE(dialog->timeZoneListPanel->IsActive());
    const std::string chosen = dialog->btnTimeZone->GetText();
    UserMgr::SetTimeZone(zones[static_cast<std::size_t>(london) + 2].timeZoneOffset +
                         (WallClock::IsDaylightSaving() ? 3600 : 0));
    dialog->OnBackKey();
    Run(0.5);
    Open();
    EXPECT_EQ(dialog->btnTimeZone->GetText(), chosen);
    UserMgr::SetTimeZone(30600);
    dialog->OnBackKey();
    Run(0.5);
    Open();
    EXPECT_EQ(dialog->btnTimeZone->GetText(), "UTC 8.5");
}

TEST_F(OptionsDialogTest, TheTunersLevelIsOfferedOnceOnEachDevice)
{
    const std::string question = "The game would run more smoothly with a simpler picture. Set it to [b](quick)[/b]?";
    GameQualities::Propose(QualityLevel::Low);
    OfferQualityLevel();
    EXPECT_FALSE(voice.Press(question)) << "unless the settings ask the player";
    EXPECT_FALSE(GameQualities::PromptQualityLevelValid());

    Configure({{"EnableSetQualityLevelByPerformanceTuner", "true"}});
    for (const bool isFirst : {true, false}) {
        GameQualities::SetLevel(QualityLevel::High);
        GameQualities::Propose(QualityLevel::Low);
        OfferQualityLevel();
        EXPECT_EQ(voice.Press(question), isFirst);
        Frame();
        EXPECT_EQ(GameQualities::Level(), isFirst ? QualityLevel::Low : QualityLevel::High);
    }
}

TEST_F(OptionsDialogTest, TheFrameRateIsShownWhileItIsWanted)
{
    Device::Facts().screenWidth = 1280;
    Device::Facts().screenHeight = 720;
    Tap(Toggle("frame_rate"));
    Run(2.5);
    auto* shown = root->GetObject().GetBelow<FPSDisplay>();
    ASSERT_NE(shown, nullptr);
    EXPECT_EQ(shown->GetText(), "FPS:60@1280x720 High");
    Tap(Toggle("frame_rate"));
    EXPECT_FALSE(shown->IsActive());
}

TEST_F(OptionsDialogTest, AMemoryWarningHelpsOnceForEachPlace)
{
    MemoryWarningListener::Init();
    LevelMgr::Instance();
    const auto shrunk = [this] {
        return std::ranges::count_if(log, [](const LogEntry& entry) { return entry.text == "CharacterDef.ShrinkCache"; });
    };
    Device::WarnOfLowMemory("low");
    Device::WarnOfLowMemory("lower");
    EXPECT_EQ(shrunk(), 1);
    EXPECT_EQ(Count(LogKind::Error), 2) << "each is reported";
    for (const char* cache : {"LevelMgr.ShrinkCache", "UIUtility.ShrinkCache", "Sound cache cleared."})
        EXPECT_TRUE(std::ranges::any_of(log, [cache](const LogEntry& entry) { return entry.text == cache; })) << cache;
    LevelMgr::Instance().LoadLevelAsync("Empty");
    Device::WarnOfLowMemory("again");
    EXPECT_EQ(shrunk(), 2);
}

} // namespace
} // namespace kelmor
