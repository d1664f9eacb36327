#include "app/gallery/Pictures.h"

#include "app/gallery/Shots.h"
#include "assets/LooseBundles.h"
#include "assets/characters/CharacterDef.h"
#include "assets/effects/FXMgr.h"
#include "engine/Camera.h"
#include "engine/Engine.h"
#include "engine/Geometry.h"
#include "engine/Renderer.h"
#include "engine/Resources.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIPanel.h"
#include "engine/ui/UIRoot.h"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>

namespace kelmor
{

static constexpr std::string_view kOnScreen = "fx_ui_";

// Draws the effects of the user interface, each on a button.
static bool DrawOnScreen(const std::vector<std::string>& names, const std::filesystem::path& folder)
{
    constexpr std::size_t kColumns = 6;
    Object& screen = Object::Make("screen");
    screen.SetLayer(LayerNumber("UI"));
    screen.Add<UIRoot>();
    screen.Add<UIPanel>();
    for (std::size_t i = 0; i < names.size(); ++i) {
        auto& button = Object::Make(names[i], &screen).Add<UIButton>();
        button.SetSize({270, 80});
        button.SetText(names[i].substr(kOnScreen.size()));
        const auto column = static_cast<float>(i % kColumns), row = static_cast<float>(i / kColumns);
        button.GetObject().SetLocalPosition({(column - (kColumns - 1) / 2.0f) * 315, 390 - row * 260, 0});
    }
    Engine::Step(1.0 / 60);
    bool areAllThere = true;
    for (Object* button : screen.Children()) areAllThere &= PlayEffect(button->Name(), *button).IsPlaying();
    Run(0.26);
    areAllThere &= SaveShot(folder, "EffectsOnScreen");
    screen.DestroyNow();
    return areAllThere;
}

bool DrawEffects(const std::filesystem::path& folder)
{
    UseLooseBundles(GameFolder() + "/bundles");
    FXMgr::Install();
    SetScreen(1920, 1080);
    std::vector<std::string> names;
    for (const auto& file : std::filesystem::directory_iterator(GameFolder() + "/bundles/fxs"))
        names.push_back(file.path().stem());
    std::ranges::sort(names);
    const auto onScreen =
        std::ranges::stable_partition(names, [](const std::string& name) { return !name.starts_with(kOnScreen); });
    const std::vector<std::string> ofScreen(onScreen.begin(), onScreen.end());
    names.erase(onScreen.begin(), names.end());

    constexpr int kColumns = 11;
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
    // Two pictures: one shortly after the effects begin, one when long effects are fully visible.
    std::vector<EffectHandle> playing;
    bool areAllThere = true;
    Run(0.1);
    for (const auto& [from, until] : {std::pair{0.0, 0.1}, {0.1, 0.35}}) {
        playing.clear();
        for (Object* place : places) {
            playing.push_back(PlayEffect(place->Name(), *place));
            areAllThere &= playing.back().IsPlaying();
        }
        Run(until);
        areAllThere &= SaveShot(folder, from > 0 ? "EffectsLater" : "Effects");
        for (EffectHandle& effect : playing) effect.Stop();
    }
    stage.DestroyNow();
    return DrawOnScreen(ofScreen, folder) && areAllThere;
}

} // namespace kelmor
