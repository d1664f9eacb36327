#include "engine/BehaviorTree.h"
#include "engine/Geometry.h"
#include "modes/city/life/VisualPath.h"
#include "modes/city/life/Walkers.h"
#include "support/EngineTest.h"

#include <fstream>

// The tasks of people in the city, one by one.
namespace kelmor
{
namespace
{
class WalkerTest : public EngineTest
{
protected:
    CityTroopVisualPoint& Place(const char* name, Vec3 position, Vec3 angles = Vec3(0))
    {
        Object& object = Object::Make(name);
        object.SetPosition(position);
        object.SetLocalRotation(TurnOf(angles));
        return object.Add<CityTroopVisualPoint>();
    }
    // The task alone, with these inputs; it has a variable "Place".
    BehaviorTree& Do(const std::string& task)
    {
        std::filesystem::create_directories(folder.path + "/resources");
        std::ofstream(folder.path + "/resources/only.tree")
            << "Only\n    references: Place\n    points: IdleLookDir\n    sequence\n        " << task
            << "\n        wait: forever\n";
        SetResourceFolder(folder.path);
        auto& tree = walker.GetObject().GetOrAdd<BehaviorTree>();
        EXPECT_TRUE(tree.Use("only", walker));
        return tree;
    }
    CityVisualEntity& walker = Object::Make("walker").Add<CityVisualEntity>();
};

const Name kPlace{"Place"}, kLookDir{"IdleLookDir"};

TEST_F(WalkerTest, AFreePlaceIsTakenOnlyByWhoSaysSo)
{
    auto &first = Place("first", {1, 0, 0}), &second = Place("second", {2, 0, 0});
    EXPECT_EQ(CityTroopVisualPoint::GetFilterFreePoint(""), &first);
    EXPECT_EQ(CityTroopVisualPoint::GetFilterFreePoint(""), &first);
    first.SetOccupy(&walker.GetObject());
    EXPECT_EQ(CityTroopVisualPoint::GetFilterFreePoint(""), &second);
    EXPECT_FALSE(CityTroopVisualPoint::GetFilterFreePoint("market"));
    walker.GetObject().SetActive(false); // inactive people don't occupy a point
    EXPECT_EQ(CityTroopVisualPoint::GetFilterFreePoint(""), &first);
}

TEST_F(WalkerTest, WithoutNeighboursHeStaysAndLooksAbout)
{
    auto& alone = Place("alone", {1, 0, 0}, {0, 90, 0});
    BehaviorTree& tree = Do("CityVisualGetNeighborPoint\n            nowPoint: Place");
    tree.Set(kPlace, Ref<Component>(alone));
    Frame();
    EXPECT_EQ(std::get<Ref<Component>>(*tree.Find(kPlace)), &alone);
    EXPECT_NEAR(std::get<Vec3>(*tree.Find(kLookDir)).y, 90, 0.01f);
}

TEST_F(WalkerTest, StraightUpIsNoDirectionToLookAt)
{
    BehaviorTree& tree =
        Do("CityMoveToward\n            targetTransform: Place\n            speed: 6\n            maxLookAtRotationDelta: 90");
    tree.Set(kPlace, Ref<Component>(Place("above", {0, 5, 0})));
    Run(0.5);
    EXPECT_NEAR(walker.GetObject().Position().y, 3, 0.2f);
    EXPECT_EQ(walker.GetObject().Rotation(), kNoTurn);
}

TEST_F(WalkerTest, APathIsFollowedPointByPoint)
{
    auto& way = Object::Make("way").Add<VisualPath>();
    for (const float x : {0.3f, 1.3f}) {
        Object& node = Object::Make("node");
        node.SetPosition({x, 0, 0});
        way.points.emplace_back(node);
    }
    EXPECT_EQ(way.Destination(), Vec3(1.3f, 0, 0));
    Do("VisualPathWalker\n            path: Place\n            speed: 0.5").Set(kPlace, Ref<Component>(way));
    for (const float x : {0.3f, 0.8f, 1.3f, 1.3f}) {
        Frame();
        EXPECT_NEAR(walker.GetObject().Position().x, x, 0.001f);
    }
}
} // namespace

} // namespace kelmor
