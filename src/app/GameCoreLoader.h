#pragma once

#include "engine/Component.h"
#include "proto/player.pb.h"

#include <string>

namespace kelmor
{

// Add it to a world to open it directly for development. Loads the UI and the core.
class GameCoreLoader : public Component
{
    COMPONENT(GameCoreLoader)

    bool keepMainCamera = false;
    bool skipLogin = false;
    proto::GameMode forceGameMode = proto::GAMEMODE_NONE;
    std::string customTag;

private:
    void Created() override;
    void SetupCamera() const;
};

} // namespace kelmor
