#pragma once

#include "collection/troops/TroopPanels.h"
#include "ui/ProviderView.h"
#include "ui/stage/UIStage.h"

namespace kelmor
{

// A list of the player's troops with their heroes, in which troops can be sold.
class GameScreenTroopCouncil : public ProviderScreen<TroopSnapshot>
{
    COMPONENT(GameScreenTroopCouncil)
    Rows<UITroopCouncilListItem> troopGrid;
    Ref<UIStage> troopModel;
    Ref<UILabel> screenName, troopName, abilityDes, level, labelAssignTip;
    Ref<StarRating> star;
    Ref<UIButton> buttonReturn, btnTroopInfo, btnSellTroop, btnMultiSelect;

protected:
    void Created() override;
    void Attach(TroopSnapshot& troops) override;
    void Fill(TroopSnapshot& troops) override;

private:
    void SelectItem(const std::string& id);
    void ShowSelected();
    void HandleTroopInfoClick();
    void HandleSellTroopClick();
    void HandleMultiSelectClick();

    std::string m_selected;
    std::vector<std::string> m_picked; // selected for selling
    bool m_picks = false;
};

} // namespace kelmor
