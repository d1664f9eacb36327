#include "assets/characters/TroopHelper.h"
#include "engine/Camera.h"
#include "engine/LodGroup.h"
#include "support/EngineTest.h"

namespace kelmor
{
namespace
{

using TroopHelperTest = EngineTest;

TEST_F(TroopHelperTest, WhatIsWornTakesThePlaceOfWhatWas)
{
    Object& model = Object::Make("model");
    Object& hand = Object::Make("hand", &Object::Make("body", &model));
    Object::Make("sword", &hand);
    const auto wears = [&](const char* what) { return hand.Child(what) != nullptr; };
    TroopHelper::Assemble(model, {{"body/hand", "no such thing"}, {"body/foot", "treasure/Chest"}, {"", "treasure/Chest"}});
    EXPECT_TRUE(wears("sword"));
    TroopHelper::Assemble(model, {{"body/hand", "treasure/GoldChest"}, {"body/hand", "treasure/Chest"}});
    EXPECT_EQ(hand.Children().size(), 1u);
    EXPECT_EQ(hand.Children()[0]->Name(), "treasure/Chest");
}

TEST_F(TroopHelperTest, WhoIsFarAwayHasFewerDetails)
{
    Object& model = Object::Make("model");
    std::vector<Renderer*> bodies;
    for (const char* name : {"Body_LOD00", "Body_LOD01", "Body_LOD1", "Body_LOD03"}) {
        bodies.push_back(&Object::Make(name, &model).Add<Renderer>());
        bodies.back()->SetLook({.size = Vec3(2)});
    }
    auto& group = model.Add<LodGroup>();
    TroopHelper::SetupLODs(model);
    Object::Make("eye").Add<Camera>().fieldOfView = 90; // at distance 1 it sees 2 units

    struct Case
    {
        float away;
        int level;
        std::vector<int> shown;
    };
    for (const Case& one : {Case{1.5f, 0, {0, 2}}, {4, 1, {1, 2}}, {8, 2, {2}}, {15, 3, {2, 3}}, {50, 4, {2}}}) {
        model.SetLocalPosition({0, 0, one.away});
        Frame();
        EXPECT_EQ(group.Shown(), one.level) << one.away;
        for (int i = 0; i < 4; ++i)
            EXPECT_EQ(bodies[static_cast<std::size_t>(i)]->IsActive(), std::ranges::count(one.shown, i) == 1) << one.away << i;
    }
}

} // namespace
} // namespace kelmor
