#include "battle/team/GameScreenEditTeam.h"
#include "battle/team/HeroTip.h"
#include "core/Game.h"

namespace kelmor
{

const Feature team = [](Game& game) { Tips::Add<UIPopOpponentHeroPanel>("show_hero_tips"); };

} // namespace kelmor
