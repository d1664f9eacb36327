#pragma once

#include "battle/team/CombatSetup.h"
#include "engine/ui/UIButton.h"
#include "ui/ProviderView.h"
#include "ui/UIGameResourcePanel.h"
#include "ui/UIThingCell.h"
#include "ui/UITimeLeft.h"
#include "ui/stage/UI3DHeroGroup.h"

namespace kelmor
{

// The screen before a fight: the enemies as models in their formation, the rewards, and the button that opens the team. Modes
// add their own parts.
class GameScreenCombatSetupBase : public ProviderScreen<IBattleBaseSetupInfoProvider>
{
    COMPONENT(GameScreenCombatSetupBase)
    Ref<UILabel> labelCampainName, labelDescription, labelEnemiesPower;
    Ref<UIAmount> labelFoodCost; // the price, in any currency
    Ref<UI3DHeroGroup> previewTexture;
    Ref<UIGameResourcePanel> resPanel; // the player's amount of the currency that the fight costs
    Rows<UIThingCell> rewardItemRoot;
    Ref<UIButton> btnBack, btnEnterBattle;
    // Only shown if the mode provides the information.
    Ref<UITimeLeft> labelResetTime;
    Ref<UIProgress> battleProgress;
    Ref<UILabel> progressValue, powerCaption, rewardsCaption;
    Ref<UIButton> btnPromptCleared, btnPrompt, btnWay1, btnWay2, btnWay3;

protected:
    void Created() override;
    void Attach(IBattleBaseSetupInfoProvider&) override;
    void Fill(IBattleBaseSetupInfoProvider& place) override;

private:
    void FetchNews();
    void TurnBack();
    void TimeIsUp();
    void EnterEdit();
    Tip ExplainEnemy();
    void TellBeaten();
    void Explain();
    template <std::size_t number>
    void GoWay();
    UICampaignBaseInfo m_info;
    proto::GameThing m_currency{};             // shown in resPanel
    std::vector<UIBattlePveHeroInfo> m_heroes; // as the group shows them
};

} // namespace kelmor
