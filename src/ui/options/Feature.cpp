#include "core/Game.h"
#include "player/PlayerMgr.h"
#include "ui/GameUI.h"
#include "ui/options/GameDialogOptions.h"
#include "ui/options/PictureOptions.h"
#include "ui/options/SoundOptions.h"

namespace kelmor
{

static const Feature options = [](Game& game) {
    RegisterSounds(game.starts);
    RegisterPicture(game);
    game.dialogs.Add<GameDialogOptions>("Options", {.prefab = "Game/dialog_options"}).sample = [] {
        GameUI::OpenDialog("Options", PlayerMgr::Instance());
    };
};

} // namespace kelmor
