#include "app/GameCoreLoader.h"

#include "app/ClientControl.h"
#include "app/Launch.h"
#include "app/StartUp.h"
#include "config/Session.h"
#include "core/ConfigLayers.h"
#include "engine/Scenes.h"
#include "ui/GameUI.h"

namespace kelmor
{
namespace
{
struct State
{
    bool hasLoader = false; // one has been at work already
};
Session<State> s;
} // namespace

void GameCoreLoader::Describe(Type<Self>& type)
{
    type.Fields<&Self::keepMainCamera, &Self::skipLogin, &Self::forceGameMode, &Self::customTag>();
}

void GameCoreLoader::Created()
{
    if (!std::exchange(s->hasLoader, true) && Object::FindAll<StartUp>().empty()) {
        ConfigLayers::InitConfig();
        InitBuiltinLocalization();
        ClientControl::Solo() = {skipLogin, forceGameMode, customTag};
        SetupCamera();
        if (!GameUI::IsReady()) Scenes::Load("UI", SceneMode::Add);
        Scenes::Load("Core", SceneMode::Add);
    }
    // Destroys the whole object if it has no other components or children.
    if (GetObject().Components().size() == 1 && GetObject().Children().empty())
        GetObject().Destroy();
    else
        Destroy();
}

void GameCoreLoader::SetupCamera() const
{
    Object* camera = Object::FindByTag("MainCamera");
    if (!camera) return;
    if (keepMainCamera)
        camera->KeepOverScenes();
    else
        camera->DestroyNow();
}

} // namespace kelmor
