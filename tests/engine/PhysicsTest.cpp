/*
 * Places shapes in the world and checks what rays hit, how far away, and how a moving body meets
 * the ground. Put makes an object with one collider; Seen and the height lambda turn ray hits into
 * values that are easy to compare. The last test lets time run, and Thrown counts the contact
 * messages that arrive.
 */
#include "engine/Physics.h"
#include "engine/Geometry.h"
#include "support/EngineTest.h"

namespace kelmor
{
namespace
{

class PhysicsTest : public EngineTest
{
protected:
    template <class Shape>
    Shape& Put(const char* name, Vec3 place)
    {
        Object& object = Object::Make(name);
        object.SetLocalPosition(place);
        return object.Add<Shape>();
    }
    // Writes the hits in the order CastAll gives them, each followed by a blank, so one comparison
    // covers order, number and distance.
    static std::string Seen(const Ray& ray, LayerMask layers = kAllLayers, float length = Physics::kAnyLength)
    {
        std::string names;
        for (const RayHit& hit : Physics::CastAll(ray, layers, length))
            names += fmt::format("{}@{:.1f} ", hit.object->Name(), hit.distance);
        return names;
    }
};

TEST_F(PhysicsTest, RaysFindShapesNearestFirst)
{
    Put<SphereCollider>("far", {0, 0, 20}).radius = 2;
    auto& box = Put<BoxCollider>("near", {0, 0, 10});
    box.size = {2, 2, 4};
    Put<BoxCollider>("around", {0, 0, 0}).size = Vec3(3); // holds the origin
    Put<BoxCollider>("behind", {0, 0, -10});
    const Ray ahead{{0, 0, 0}, {0, 0, 1}};
    // The box reaches 2 in front of its centre at 10, the sphere 2 in front of 20. A shape around
    // the origin isn't hit from within.
    EXPECT_EQ(Seen(ahead), "near@8.0 far@18.0 ");
    EXPECT_EQ(Seen(ahead, kAllLayers, 10), "near@8.0 ");
    box.GetObject().SetLayer(LayerNumber("Path Grid"));
    EXPECT_EQ(Seen(ahead, MaskOf({"Path Grid"})), "near@8.0 ");
    box.GetObject().SetLocalPosition({0, 0, 30}); // counts at once
    EXPECT_EQ(Seen(ahead), "far@18.0 near@28.0 ");
    box.GetObject().SetLocalRotation(TurnOf({0, 90, 0}));
    box.GetObject().SetLocalScale(Vec3(2));
    // Scaled by 2 the box measures 4 by 4 by 8, and the quarter turn puts a side of 4 along the
    // ray: 30 - 2 is 28 again.
    EXPECT_EQ(Seen(ahead), "far@18.0 near@28.0 ");
    box.SetEnabled(false);
    EXPECT_EQ(Seen(ahead), "far@18.0 ");
}

TEST_F(PhysicsTest, GroundHasItsHeights)
{
    auto& ground = Put<GroundCollider>("ground", {5, 1, 5});
    ground.size = {10, 10};
    const auto height = [](float x, float z) {
        const auto hit = Physics::Cast({{x, 50, z}, {0, -1, 0}}, kAllLayers);
        // -99 stands for a miss. The ground lies around its position, from 0 to 10 in x and z.
        return hit ? hit->point.y : -99;
    };
    EXPECT_FLOAT_EQ(height(3, 7), 1);
    EXPECT_FLOAT_EQ(height(11, 7), -99);
    ground.columns = 3; // a ridge along the middle
    // Three columns make three rows of 0, 4, 0 at x = 0, 5 and 10. With the ground at y = 1 the
    // ridge is at 5, and halfway up, at x = 2.5, it is 3.
    ground.heights = {0, 4, 0, 0, 4, 0, 0, 4, 0};
    EXPECT_NEAR(height(5, 7), 5, 1e-3f);
    EXPECT_NEAR(height(2.5f, 1), 3, 1e-3f);
    EXPECT_NEAR(height(7.5f, 9.9f), 3, 1e-3f);
    // Along the ground, against the slope.
    const auto hit = Physics::Cast({{-20, 3, 4}, {1, 0, 0}}, kAllLayers);
    ASSERT_TRUE(hit);
    EXPECT_NEAR(hit->point.x, 2.5f, 1e-3f);
    EXPECT_LT(hit->normal.x, 0);
    EXPECT_GT(hit->normal.y, 0);
    // Passes above the ridge, whose top is at 5.
    EXPECT_FALSE(Physics::Cast({{-20, 6, 4}, {1, 0, 0}}, kAllLayers));
}

class Thrown : public Component
{
    COMPONENT(Thrown)
    int touches = 0;
    Ref<Object> last;
    void Touch(const Ref<Object>& what)
    {
        ++touches;
        last = what;
    }
};
void Thrown::Describe(Type<Self>& type) { type.On(OnContact_, &Self::Touch); }

TEST_F(PhysicsTest, ThrownThingsFlyAndTouchTheGround)
{
    Put<GroundCollider>("ground", {0, 0, 0});
    auto& shape = Put<BoxCollider>("thrown", {0, 1, 0});
    shape.isTrigger = true;
    auto& body = shape.GetObject().Add<Body>();
    auto& thrown = shape.GetObject().Add<Thrown>();
    body.velocity = {1, 10, 0};
    Run(1);
    // After one second of free fall the height is 1 + 10 - 4.905, about 6.1; sideways the speed
    // stays 1. The tolerance leaves room for the steps of the simulation.
    EXPECT_NEAR(shape.GetObject().Position().y, 1 + 10 - 9.81f / 2, 0.15f);
    EXPECT_NEAR(shape.GetObject().Position().x, 1, 0.03f);
    EXPECT_EQ(thrown.touches, 0);
    EXPECT_TRUE(Wait("the landing", [&] { return thrown.touches > 0; }));
    EXPECT_EQ(thrown.last->Name(), "ground");
    body.isFixed = true;
    const int before = thrown.touches;
    Run(0.2);
    // The contact is reported again and again while the shapes touch, not just once at the
    // landing.
    EXPECT_GE(thrown.touches - before, 9); // as long as it lasts
}

} // namespace
} // namespace kelmor
