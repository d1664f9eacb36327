#include "app/gallery/Pictures.h"

#include "app/gallery/Shots.h"
#include "core/LevelMgr.h"
#include "core/Nodes.h"
#include "engine/Log.h"
#include "modes/challenges/DailyChallenge.h"
#include "modes/city/BuildingBehavior.h"
#include "modes/city/BuildingCtrl.h"
#include "modes/city/CityCamera.h"
#include "modes/city/ManorMgr.h"
#include "modes/city/life/Airships.h"
#include "modes/city/life/DayTime.h"
#include "modes/city/life/Holiday.h"
#include "modes/city/life/Walkers.h"
#include "modes/city/life/Weather.h"
#include "player/Player.h"
#include "ui/GameUI.h"

#include <fmt/format.h>

namespace kelmor
{
using namespace proto;

namespace
{
// Dressed as if the player had chosen it.
bool Enter(const std::string& look)
{
    Me().cityData = CityData{.myCurrentCity = look};
    HolidayController::Init(look);
    LevelMgr::Instance().ClearCache();
    SwitchTo(ContextNodeType::Manor, {key::IgnoreIdle = true});
    ManorMgr::Instance().Request("");
    Run(2);
    RunUntil([] { return LevelMgr::Instance().IsFinished(); }, 30);
    GameUI::SwitchWhenIdle("Manor", ManorMgr::Instance());
    Run(2);
    return GameUI::CurrentScreen() == "Manor" && CityCamera::Instance();
}

// Moves the camera close to a figure.
void GoTo(Object& eye, const Object& figure)
{
    eye.SetPosition(figure.Position() + Vec3(0, 9, -8));
    eye.SetRotation(Quat(glm::radians(Vec3(44, 0, 0))));
}
} // namespace

bool DrawCity(const std::filesystem::path& folder)
{
    bool areAllThere = true;
    const auto save = [&](const std::string& name) { areAllThere &= SaveInAllShapes(folder, name, 0.2); };
    const auto at = [&](float hour, const std::string& name) {
        for (DayTimeSimulator* clock : Object::FindAll<DayTimeSimulator>()) clock->debugTime = hour * 3600;
        Run(0.2);
        save(name);
    };

    if (!Enter("Home")) {
        LogError("no city to be drawn");
        return false;
    }
    Run(8); // they have come and walk about
    at(12, "CityDay");
    at(17.5f, "CityEvening");
    at(23, "CityNight");
    at(6.5f, "CityMorning");
    for (WeatherMgr* weather : Object::FindAll<WeatherMgr>()) weather->SwitchTo(static_cast<int>(weather->weathers.size()) - 1);
    Run(3);
    at(13, "CityRain");
    for (WeatherMgr* weather : Object::FindAll<WeatherMgr>()) weather->SwitchTo(0);
    for (int dock = 1; dock <= 3; ++dock)
        if (MerchantSelectHelper* ship = MerchantSelectHelper::Load("city/Airship")) {
            ship->airShipPathId = fmt::format("ShipSlot{}", dock);
            if (ship->InitPath()) ship->Park();
        }
    Run(2);
    at(14, "CityAirships");
    if (BuildingCtrl* ground = BuildingBehavior::Instance().GetCtrl(BUILDING_EVENTAREA)) {
        ground->FocusCamera();
        Run(3);
        constexpr const char* kLooks[]{"Runs", "Ruin", "Prepares", "Empty", "Fair"};
        for (int look = 0; look < 5; ++look) {
            BuildingBehavior::Instance().UpdateEventArea(look);
            Run(1);
            at(15, std::string("FestivalGround") + kLooks[look]);
        }
    }
    DailyChallengeMgr::Initial({.challengeId = "Silence", .heros = {4, {.level = 18, .star = 1}}, .endLeftSecond = 9000});
    Run(6);
    CityCamera& camera = *CityCamera::Instance();
    camera.SetEnabled(false);
    camera.ForceCamera();
    int challengers = 0;
    for (const CityTroopVisualCfg* slot : Object::FindAll<CityTroopVisualCfg>())
        if (const Object* figure = slot->Figure()) {
            GoTo(camera.targetCamera->GetObject(), *figure);
            save(fmt::format("CityChallenger{}", ++challengers));
        }
    for (const char* look : {"Feast", "Winter"}) {
        areAllThere &= Enter(look);
        Run(6);
        at(13, fmt::format("City{}", look));
        at(21, fmt::format("City{}Night", look));
    }
    return areAllThere;
}

} // namespace kelmor
