#include "assets/characters/CharacterLoader.h"
#include "city/CityTest.h"
#include "engine/Guard.h"
#include "engine/Physics.h"
#include "engine/Sky.h"
#include "server/Time.h"

#include <set>

// The city's people, time of day, weather and airships.
namespace kelmor
{
using namespace proto;

namespace
{
class LifeTest : public CityTest
{
protected:
    static std::vector<std::string> WhoWalks()
    {
        std::vector<std::string> names;
        for (const Ref<CityVisualEntity>& walker : CityTroopVisual::Instance()->Entities())
            if (walker) names.push_back(walker->GetObject().Get<CharacterDef>()->prefabName);
        return names;
    }
    static long CountOf(const std::vector<std::string>& names, std::string_view part)
    {
        return std::ranges::count_if(names, [part](const std::string& name) { return name.find(part) != name.npos; });
    }
};

TEST_F(LifeTest, DefendersWalkAndTownspeopleFillTheRest)
{
    server.With("ansa", [](practice::Player& player) {
        auto& data = player.Change<MSG_PLAYER_DATA_RSP>();
        data.defenders.Make().heros = {{.id = "HC002", .row = 0, .column = 0},
                                       {.id = "HC001", .row = 1, .column = 0},
                                       {.id = "HC003", .row = 2, .column = 0}};
    });
    Enter();
    const auto walkers = WhoWalks();
    EXPECT_EQ(walkers.size(), 7u);
    EXPECT_EQ(CountOf(walkers, "HC101"), 3);
    EXPECT_EQ(CountOf(walkers, "MC002"), 4);

    // People walk around, and each exists only once.
    const Vec3 before = CityTroopVisual::Instance()->Entities().front()->GetObject().Position();
    Run(20);
    const Vec3 now = CityTroopVisual::Instance()->Entities().front()->GetObject().Position();
    EXPECT_GT(glm::length(now - before), 1);
    EXPECT_LT(std::abs(now.x), 80);
    ManorMgr::Instance().onCityLoaded();
    Run(1);
    EXPECT_EQ(WhoWalks().size(), 7u);
}

TEST_F(LifeTest, NoWayLeadsThroughTheFountain)
{
    constexpr float kRim = 6, kPerson = 1;
    Enter();
    const Vec3 fountain = Building(BUILDING_COURTYARD).GetObject().Position();
    int ways = 0;
    for (const CityTroopVisualPoint* place : Object::FindAll<CityTroopVisualPoint>())
        for (const auto& neighbour : place->neighbors) {
            const Vec3 from = place->GetObject().Position(), way = neighbour->GetObject().Position() - from;
            const float nearest = std::clamp(glm::dot(fountain - from, way) / glm::dot(way, way), 0.0f, 1.0f);
            EXPECT_GT(glm::distance(from + way * nearest, fountain), kRim + kPerson)
                << place->GetObject().Name() << " to " << neighbour->GetObject().Name();
            ++ways;
        }
    EXPECT_GT(ways, 20);
}

TEST_F(LifeTest, NobodyWaitsForAModelThatDoesntExist)
{
    Enter();
    auto& city = *CityTroopVisual::Instance();
    EXPECT_EQ(city.TaskProgress(), 1);
    for (int i = 0; i < 5; ++i) city.CreateCharacter({.character = "RIG_ZZ999_Nobody"});
    ASSERT_TRUE(Wait("all answers", [&] { return city.TaskProgress() == 1; }));
    EXPECT_EQ(WhoWalks().size(), 7u);
}

TEST_F(LifeTest, AChallengeMayEndWhileItsFigureLoads)
{
    Enter();
    static bool s_isOn = true;
    static kelmor::Event<> s_update;
    static std::string s_model;
    s_model = WhoWalks().front();
    const Entrance before =
        std::exchange(Entrances::Of("DailyChallenge"),
                      Entrance{.isOn = [] { return s_isOn; },
                               .open = [](const std::string&) {},
                               .onUpdate = []() -> auto& { return s_update; },
                               .figure = [](bool) { return std::optional(EntranceFigure{.model = s_model}); }});
    const Guard back = [&before] { Entrances::Of("DailyChallenge") = before; };
    auto& slot = Object::Make("challenger").Add<CityTroopVisualCfg>();
    slot.cfg_type = CityTroopVisualCfg::Type::DailyChallenge;
    const auto seen = [&] { return CharacterLoader::IsEmpty() && WhoWalks().size() == (s_isOn ? 8u : 7u); };
    slot.CreateCityTroop();
    s_isOn = false;
    s_update();
    EXPECT_FALSE(CharacterLoader::IsEmpty()) << "it is still loading";
    EXPECT_TRUE(Wait("nobody", seen, 10));
    EXPECT_FALSE(slot.Figure());
    s_isOn = true;
    s_update();
    EXPECT_TRUE(Wait("the challenger", seen, 10));
    EXPECT_TRUE(slot.Figure());

    const Ref<Object> first(slot.Figure());
    s_model = WhoWalks().at(1);
    s_update();
    EXPECT_TRUE(Wait("another one", [&] { return seen() && slot.Figure(); }, 10));
    EXPECT_FALSE(first) << "the one before has left";
}

// ---- the clock

class Clockwork : public EngineTest
{
protected:
    Object& sky = Object::Make("sky");
};

TEST_F(Clockwork, ADayPassesInFourMinutes)
{
    Object::Make("clock").Add<DayTimeSimulator>();
    Frame();
    EXPECT_EQ(DayTimeSimulator::TimeOfDay(), 54000);
    Run(240.5);
    EXPECT_NEAR(DayTimeSimulator::TimeOfDay(), 54000, 400);
    DayTimeSimulator::SetTimeOfDay(86000);
    Run(10);
    EXPECT_NEAR(DayTimeSimulator::TimeOfDay(), 3200, 200);
}

TEST_F(Clockwork, TheSunFadesBeforeItSets)
{
    auto& course = Object::MakeInactive("course");
    course.Add<Light>();
    auto& sun = course.Add<DayLightController>();
    sun.DayColor = kWhite;
    sun.NightColor = kBlack;
    course.SetActive(true);
    Frame();
    struct
    {
        float hour, strength;
    } const hours[]{{12, 0.5f}, {16, 0.5f}, {17, 0.25f}, {18, 0}, {0, 0.5f}};
    for (const auto& [hour, strength] : hours) {
        DayTimeSimulator::SetTimeOfDay(hour * 3600);
        EXPECT_NEAR(sun.light->strength, strength, 0.001f) << hour;
    }
    EXPECT_FALSE(DayTimeSimulator::IsDayTime(21599.9f));
    EXPECT_TRUE(DayTimeSimulator::IsDayTime(21600));
    EXPECT_FALSE(DayTimeSimulator::IsDayTime(64800));
}

TEST_F(Clockwork, TheAirFadesAlsoOverMidnight)
{
    sky.SetActive(false);
    sky.Add<Atmosphere>();
    auto& air = sky.Add<SkyboxController>();
    const Color night = kBlack, day = kWhite, evening{0.5f, 0.5f, 0.5f};
    air.configs = {{0, night, night, night}, {21600, day, day, day}, {64800, evening, evening, evening}};
    sky.SetActive(true);
    Frame();
    struct
    {
        float time, ambient;
    } const times[]{{0, 0.25f}, {900, 0.125f}, {1800, 0}, {21600, 0.5f}, {40000, 1}, {64800, 0.75f}, {85500, 0.375f}};
    for (const auto& [time, ambient] : times) {
        DayTimeSimulator::SetTimeOfDay(time + 1);
        EXPECT_NEAR(SceneLook::Current().ambient.r, ambient, 0.01f) << time;
    }
    sky.SetActive(false);
    EXPECT_EQ(Sky::top, Sky::kUsual);
}

// ---- the weather

TEST_F(Clockwork, CloudsKeepTheirNumber)
{
    auto& weather = Object::Make("weather").Add<WeatherMgr>();
    weather.randomSwitchInterval = 0;
    weather.cloudMgr = FindTemplate("city/Clouds");
    weather.rainMgr = FindTemplate("city/Rains");
    weather.weathers = {{"clear"}, {"cloudy", WeatherLevel::Low}, {"wet", WeatherLevel::Low, WeatherLevel::High}};
    weather.cloudCfgs = {{3, 6, 10}};
    weather.SwitchTo(0);
    EXPECT_TRUE(weather.GetObject().Children().empty());
    weather.SwitchTo(1);
    Run(3);
    const Object& clouds = *weather.GetObject().Children().front();
    EXPECT_EQ(clouds.Children().size(), 6u);
    weather.SwitchTo(2);
    const auto* rain = weather.GetObject().GetBelow<RainMgr>();
    ASSERT_TRUE(rain);
    EXPECT_EQ(rain->Level(), WeatherLevel::High);
    EXPECT_EQ(rain->GetObject().Children().size(), 1u);
    weather.SwitchTo(0);
    Frame();
    EXPECT_TRUE(rain->GetObject().Children().empty());
}

// ---- how it looks

TEST_F(LifeTest, AHolidayEndsByItself)
{
    HolidayMgr::Init("FeastSpirit", 1, 3600, {"Varn"});
    const auto abilityOf = [](const char* race) { return HeroTables::GetHeroRaceInfo(race)->Ability; };
    EXPECT_EQ(abilityOf("Varn"), "FeastSpirit");
    EXPECT_EQ(abilityOf("Weald"), "WealdWind");
    Frame(3599);
    EXPECT_TRUE(HolidayMgr::Valid("Varn"));
    Frame(1);
    EXPECT_FALSE(HolidayMgr::Valid("Varn"));
    EXPECT_EQ(abilityOf("Varn"), "VarnHearth");
}

TEST_F(LifeTest, OnEachSundayAnotherPeopleFeasts)
{
    constexpr std::time_t kSunday = 1'798'329'600; // 27 December 2026
    std::set<std::string> peoples;
    for (int week = 0; week < 4; ++week) {
        practice::s_saidTime = kSunday + week * 604'800 + 3600;
        LogIn();
        for (const char* race : {"Varn", "Weald", "Delve", "Pass"})
            if (HolidayMgr::Valid(race)) peoples.insert(race);
        EXPECT_EQ(Me().cityData->hoilday, "Feast");
        EXPECT_TRUE(Me().cityData->useHoilday);
    }
    EXPECT_EQ(peoples.size(), 4u);
    const auto offersFeast = [] { return std::ranges::count(MgrResCityTheme::Owned(), "Theme_Feast") == 1; };
    EXPECT_TRUE(offersFeast());
    Frame(86'400);
    EXPECT_FALSE(offersFeast()) << "the server would refuse it";
    practice::s_saidTime = kSunday + 86'400;
    LogIn();
    EXPECT_FALSE(HolidayMgr::InHoliday());
    EXPECT_FALSE(Me().cityData->useHoilday);
    practice::s_saidTime = 0;
}

TEST_F(LifeTest, AnotherLookIsChosenAndTheGameBeginsAnew)
{
    server.With("ansa",
                [](practice::Player& player) { player.Give({{.thing = GameItem, .count = 1, .key = "Theme_Winter"}}); });
    Enter();
    static bool s_restarts = false;
    OnRestartAsked().Add([](double) { s_restarts = true; });
    Show(UICityThemeList{MgrResCityTheme::Owned()});
    ASSERT_TRUE(Press("Theme_Winter"));
    ASSERT_TRUE(voice.Press("THEME_USE_CONTENT", false));
    Run(1);
    EXPECT_EQ(Me().cityData->myCurrentCity, "Home");
    ASSERT_TRUE(Press("Theme_Winter"));
    ASSERT_TRUE(voice.Press("THEME_USE_CONTENT"));
    ASSERT_TRUE(Wait("the restart", [] { return s_restarts; }));
    LogIn();
    EXPECT_EQ(Me().cityData->myCurrentCity, "Winter");
}

TEST_F(LifeTest, ALookIsALightAndItsDecoration)
{
    server.With("ansa", [](practice::Player& player) {
        player.Change<MSG_PLAYER_DATA_RSP>().playerCityData.Make().myCurrentCity = "Winter";
    });
    Enter();
    EXPECT_TRUE(Object::Find("snowmen"));
    EXPECT_FALSE(Object::Find("fields"));
    EXPECT_EQ(Object::Find("meadow")->Get<Renderer>()->MainColor(), Color::Hex(0xDDE6F0));
}

// ---- ships

TEST_F(LifeTest, AMerchantComesAndLeavesAtItsTime)
{
    Enter();
    Screens().Add<TestPlace>("Store");
    const auto land = [] {
        MerchantSelectHelper* ship = MerchantSelectHelper::Load("city/Airship");
        EXPECT_TRUE(ship);
        ship->shopName = "ScheduledMerchant1";
        ship->airShipPathId = "ShipSlot3";
        EXPECT_TRUE(ship->InitPath());
        return Ref(ship);
    };
    Ref<MerchantSelectHelper> ship = land();
    ship->FlyIn();
    const Vec3 far = ship->GetObject().Position();
    ship->SetLeaveTime(30);
    Run(12);
    const Vec3 dock = ship->GetObject().Position();
    EXPECT_GT(glm::length(far - dock), 100);
    Run(17);
    EXPECT_EQ(ship->GetObject().Position(), dock);
    Run(3);
    EXPECT_NE(ship->GetObject().Position(), dock);
    const Vec3 above = ship->GetObject().Position() + Vec3(0, 50, 0);
    const auto hit = Physics::Cast({above, {0, -1, 0}}, kAllLayers);
    EXPECT_FALSE(hit && hit->object == &ship->GetObject()) << "a leaving ship ignores taps";
    Run(10);
    EXPECT_FALSE(ship);

    // A ship whose time ended while the player was away isn't there any more.
    ship = land();
    ship->Park();
    EXPECT_EQ(ship->GetObject().Position(), dock);
    ship->FlyAway();
    ship->FlyIn(); // after the device has slept, a merchant can return while the ship is still leaving
    Run(12);
    ASSERT_TRUE(ship);
    EXPECT_EQ(ship->GetObject().Position(), dock);
    ship->GetObject().Parent()->SetActive(false);
    Frame();
    EXPECT_FALSE(ship);
}
} // namespace

} // namespace kelmor
