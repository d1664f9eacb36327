#include "core/Game.h"
#include "core/Nodes.h"
#include "player/PlayerMgr.h"
#include "ui/GameUI.h"
#include "ui/options/GameDialogOptions.h"
#include "ui/options/MgrCredit.h"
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
    game.screens.Add<MgrCredit>("Credit", {.prefab = "Game/screen_credit"}).sample = [] {
        GameUI::SwitchScreen("Credit", false);
    };
    game.nodes.Add(ContextNodeType::Credit, {});
};

} // namespace kelmor
