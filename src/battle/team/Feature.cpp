#include "battle/team/GameScreenEditTeam.h"
#include "battle/team/HeroTip.h"
#include "core/Game.h"

namespace kelmor
{

const Feature team = [](Game& game) {
    Tips::Add<UIPopOpponentHeroPanel>("show_hero_tips");
    game.dialogs.Add<GameDialogPresetTeamSet>("PresetTeamSet").sample = [] { Show(UIPresetTeamNameInfo{"Vanguard"}); };
};

} // namespace kelmor
