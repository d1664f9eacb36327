#pragma once

#include "assets/LooseBundles.h"
#include "assets/characters/CharacterDef.h"
#include "collection/heroes/HeroTables.h"
#include "config/Friendly.h"
#include "core/ICampaignMap.h"
#include "core/LevelMgr.h"
#include "core/Nodes.h"
#include "core/Restart.h"
#include "engine/CameraDamp.h"
#include "engine/CameraPath.h"
#include "engine/Input.h"
#include "engine/ui/UIFollow.h"
#include "modes/city/BuildingBehavior.h"
#include "modes/city/BuildingCtrl.h"
#include "modes/city/CityCamera.h"
#include "modes/city/CityFeatures.h"
#include "modes/city/Construction.h"
#include "modes/city/EnterCityHelper.h"
#include "modes/city/GameScreenManor.h"
#include "modes/city/ManorMgr.h"
#include "modes/city/UIBuildingHUD.h"
#include "modes/city/life/Airships.h"
#include "modes/city/life/CityThemes.h"
#include "modes/city/life/DayTime.h"
#include "modes/city/life/Holiday.h"
#include "modes/city/life/Walkers.h"
#include "modes/city/life/Weather.h"
#include "platform/Sound.h"
#include "player/PlayerDialogs.h"
#include "player/PlayerTables.h"
#include "ui/Entrances.h"

#include "support/PlayerTest.h"

namespace kelmor
{

// Replaces the screen of a building.
class TestPlace : public Component, public IGameScreen
{
    PLAIN_COMPONENT(TestPlace)
};

// A player in the city, with the practice server and touch input.
class CityTest : public OnlinePlayerTest
{
protected:
    enum class Buildings
    {
        Empty,   // without what features have registered
        AsInGame // with it
    };
    explicit CityTest(Buildings buildings = Buildings::Empty)
    {
        if (buildings == Buildings::Empty)
            for (const auto& [type, feature] : m_features) CityFeatures::Of(type) = {};
        Screens().Add<TestPlace>("Chest");
        Screens().Add<TestPlace>("BattlePvpSetup");
        root->GetObject().KeepOverScenes();
        Object::Make("over the world", &root->GetObject()).Add<UIHudRoot>();
        server.With("ansa", [](practice::Player& player) { // for alliances only the level is missing
            player.Change<proto::MSG_PLAYER_DATA_RSP>().campaignHistory.push_back({.name = "C2_E2_Normal", .score = 70});
            for (proto::BuildingInfo& building : player.Change<proto::MSG_MANOR_ENTER_RSP>().buildings)
                building.isLock = building.type == proto::BUILDING_ALLIANCE;
        });
        Frame();
    }
    ~CityTest() override
    {
        for (const auto& [type, feature] : m_features) CityFeatures::Of(type) = feature;
    }

    // Logs in and starts to enter the city, without waiting for it.
    void Ask(const std::string& name = "ansa")
    {
        LogIn(name);
        UseLooseBundles(SourceFolder("data/bundles"));
        GameModes::Instance().Open();
        ASSERT_TRUE(SwitchIn(ContextNodeType::Manor));
    }
    static testing::AssertionResult Arrives()
    {
        return Wait("the city",
                    [] { return GameUI::CurrentScreen() == "Manor" && GameUI::IsIdle() && CityCamera::Instance(); });
    }
    void Enter(const std::string& name = "ansa")
    {
        Ask(name);
        ASSERT_TRUE(Arrives());
    }

    static BuildingCtrl& Building(BuildingType type) { return *BuildingBehavior::Instance().GetCtrl(type); }
    static bool IsRuin(BuildingType type)
    {
        const auto& looks = Building(type).buildingLeveled;
        EXPECT_NE(looks[0]->IsActive(), looks[1]->IsActive()) << EnumName(type);
        return looks[1]->IsActive();
    }
    static Vec2 PixelOf(BuildingType type)
    {
        const auto& looks = Building(type).buildingLeveled;
        const Bounds bounds = BoundsCalculator::GetBounds(*looks[looks[0]->IsActive() ? 0 : 1]);
        return Vec2(CityCamera::Instance()->targetCamera->WorldToScreen(bounds.center));
    }
    using PlayTest::Tap;
    static void Tap(BuildingType type) { Tap(PixelOf(type)); }

private:
    // Restored at the end, because features register only once.
    const std::map<BuildingType, CityFeature> m_features = CityFeatures::All();
};

} // namespace kelmor
