#pragma once

#include "collection/units/HeroCards.h"
#include "ui/Press.h"
#include "ui/stage/UI3DHeroGroup.h"

namespace kelmor
{

// The details of a team's hero or tower that a long press shows.
Tip TipOf(const UIBattlePlayerHeroInfo& member);

// A team as models, each in its place, with the tower behind them. A touch shows a fighter's details.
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
