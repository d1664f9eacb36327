#pragma once

#include "battle/team/CombatSetup.h"
#include "engine/ui/UIButton.h"
#include "ui/ProviderView.h"
#include "ui/UIThingCell.h"
#include "ui/stage/UI3DHeroGroup.h"

namespace kelmor
{

// Who waits there, in person and as they will stand; what can be won; and the way on to the team. Modes add their own parts.
class GameScreenCombatSetupBase : public ProviderScreen<IBattleBaseSetupInfoProvider>
{
    COMPONENT(GameScreenCombatSetupBase)
    Ref<UILabel> labelCampainName, labelDescription, labelEnemiesPower, labelFoodCost;
    Ref<UI3DHeroGroup> previewTexture;
    Rows<UIThingCell> rewardItemRoot;
    Ref<UIButton> btnBack, btnEnterBattle;

protected:
    void Created() override;
    void Attach(IBattleBaseSetupInfoProvider&) override;
    void Fill(IBattleBaseSetupInfoProvider& place) override;

private:
    void TurnBack();
    void EnterEdit();
    Tip ExplainEnemy();
    std::vector<UIBattlePveHeroInfo> m_heroes; // as the group shows them
};

} // namespace kelmor
