#include "collection/heroscreen/GameScreenHero.h"
#include "core/Game.h"
#include "core/Nodes.h"
#include "ui/Notices.h"

namespace kelmor
{

const Feature heroScreen = [](Game& game) {
    game.screens.Add<GameScreenHero>("Hero", {.prefab = "Game/screen_hero", .indoors = true});
    game.notices.Add("HeroAbility", [] { return HeroSnapshot::Instance().CanUpgradeAbility(); });
    game.notices.Add("HeroRunes", &RuneGetHelper::IsNewRuneIn);
    game.notices.Add("HeroEgg", [] { return HeroSnapshot::Instance().HasNewEggs(); });
    game.nodes.Add(ContextNodeType::HeroTempleSelect, {.passby = &HeroSnapshot::Enter});
};

} // namespace kelmor
