#include "battle/ui/GameDialogCombatPause.h"
#include "battle/ui/GameScreenCombatNew.h"
#include "core/Game.h"

namespace kelmor
{

const Feature battleScreen = [](Game& game) {
    game.screens.Add<GameScreenCombatNew>("CombatNew",
                                          {.prefab = "Game/screen_combat", .chatPos = ChatPosition::Top, .seeThrough = true});
    // No fade, because the clock is stopped while it is open.
    game.dialogs.Add<GameDialogCombatPause>(GameDialogCombatPause::DIALOG_NAME,
                                            {.prefab = "Game/dialog_combatpause", .doAlpha = false});
};

} // namespace kelmor
