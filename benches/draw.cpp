#include "SourceFolder.h"
#include "support/Bench.h"
#include "support/Frames.h"

#include "engine/Camera.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Files.h"
#include "engine/Geometry.h"
#include "engine/Log.h"
#include "engine/Particles.h"
#include "engine/Puppet.h"
#include "engine/Renderer.h"
#include "engine/Resources.h"
#include "engine/Screen.h"
#include "engine/draw/Fonts.h"
#include "engine/ui/UIFollow.h"
#include "engine/ui/UIPictures.h"

#include <cmath>
#include <vector>

using namespace kelmor;

namespace
{

constexpr Color kSkin = Color::Hex(0xE6BE94), kSteel = Color::Hex(0xB9C2CC), kLeather = Color::Hex(0x6B4A2E);

// 128 faces: trunk, head, two arms with sword and shield, two legs.
std::shared_ptr<const PuppetShape> Soldier()
{
    const auto shape = std::make_shared<PuppetShape>();
    const int trunk = shape->AddPart("Trunk", -1, {0, 0.6f, 0});
    const auto add = [&](int part, PuppetShape::Dye dye, auto build) {
        SolidBuilder solid;
        build(solid);
        shape->AddFaces(part, solid.faces, dye);
    };
    add(trunk, PuppetShape::Dye::Side, [](SolidBuilder& solid) {
        solid.Taper({0, -0.1f, 0}, {0.3f, 0.22f}, {0.24f, 0.17f}, 0.55f, 8, kWhite, 0.4f, true, true);
    });
    const int head = shape->AddPart("Head", trunk, {0, 0.45f, 0});
    add(head, PuppetShape::Dye::Own, [](SolidBuilder& solid) {
        solid.Ball({0, 0.26f, 0}, Vec3(0.25f), 6, kSkin);
        solid.Taper({0, 0.3f, 0}, Vec2(0.29f), Vec2(0), 0.34f, 8, kSteel);
    });
    for (const float side : {-1.0f, 1.0f}) {
        const int arm = shape->AddPart(side < 0 ? "ArmLeft" : "ArmRight", trunk, {0.27f * side, 0.36f, 0});
        add(arm, PuppetShape::Dye::Own, [&](SolidBuilder& solid) {
            solid.Block({0, -0.42f, 0}, {0.12f, 0.44f, 0.12f}, kSkin, true);
            if (side < 0)
                solid.Taper({0, -0.42f, 0.1f}, {0.26f, 0.05f}, {0.26f, 0.05f}, 0.5f, 8, kLeather, 0, true, true);
            else
                solid.Taper({0, -0.42f, 0.05f}, {0.035f, 0.05f}, {0.07f, 0.02f}, 1.1f, 4, kSteel, 0, true, true);
        });
        const int leg = shape->AddPart(side < 0 ? "LegLeft" : "LegRight", trunk, {0.12f * side, -0.08f, 0});
        add(leg, PuppetShape::Dye::Own, [](SolidBuilder& solid) {
            solid.Taper({0, -0.52f, 0}, {0.11f, 0.13f}, {0.09f, 0.09f}, 0.52f, 6, kLeather, 0, true, true);
        });
    }
    return shape;
}

struct Field
{
    std::vector<Puppet*> soldiers;
    Camera* camera;
    float time = 0;

    Field()
    {
        Object& eye = Object::Make("eye");
        eye.SetTag("MainCamera");
        camera = &eye.Add<Camera>();
        camera->fieldOfView = 36;
        Object& ground = Object::Make("ground");
        ground.Add<Renderer>().SetLook({.form = Renderer::Form::Ground, .size = {160, 0, 120}});
        for (int i = 0; i < 60; ++i) {
            Object& tree = Object::Make("tree");
            const float angle = static_cast<float>(i) * 6.2832f / 60;
            tree.SetLocalPosition({std::sin(angle) * 62, 0, std::cos(angle) * 44 + 6});
            tree.Add<Renderer>().SetLook(
                {.form = i % 3 ? Renderer::Form::Tree : Renderer::Form::Oak, .size = {5, 8 + static_cast<float>(i % 4), 5}});
        }
        Object& hud = Object::Make("HUD", &Object::Make("UI Root").Add<UIRoot>().GetObject());
        hud.Add<UIHudRoot>();
        const auto shape = Soldier();
        for (int i = 0; i < 212; ++i) {
            const bool isOurs = i % 2, isCommander = i >= 200;
            const int row = i / 2 % 20, line = i / 40;
            Object& object = Object::Make("soldier");
            object.SetLocalPosition({(isOurs ? -1.0f : 1.0f) * (isCommander ? 4.0f : 5.5f + 1.8f * static_cast<float>(line)), 0,
                                     (static_cast<float>(isCommander ? (i - 200) / 2 * 4 : row) - 9.5f) * 1.7f});
            object.SetLocalRotation(TurnAbout(kUp, isOurs ? 90 : -90));
            if (isCommander) object.SetLocalScale(Vec3(1.7f));
            soldiers.push_back(&object.Add<Puppet>());
            soldiers.back()->SetShape(shape);
            soldiers.back()->SetLook({.side = Color::Hex(isOurs ? 0x2B73FF : 0xFF4227)});
            if (i % 4 == 0 || isCommander) { // a text and a picture above the soldier
                Object& label = Object::Make("label", &hud);
                label.Add<UIFollow>().Follow(object);
                label.Get<UIFollow>()->offset = {0, isCommander ? 4.4f : 2.3f, 0};
                label.Add<UILabel>().SetText("-" + std::to_string(100 + i * 7));
                Object& picture = Object::Make("picture", &label);
                picture.SetLocalPosition({0, 34, 0});
                picture.Add<UISprite>().SetName("icon_infantry");
                picture.Get<UISprite>()->SetSize({36, 36});
            }
        }
    }

    // A hundred effects that don't end: hits, healing, shields and arrows.
    void Kindle()
    {
        for (int i = 0; i < 100; ++i) {
            Object& effect = Object::Make("effect", &soldiers[static_cast<std::size_t>(i) * 2]->GetObject());
            effect.SetLocalPosition({0, i % 4 == 1 ? 0.05f : 1, 0});
            if (i % 4 == 3) {
                effect.Add<Trail>().colors = {Color::Hex(0xFFF08C), kClear};
                continue;
            }
            auto& flying = effect.Add<Particles>();
            flying.rate = i % 4 == 0 ? 30.0f : 2.0f;
            flying.life = {0.4f, 0.8f};
            flying.size = {0.1f, 0.05f, 0};
            if (i % 4 == 0) {
                flying.speed = {2, 5};
                flying.stretch = 0.08f;
                flying.gravity = {0, -9, 0};
                flying.colors = {Color::Hex(0xFFF08C), Color::Hex(0xFF8427)};
            } else if (i % 4 == 1) {
                flying.form = Particles::Form::Ring;
                flying.isFlat = true;
                flying.speed = {1, 2};
                flying.spread = 0;
                flying.size = {0.6f, 1.4f};
                flying.colors = {Color::Hex(0x7CE35A), Color::Hex(0x7CE35A).WithAlpha(0)};
            } else {
                flying.form = Particles::Form::Dome;
                flying.follows = true;
                flying.size = {1.4f, 1.5f};
                flying.colors = {Color::Hex(0xF4ECDD).WithAlpha(0.6f), Color::Hex(0xF4ECDD).WithAlpha(0)};
            }
        }
    }

    void Move(float seconds)
    {
        time += seconds;
        for (std::size_t i = 0; i < soldiers.size(); ++i) {
            const float swing = std::sin(time * 7 + static_cast<float>(i)) * 38;
            std::vector<Puppet::Pose>& poses = soldiers[i]->Poses();
            poses[2].turn = TurnAbout(kRight, swing);
            poses[3].turn = TurnAbout(kRight, -swing);
            poses[4].turn = TurnAbout(kRight, -swing * 2 - 40);
            poses[5].turn = TurnAbout(kRight, swing);
            soldiers[i]->Moved();
        }
        const float turn = std::sin(time * 0.4f) * 0.25f;
        const Vec3 place(std::sin(turn) * 46, 30, -std::cos(turn) * 46);
        camera->GetObject().SetLocalPosition(place);
        camera->GetObject().SetLocalRotation(LookAlong(Vec3(0, 0, -1) - place));
    }
};

} // namespace

int main()
{
    UseTwoProcessors();
    SetLogLevel(4);
    SetResourceFolder(SourceFolder("data"));
    Device::Facts().screenWidth = 1920;
    Device::Facts().screenHeight = 1080;
    Engine::Begin();
    Fonts::Load();
    Field field;
    field.Kindle();

    const auto measure = [&] { return DrawFrames(120, [&](int) { field.Move(1.0f / 30); }); };
    const FrameTime fine = measure();
    if (const char* folder = std::getenv("KELMOR_PICTURES")) {
        Picture screen(1920, 1080);
        Screen::Draw(screen);
        screen.Save(std::string(folder) + "/battle.png");
    }
    Show("a battle's frame on two processors", fine.real * 1e3, "ms", AtMost(1000.0 / 30));
    Show("and of both processors' time", fine.processors * 1e3, "ms");
    SceneLook::detail = SceneLook::Detail::Low;
    Show("the same with little detail", measure().real * 1e3, "ms", AtMost(25));
    return Verdict();
}
