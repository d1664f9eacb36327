#pragma once

#include "engine/Component.h"
#include "proto/player.pb.h"

#include <string>

namespace kelmor
{

// Lies in a world that is to be opened on its own while it is being worked on: brings the interface and the core along.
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
