#include "app/CastPictures.h"

#include "assets/AnimatorProxy.h"
#include "assets/LooseBundles.h"
#include "assets/characters/CharacterDef.h"
#include "engine/Camera.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Geometry.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/Screen.h"

#include <set>

namespace kelmor
{
namespace
{
constexpr int kPoses = 3;

// The models of all bundles that begin alike.
std::vector<std::string> ModelsIn(const std::vector<std::string>& bundles)
{
    std::set<std::string> models;
    for (const std::string& bundle : bundles)
        for (const auto& file : std::filesystem::directory_iterator(GameFolder() + "/bundles/" + bundle))
            if (file.path().extension() == ".template") models.insert(file.path().stem().string());
    return {models.begin(), models.end()};
}

class Stage
{
public:
    Stage(const std::vector<std::string>& models, bool isOurs) : m_root(&Object::Make("stage"))
    {
        const auto count = static_cast<float>(models.size());
        const float wide = std::max(count * 3.1f, 24.0f), step = wide / count;
        auto& eye = Object::Make("eye", m_root);
        eye.SetTag("MainCamera");
        auto& camera = eye.Add<Camera>();
        camera.isOrthographic = true;
        camera.orthographicSize = wide * 9 / 32;
        camera.clear = Camera::Clear::Plain;
        camera.background = Color::Hex(0x98B56F);
        const Vec3 towards = Direction(Vec3(0, -0.42f, 1));
        const float shelf = wide * 9 / 16 / kPoses;
        eye.SetLocalPosition(Vec3(0, -shelf + wide * 0.045f, 0) - towards * 200.0f);
        eye.SetLocalRotation(LookAlong(towards));
        auto& sun = Object::Make("sun", m_root);
        sun.Add<Light>().color = Color::Hex(0xFFE9C4);
        sun.SetLocalRotation(LookAlong(Vec3(0.45f, -1, 0.7f)));
        for (int pose = 0; pose < kPoses; ++pose) {
            auto& ground = Object::Make("ground", m_root);
            const float height = -shelf * static_cast<float>(pose) * 1.085f;
            ground.SetLocalPosition({0, height, 0});
            ground.Add<Renderer>().SetLook({.form = Renderer::Form::Ground, .size = {wide, 0, shelf * 0.9f}});
            for (std::size_t i = 0; i < models.size(); ++i) {
                const Ref<Object> model = CharacterDef::Load(models[i], LoadType::Combat);
                if (!model) {
                    areAllThere = false;
                    continue;
                }
                model->SetParent(m_root, Keep::Local);
                model->SetLocalPosition({(static_cast<float>(i) + 0.5f) * step - wide / 2, height, -1.5f});
                model->SetLocalRotation(TurnAbout(kUp, isOurs ? 150 : 210));
                CharacterDef::SetDyeColor(*model, isOurs ? CharacterDef::PLAYER_TROOP_COLOR : CharacterDef::ENEMY_TROOP_COLOR);
                m_actors[pose].emplace_back(*model);
            }
        }
    }
    ~Stage() { m_root->DestroyNow(); }
    Stage(const Stage&) = delete;

    // Marching, striking, casting.
    void Play()
    {
        const auto run = [](double seconds) {
            for (const double end = Clock::Game() + seconds - 1e-6; Clock::Game() < end;) Engine::Step(1.0 / 60);
        };
        for (const AnimatorProxy& actor : m_actors[0]) {
            actor.SetBool("Move", true);
            actor.SetTrigger("MoveStart");
        }
        for (const AnimatorProxy& actor : m_actors[2]) actor.SetTrigger("Ability01");
        run(0.1);
        for (const AnimatorProxy& actor : m_actors[1]) actor.SetTrigger("AttackDefault");
        run(0.5);
    }
    bool areAllThere = true;

private:
    Object* m_root;
    std::array<std::vector<AnimatorProxy>, kPoses> m_actors;
};
} // namespace

bool DrawCast(const std::filesystem::path& folder)
{
    UseLooseBundles(GameFolder() + "/bundles");
    DeviceFacts& device = Device::Facts();
    device.screenWidth = 1920;
    device.screenHeight = 1080;
    std::filesystem::create_directories(folder);
    bool areAllThere = true;
    for (const auto& [name, bundles] : {std::pair{"Heroes", std::vector<std::string>{"char_hc101"}},
                                        {"Foes", {"char_mc001"}},
                                        {"Soldiers", {"char_inf", "char_rng", "char_ins"}}})
        for (const bool isOurs : {true, false}) {
            Stage stage(ModelsIn(bundles), isOurs);
            stage.Play();
            const std::string file = fmt::format("{}{}.png", name, isOurs ? "Ours" : "Theirs");
            areAllThere &= stage.areAllThere && Screen::Save(folder / file);
        }
    return areAllThere;
}

} // namespace kelmor
