#pragma once

#include "battle/team/EditTeam.h"
#include "battle/team/HeroItems.h"
#include "engine/ui/UIRows.h"
#include "ui/ProviderView.h"
#include "ui/UITimeLeft.h"
#include "ui/stage/UIStage.h"

namespace kelmor
{

// Who goes against the ten heroes' boss: one at a time in person, all others below.
class GameScreenTenHeroSelect : public ProviderScreen<BattleEditTeamBasicSnapshot>
{
    COMPONENT(GameScreenTenHeroSelect)
    Ref<UILabel> labelTitle, labelHeroName, profession, labelPower;
    Ref<UITimeLeft> labelTime;
    Ref<UIStage> viewer;
    Rows<UIBattlePlayerHeroItem> selectItemListView;
    Ref<UIButton> btnBack, btnLeft, btnRight, btnSelect, btnAutoSelect, btnApply;

protected:
    void Created() override;
    void Attach(BattleEditTeamBasicSnapshot& team) override;
    void Fill(BattleEditTeamBasicSnapshot& team) override;

private:
    void ShowHero(const std::string& id);
    void Step(int places);
    void Left() { Step(-1); }
    void Right() { Step(1); }
    void Select();
    void AutoSelect();
    void Fit();
    void Back();
    Process Apply();
    std::vector<UIBattlePlayerHeroInfo> m_heroes; // in the strip's order
    std::string m_shown;
};

} // namespace kelmor
