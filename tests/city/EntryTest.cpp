#include "CityTest.h"
#include "SourceFolder.h"

namespace kelmor
{
namespace
{

struct Ears final : SoundPlayer
{
    Ears() { s_current = this; }
    ~Ears() override { s_current = nullptr; }
    void PlayUISound(std::string_view name) override { sounds.emplace_back(name); }
    void PlayMusic(std::string_view name) override { music = name; }
    void SetAmbience(bool isHeard, std::string_view) override { ambience = isHeard; }
    std::vector<std::string> sounds;
    std::string music;
    bool ambience = false;
};

TEST_F(CityTest, AllBuildingsStandAndOneOpensWithLevelFive)
{
    Enter();
    for (int type = BUILDING_CASTLE; type < BUILDING_END; ++type)
        EXPECT_EQ(IsRuin(BuildingType(type)), type == BUILDING_ALLIANCE) << type;
    Run(1.1);
    EXPECT_EQ(Object::FindAll<UIBuildingHUD>().size(), std::size_t(BUILDING_END - BUILDING_CASTLE));
    const UIBuildingHUD& locked = *Building(BUILDING_ALLIANCE).ShownHUD();
    EXPECT_EQ(locked.labelName->GetText(), "Alliance Hall  2-2") << "and which victory opens it";
    EXPECT_EQ(locked.labelName->Look().color, locked.LockNameColor);

    server.With("ansa",
                [](practice::Player& player) { player.Send<MSG_GAME_DATA_UPDATE_NTY>({.data = GameDataSync{.level = 5}}); });
    PlayerMgr::Instance().GetNameById("10010000099"); // the next batch brings it
    ASSERT_TRUE(Wait("the new level", [] { return Me().Level() == 5; }));
    EXPECT_FALSE(IsRuin(BUILDING_ALLIANCE));
    const Vec2 from = CityCamera::Instance()->Offset(), to = Building(BUILDING_ALLIANCE).cameraOffset;
    Run(0.1);
    const Vec2 onTheWay = CityCamera::Instance()->Offset();
    EXPECT_GT(glm::distance(from, onTheWay), 0.01f) << "it glides";
    EXPECT_GT(glm::distance(onTheWay, to), 0.05f);
    Run(1.1);
    EXPECT_LT(glm::distance(CityCamera::Instance()->Offset(), to), 0.02f);
    const UIBuildingHUD& open = *Building(BUILDING_ALLIANCE).ShownHUD();
    EXPECT_EQ(open.labelName->Look().color, open.UnlockNameColor);
    EXPECT_TRUE(open.IsActive());
    EXPECT_EQ(Count(LogKind::Exception), 0);
}

TEST_F(CityTest, ARefusedPlayerEntersTheCityAsItWas)
{
    BuildingBehavior::Instance().ResetBuildingInst({{.type = BUILDING_CASTLE}});
    server.Next({.on = "MSG_MANOR_ENTER_REQ", .refuse = SYSTEM});
    Enter();
    EXPECT_FALSE(IsRuin(BUILDING_CASTLE));
    EXPECT_THAT(voice.Boxes(), ElementsAre("ERROR/SYSTEM"));
}

// If the city's data can't be loaded, the request is repeated and the player is told.
TEST_F(CityTest, WhoGetsNoCityAsksAgainAndIsTold)
{
    server.Next({.on = "MSG_MANOR_ENTER_REQ", .refuse = SYSTEM});
    server.Next({.on = "MSG_MANOR_ENTER_REQ", .bare = true});
    server.Next({.on = "MSG_MANOR_ENTER_REQ", .mute = true});
    server.Next({.on = "MSG_MANOR_ENTER_REQ", .fail = SYSTEM});
    Ask();
    ASSERT_TRUE(Wait("the notice", [&] { return voice.Find("NO_ANSWER_TEXT"); }, 60));
    EXPECT_FALSE(CityCamera::Instance());
    EXPECT_TRUE(voice.Press("NO_ANSWER_TEXT"));
    ASSERT_TRUE(Arrives());
    EXPECT_FALSE(IsRuin(BUILDING_CASTLE));
    EXPECT_THAT(voice.Boxes(), IsEmpty());
}

TEST_F(CityTest, WaitsForALoadThatIsUnderWay)
{
    LogIn();
    LevelMgr::Instance().LoadLevelAsync("Empty");
    GameModes::Instance().Open();
    ManorMgr::Instance().HandleManorEnterRsp({});
    EXPECT_EQ(CityCamera::Instance(), nullptr);
    GameModes::Instance().ChangeGameMode(GAMEMODE_MANOR);
    EXPECT_TRUE(Wait("the city", [] { return CityCamera::Instance() != nullptr; }));
}

TEST_F(CityTest, ALateAnswerLeadsNobodyBack)
{
    Enter();
    ASSERT_TRUE(GameModes::Instance().ChangeGameMode(GAMEMODE_CAMPAIGN));
    ASSERT_TRUE(Wait("the map", [] { return LevelMgr::Instance().IsFinished() && GameModes::Instance().HasWorld(); }));
    const int loads = LevelMgr::Instance().Loads();
    ManorMgr::Instance().HandleManorEnterRsp({});
    Run(1);
    EXPECT_EQ(LevelMgr::Instance().Loads(), loads);
}

// The second try starts by itself, the next one when the player agrees.
class FailedCityTest : public CityTest
{
protected:
    void Fail(int loads)
    {
        SetResourceFolder(folder.path);
        Ask();
        ASSERT_TRUE(Wait("the loads",
                         [&] { return std::ranges::count(log, "Failed to load \"scenes/City\".", &LogEntry::text) == loads; }));
        SetResourceFolder(SourceFolder("data"));
    }
};

TEST_F(FailedCityTest, IsLoadedOnceMore)
{
    Fail(1);
    EXPECT_TRUE(Arrives());
    EXPECT_THAT(voice.Boxes(), IsEmpty());
}

TEST_F(FailedCityTest, AndThenAsThePlayerWishes)
{
    Fail(2);
    Run(5);
    EXPECT_FALSE(CityCamera::Instance());
    EXPECT_TRUE(voice.Press("CITY/LOAD_FAILED_TEXT"));
    EXPECT_TRUE(Arrives());
}

TEST_F(CityTest, AsksUntilTheCityAnswers)
{
    LogIn();
    Configuration().Load("EnterCityHelperEnabled=true\nEnterCityCheckInterval=2\n", "test");
    server.Next({.on = "MSG_MANOR_ENTER_REQ", .delay = 5});
    GameModes::Instance().Open();
    ASSERT_TRUE(SwitchIn(ContextNodeType::Manor));
    Run(4);
    EXPECT_EQ(std::ranges::count(log, "EnterCityHelper: still working on it", &LogEntry::text), 1);
    ASSERT_TRUE(Arrives());
    EXPECT_FALSE(ManorMgr::Instance().GetObject().Get<EnterCityHelper>());
    EXPECT_EQ(server.Count(MSG_MANOR_ENTER_REQ), 1);
}

TEST_F(CityTest, HolidaysAndThePlayersChoiceDressTheCity)
{
    struct Case
    {
        const char* settings;
        std::optional<CityData> chosen;
        const char* scene;
    };
    const CityData snow{.myCurrentCity = "Snow"}, festive{.myCurrentCity = "Snow", .useHoilday = true}, none{};
    const char *easter = "UseSalePromotionTheme=false\nHoliday=Easter\n",
               *quiet = "UseSalePromotionTheme=false\nHoliday=NoHoliday\n";
    for (const Case& one :
         {Case{easter, {}, "City@Easter"},
          {easter, snow, "City@Snow"},
          {easter, festive, "City@Easter"},
          {easter, none, "City"},
          {quiet, festive, "City"},
          {quiet, {}, "City"},
          {"Holiday=Easter\n", {}, "City"}, // only the sale counts
          {"UseSalePromotionTheme=false\nHoliday=Easter\nHolidayCityVisualSettingsEnabled=false\n", snow, "City"}}) {
        Configuration().Clear();
        Configuration().Load(one.settings, "test");
        Me().cityData = {};
        if (one.chosen) Me().cityData = *one.chosen;
        ManorMgr::Instance().ManorUrl = "City";
        EXPECT_EQ(ManorMgr::Instance().SceneName(), one.scene) << one.settings;
    }
}

struct Walkers final : ITask
{
    bool TaskHasProgress() const override { return true; }
    float TaskProgress() const override { return progress; }
    std::string TaskDescription() const override { return {}; }
    float progress = 0.5f;
};

TEST_F(CityTest, WaitsForWalkersAndDressesOnce)
{
    static Walkers s_walkers;
    static std::vector<std::string> s_holidays;
    const auto walkers = std::exchange(CityFeatures::s_walkers, []() -> ITask* { return &s_walkers; });
    const auto celebrate = CityFeatures::s_celebrate;
    CityFeatures::s_celebrate = [](const std::string& holiday) { s_holidays.push_back(holiday); };
    Ask();
    ASSERT_TRUE(Wait("the scene", [] { return CityCamera::Instance() != nullptr; }));
    Run(5);
    EXPECT_EQ(GameUI::CurrentScreen(), "Loading");
    s_walkers.progress = 1;
    ASSERT_TRUE(Arrives());
    ManorMgr::Instance().HandleManorEnterRsp({});
    Run(5);
    EXPECT_THAT(s_holidays, ElementsAre("Home"));
    CityFeatures::s_walkers = walkers;
    CityFeatures::s_celebrate = celebrate;
}

class TestHall : public Component, public IGameDialog
{
    PLAIN_COMPONENT(TestHall)
    void OnOpen(const Passby&) override {}
};

TEST_F(CityTest, IndoorsTheCityIsntHeard)
{
    Ears ears;
    LogIn();
    Configuration().Load("MusicCity=harps\n", "test");
    GameModes::Instance().Open();
    ASSERT_TRUE(SwitchIn(ContextNodeType::Manor));
    ASSERT_TRUE(Arrives());
    EXPECT_EQ(ears.music, "harps");
    EXPECT_TRUE(ears.ambience);
    Screens().Add<TestPlace>("Armory", {.indoors = true});
    Dialogs().Add<TestHall>("CastleInfo", {.indoors = true});
    GameUI::CloseDialog("CastleInfo"); // it isn't open
    GameUI::SwitchScreen("Armory", false);
    GameUI::OpenDialog("CastleInfo");
    EXPECT_FALSE(ears.ambience);
    Run(0.5);
    GameUI::SwitchScreen("Manor", false);
    EXPECT_FALSE(ears.ambience);
    GameUI::CloseDialog("CastleInfo");
    EXPECT_TRUE(ears.ambience);
}

TEST_F(CityTest, APreviewShowsAnEmptyCity)
{
    Enter();
    const int asked = server.Count(MSG_MANOR_ENTER_REQ);
    ManorMgr::Instance().Request("PreviewManor");
    ASSERT_TRUE(Wait("the screen", [] { return GameUI::CurrentScreen() == "Empty"; }));
    for (int type = BUILDING_CASTLE; type < BUILDING_END; ++type)
        for (const Ref<Object>& look : Building(BuildingType(type)).buildingLeveled) EXPECT_FALSE(look->IsActive()) << type;
    EXPECT_EQ(server.Count(MSG_MANOR_ENTER_REQ), asked);
}

} // namespace
} // namespace kelmor
