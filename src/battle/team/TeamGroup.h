#pragma once

#include "collection/units/HeroCards.h"
#include "ui/Press.h"
#include "ui/stage/UI3DHeroGroup.h"

namespace kelmor
{

// What a held finger is told of one of a team, as he fights there; also of its tower.
Tip TipOf(const UIBattlePlayerHeroInfo& member);

// A team in person, each in his place, its tower behind them. Whoever is touched tells of himself.
//     teamView->Show(opponent.heroes, true);
class UITeamGroup : public UI3DHeroGroup
{
    PLAIN_COMPONENT(UITeamGroup)
    void Show(std::vector<UIBattlePlayerHeroInfo> team, bool isEnemy);

protected:
    void Created() override;

private:
    Tip Explain();
    std::vector<UIBattlePlayerHeroInfo> m_team;
};

} // namespace kelmor
