#include "app/EffectPictures.h"

#include "assets/LooseBundles.h"
#include "assets/characters/CharacterDef.h"
#include "assets/effects/FXMgr.h"
#include "engine/Camera.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Geometry.h"
#include "engine/Renderer.h"
#include "engine/Resources.h"
#include "engine/Screen.h"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>

namespace kelmor
{

bool DrawEffects(const std::filesystem::path& folder)
{
    UseLooseBundles(GameFolder() + "/bundles");
    FXMgr::Install();
    DeviceFacts& device = Device::Facts();
    device.screenWidth = 1920;
    device.screenHeight = 1080;
    std::vector<std::string> names;
    for (const auto& file : std::filesystem::directory_iterator(GameFolder() + "/bundles/fxs"))
        names.push_back(file.path().stem());
    std::ranges::sort(names);

    constexpr int kColumns = 8;
    constexpr float kCell = 6;
    Object& stage = Object::Make("stage");
    Object& eye = Object::Make("eye", &stage);
    eye.SetTag("MainCamera");
    auto& camera = eye.Add<Camera>();
    camera.isOrthographic = true;
    camera.orthographicSize = kColumns * kCell * 9 / 32;
    const Vec3 towards = Direction(Vec3(0, -0.75f, 1));
    eye.SetLocalPosition(towards * -100.0f);
    eye.SetLocalRotation(LookAlong(towards));
    Object::Make("ground", &stage).Add<Renderer>().SetLook({.form = Renderer::Form::Ground, .size = {200, 0, 200}});
    std::vector<Object*> places;
    const auto rows = static_cast<float>((names.size() + kColumns - 1) / kColumns);
    for (std::size_t i = 0; i < names.size(); ++i) {
        const auto column = static_cast<float>(i % kColumns), row = static_cast<float>(i / kColumns);
        Object& place = *places.emplace_back(&Object::Make(names[i], &stage));
        place.SetLocalPosition({(column - (kColumns - 1) / 2.0f) * kCell, 0, ((rows - 1) / 2 - row) * kCell * 1.15f - 1});
        if (const Ref<Object> model = CharacterDef::Load("RIG_HC101_Harl", LoadType::Combat)) {
            model->SetParent(&place, Keep::Local);
            model->SetLocalRotation(TurnAbout(kUp, 160));
        }
    }
    const auto run = [&](double seconds) {
        for (const double end = Clock::Game() + seconds - 1e-6; Clock::Game() < end;) Engine::Step(1.0 / 60);
    };
    std::filesystem::create_directories(folder);
    // What lasts begins earlier; the others are caught at their height.
    std::vector<EffectHandle> playing;
    bool areAllThere = true;
    run(0.1);
    for (const auto& [from, until] : {std::pair{0.0, 0.1}, {0.1, 0.35}}) {
        playing.clear();
        for (Object* place : places) {
            playing.push_back(PlayEffect(place->Name(), *place));
            areAllThere &= playing.back().IsPlaying();
        }
        run(until);
        areAllThere &= Screen::Save(folder / fmt::format("Effects{}.png", from > 0 ? "Later" : ""));
        for (EffectHandle& effect : playing) effect.Stop();
    }
    stage.DestroyNow();
    return areAllThere;
}

} // namespace kelmor
