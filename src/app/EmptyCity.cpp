#include "app/EmptyCity.h"

#include "core/Game.h"
#include "core/LevelMgr.h"
#include "core/Nodes.h"
#include "engine/Camera.h"
#include "engine/Geometry.h"
#include "engine/Localisation.h"
#include "engine/Renderer.h"
#include "engine/TextFormat.h"
#include "engine/ui/UIPictures.h"
#include "player/PlayerMgr.h"
#include "ui/Screens.h"

#include <cmath>

namespace kelmor
{
namespace
{

class GameScreenManor : public Component, public IGameScreen
{
    COMPONENT(GameScreenManor)
    Ref<UILabel> labelTitle, labelPlayer;

private:
    void Enabled() override
    {
        labelTitle->SetKey("MANOR/EMPTY_TITLE");
        if (const Player* player = PlayerMgr::GetLocalPlayer())
            labelPlayer->SetPlainText(Format(Localisation::Get("MANOR/EMPTY_TEXT"), player->Name(), player->Level()));
    }
};
void GameScreenManor::Describe(Type<Self>& type) { type.Parts<&Self::labelTitle, &Self::labelPlayer>(); }

class EmptyCity : public Singleton<EmptyCity>, public IClientState
{
    PLAIN_COMPONENT(EmptyCity)
    void OnEnterState() override {}
    void OnExitState() override {}
    void Request(const std::string& customTag) override
    {
        if (customTag.empty()) LevelMgr::Instance().LoadLevelAsync("Empty", {.onLoaded = {*this, &EmptyCity::Furnish}});
    }

private:
    void Furnish()
    {
        Object& camera = Object::Make("Main Camera");
        camera.SetTag("MainCamera");
        camera.SetPosition({0, 16, -26});
        camera.SetRotation(TurnOf({30, 0, 0}));
        camera.Add<Camera>().background = Color::Hex(0x8FB4D9);

        Put(Renderer::Form::Ground, {0, 0, 0}, {80, 0, 80}, 0x6F9A4F);
        Put(Renderer::Form::House, {0, 0, 4}, {7, 6, 7}, 0xB9A88A);
        constexpr int kTrees = 14;
        for (int i = 0; i < kTrees; ++i) {
            const float angle = 6.2832f * float(i) / kTrees, distance = i % 2 ? 15.0f : 19.0f;
            Put(Renderer::Form::Tree, {distance * std::sin(angle), 0, 4 + distance * std::cos(angle)}, {2, 4, 2}, 0x3F7A3A);
        }
    }
    static void Put(Renderer::Form form, const Vec3& place, const Vec3& size, std::uint32_t color)
    {
        Object& object = Object::Make("scenery");
        object.SetPosition(place);
        Renderer& renderer = object.Add<Renderer>();
        renderer.SetLook({.form = form, .size = size});
        renderer.Override(kMainColor, Color::Hex(color));
    }
};

} // namespace

void RegisterEmptyCity(Game& game)
{
    game.screens.Add<GameScreenManor>("Manor", {.seeThrough = true});
    game.nodes.AddMode(proto::GAMEMODE_MANOR, &EmptyCity::Instance);
}

} // namespace kelmor
