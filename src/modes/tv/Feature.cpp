#include "core/Game.h"
#include "engine/Engine.h"
#include "modes/tv/GameDialogStreamerPerspective.h"
#include "modes/tv/GameScreenTV.h"
#include "net/Answers.h"
#include "proto/battle.pb.h"
#include "ui/GameUI.h"

namespace kelmor
{
using namespace proto;

const Feature tv = [](Game& game) {
    game.screens.Add<GameScreenTV>("ScreenTV", {.prefab = "Game/screen_tv", .chatButton = false, .seeThrough = true});
    game.dialogs.Add<GameDialogStreamerPerspective>("StreamerPerspective", {.prefab = "Game/dialog_streamerperspective"})
        .sample = [] { Show(UIStreamerPerspectiveInfo{.channelId = 2, .until = Clock::Real() + 90, .willLived = true}); };
    game.answers.On(MSG_TV_CHANGE_CHANNEL_RSP, &TVMgr::HandleChannel);
    game.answers.On(MSG_TV_STREAMER_PERSPECTIVE_RSP, &TVMgr::HandleStreamerPerspective);
};

} // namespace kelmor
