#pragma once

#include "collection/spells/SpellsProvider.h"
#include "modes/city/BuildingBehavior.h"
#include "modes/city/BuildingCtrl.h"
#include "modes/city/CityCamera.h"
#include "support/GameTest.h"
#include "support/PlayerTest.h"

namespace kelmor
{

// Empty kettles, and a server that knows it.
class BreweryTest : public OnlinePlayerTest
{
protected:
    void Begin()
    {
        server.With("practice", [](practice::Player& player) { player.Change<MSG_SPELL_RSP>() = {}; });
        LogIn("practice");
        spells().Refresh();
        ASSERT_TRUE(Wait("the stock", [] { return SpellsProvider::Stock().IsKnown(); }));
    }
    static SpellsProvider& spells() { return SpellsProvider::Instance(); }
    static void Brew(const char* book)
    {
        spells().SetSacrifice("Ingredient_Thyme");
        spells().CheckBrewItem(book);
    }
};

// Opens the brewery from the city by taps.
class CityBreweryTest : public GameTest
{
protected:
    testing::AssertionResult EnterBrewery()
    {
        const Bounds bounds = BoundsCalculator::GetBounds(*Brewery().buildingLeveled[0]);
        const Vec3 top = bounds.center + Vec3(0, bounds.size.y * 0.4f, 0); // the dungeon's name lies over the middle
        Tap(Vec2(CityCamera::Instance()->targetCamera->WorldToScreen(top)));
        return Reach("Spells");
    }
    testing::AssertionResult BrewByTaps()
    {
        if (const auto done = EnterBrewery(); !done) return done;
        if (const auto done = TakeSteps({{"btnSacrifice"}, {"UIInventoryStoneSacrificeItem"}, {"btnBrew"}}); !done) return done;
        return Wait("a kettle at work", &IsBrewing);
    }
    static BuildingCtrl& Brewery() { return *BuildingBehavior::Instance().GetCtrl(BUILDING_GEMMINE); }
    static bool IsBrewing() { return SpellsProvider::Stock().BrewLeftTime() > 0; }
};

} // namespace kelmor
