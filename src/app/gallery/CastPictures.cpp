#include "app/gallery/Pictures.h"

#include "app/gallery/Shots.h"
#include "assets/AnimatorProxy.h"
#include "assets/CommonDef.h"
#include "assets/LooseBundles.h"
#include "assets/ResourceMgr.h"
#include "assets/characters/CharacterDef.h"
#include "collection/troops/TroopTables.h"
#include "engine/Camera.h"
#include "engine/Engine.h"
#include "engine/Geometry.h"
#include "engine/Guard.h"
#include "engine/Puppet.h"
#include "engine/Resources.h"
#include "engine/Text.h"
#include "engine/draw/Picture.h"
#include "engine/draw/RenderTexture.h"

#include <map>

namespace kelmor
{
namespace
{
constexpr float kGiant = 4; // taller characters are drawn separately
const Vec3 kTowards = Direction(Vec3(0, -0.8f, 1));

// The characters of each picture, sorted by name.
std::map<std::string, std::vector<std::string>> Groups()
{
    std::map<std::string, std::vector<std::string>> groups;
    for (const auto& bundle : std::filesystem::directory_iterator(GameFolder() + "/bundles")) {
        std::string name = bundle.path().filename().string();
        if (name.starts_with(CommonDef::ADD_PREFIX)) name.erase(0, std::string_view(CommonDef::ADD_PREFIX).size());
        if (!name.starts_with("char_")) continue;
        for (const auto& file : std::filesystem::directory_iterator(bundle)) {
            if (file.path().extension() != ".template") continue;
            const std::string model = file.path().stem().string();
            const char* group = CharacterDef::GetInfo(model).boundsY > kGiant ? "Giants"
                                : name.starts_with("char_hc")                 ? "Heroes"
                                : name.starts_with("char_mc")                 ? "Foes"
                                                                              : "Soldiers";
            groups[group].push_back(model);
        }
    }
    for (auto& [group, models] : groups) std::ranges::sort(models);
    return groups;
}

// Shows each character six times on a meadow: marching, attacking and casting, in the colours of both sides.
class Stage
{
public:
    static constexpr int kPoses = 3, kRows = 2 * kPoses;

    explicit Stage(const std::vector<std::string>& models) : m_root(&Object::Make("stage"))
    {
        float tallest = 0;
        for (const std::string& model : models) tallest = std::max(tallest, CharacterDef::GetInfo(model).boundsY);
        const auto count = static_cast<float>(models.size());
        const float row = tallest * 1.35f; // as seen
        const float wide = std::max(row * (kRows + 0.4f) * 16 / 9, count * tallest * 1.3f);
        const float step = wide * 9 / 16 / (kRows + 0.4f) / kTowards.y * -1;
        LightAndCamera(wide);
        for (int i = 0; i < kRows; ++i)
            for (std::size_t place = 0; place < models.size(); ++place)
                Add(models[place],
                    {((static_cast<float>(place) + 0.5f) / count - 0.5f) * wide * 0.97f, 0,
                     (kRows / 2.0f - static_cast<float>(i) - 1) * step},
                    i);
    }
    ~Stage() { m_root->DestroyNow(); }
    Stage(const Stage&) = delete;

    void Play()
    {
        const auto each = [this](int pose, auto order) {
            for (const int row : {pose, pose + kPoses})
                for (const AnimatorProxy& actor : m_actors[static_cast<std::size_t>(row)]) order(actor);
        };
        each(0, [](const AnimatorProxy& actor) {
            actor.SetBool("Move", true);
            actor.SetTrigger("MoveStart");
        });
        each(2, [](const AnimatorProxy& actor) { actor.SetTrigger("Ability01"); });
        Run(0.12);
        each(1, [](const AnimatorProxy& actor) { actor.SetTrigger("AttackDefault"); });
        Run(0.5);
    }
    bool areAllThere = true;

private:
    void LightAndCamera(float wide)
    {
        auto& eye = Object::Make("eye", m_root);
        eye.SetTag("MainCamera");
        auto& camera = eye.Add<Camera>();
        camera.isOrthographic = true;
        camera.orthographicSize = wide * 9 / 32;
        eye.SetLocalPosition(kTowards * -200.0f);
        eye.SetLocalRotation(LookAlong(kTowards));
        auto& sun = Object::Make("sun", m_root);
        sun.Add<Light>().color = Color::Hex(0xFFE9C4);
        sun.SetLocalRotation(LookAlong(Vec3(0.5f, -1, 0.35f)));
        Object::Make("meadow", m_root)
            .Add<Renderer>()
            .SetLook({.form = Renderer::Form::Ground, .size = {wide * 1.5f, 0, wide * 2}, .color = Color::Hex(0xB4C98A)});
    }

    void Add(const std::string& name, const Vec3& place, int row)
    {
        const bool isOurs = row < kPoses;
        const Ref<Object> model = CharacterDef::Load(name, LoadType::Combat);
        areAllThere &= static_cast<bool>(model);
        if (!model) return;
        model->SetParent(m_root, Keep::Local);
        model->SetLocalPosition(place);
        model->SetLocalRotation(TurnAbout(kUp, isOurs ? 150 : 210));
        CharacterDef::SetDyeColor(*model, isOurs ? CharacterDef::PLAYER_TROOP_COLOR : CharacterDef::ENEMY_TROOP_COLOR);
        m_actors[static_cast<std::size_t>(row)].emplace_back(*model);
    }

    Object* m_root;
    std::array<std::vector<AnimatorProxy>, kRows> m_actors;
};
} // namespace

bool DrawCast(const std::filesystem::path& folder)
{
    UseLooseBundles(GameFolder() + "/bundles");
    const Guard done = [] {
        CharacterDef::ClearCache();
        ResourceMgr::SetExternalLoader({}, {});
    };
    SetScreen(1920, 1080);
    bool areAllThere = true;
    for (const auto& [name, models] : Groups()) {
        Stage stage(models);
        stage.Play();
        areAllThere &= stage.areAllThere && SaveShot(folder, name);
    }
    return areAllThere;
}

bool DrawPortraits(const std::filesystem::path& folder)
{
    UseLooseBundles(GameFolder() + "/bundles");
    std::filesystem::create_directories(folder);
    constexpr int kSize = 256;
    bool areAllThere = true;
    std::vector<std::pair<std::string, const char*>> models; // with the first part of the picture's name
    for (const auto& [group, names] : Groups())
        for (const std::string& name : names) {
            if (group == "Soldiers") continue;
            models.emplace_back(name, "portrait_");
            if (name.find("_HC") != std::string::npos) models.emplace_back(name, "foe_"); // the same hero as an enemy
        }
    for (const TroopOverrideData& troop : AllTroopDef()) // soldiers with a name
        if (!troop.MainPrefab.empty()) models.emplace_back(troop.MainPrefab, "portrait_");
    for (const auto& [name, kind] : models) {
        const Ref<Object> model = CharacterDef::Load(name, LoadType::Combat);
        const auto* body = model ? model->GetBelow<Puppet>() : nullptr;
        if (!body) {
            areAllThere = false;
            continue;
        }
        const bool isFoe = kind == std::string_view("foe_") || name.find("_MC") != std::string::npos;
        CharacterDef::SetDyeColor(*model, isFoe ? CharacterDef::ENEMY_TROOP_COLOR : CharacterDef::PLAYER_TROOP_COLOR);
        Engine::Step(1.0 / 60);
        Engine::Step(1.0 / 60);
        // Shows head and shoulders, or the whole character if the model has no head.
        const int head = body->Shape()->Find("Head");
        const float height = CharacterDef::GetInfo(name).boundsY;
        const float size = head < 0 ? height * 1.05f : model->LocalScale().y * 1.25f;
        const Vec3 middle = head < 0 ? Vec3(0, height / 2, 0) : Vec3(body->PartInWorld(head)[3]) + Vec3(0, size * 0.16f, 0);
        Object& eye = Object::Make("eye");
        auto& camera = eye.Add<Camera>();
        camera.isOrthographic = true;
        camera.orthographicSize = size / 2;
        camera.clear = Camera::Clear::Plain;
        camera.background = Color::Hex(isFoe ? 0x5A3440 : 0x3B5680);
        const Vec3 towards =
            TurnAbout(kUp, -CharacterDef::GetInfo(name).viewerRotateAngle) * Direction(Vec3(-0.42f, -0.12f, -1));
        eye.SetLocalPosition(middle - towards * 20.0f);
        eye.SetLocalRotation(LookAlong(towards));
        const auto seen = RenderTexture::Make(name, kSize, kSize);
        camera.SetTarget(seen);
        seen->Draw(camera);
        const std::string shortName = ToLower(name.substr(name.find('_', name.find('_') + 1) + 1)); // "maren_s1"
        areAllThere &= seen->Finished({kSize, kSize})->Save(folder / (kind + shortName + ".png"));
        eye.DestroyNow();
        CharacterDef::Unload(*model);
    }
    return areAllThere;
}

} // namespace kelmor
