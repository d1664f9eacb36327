#pragma once

#include "collection/troops/TroopPanels.h"
#include "collection/units/UnitScreen.h"
#include "ui/UIGameResourcePanel.h"

namespace kelmor
{

// Shows one of the player's troops with its abilities and upgrades.
class GameScreenTroopOverride : public UnitScreen
{
    COMPONENT(GameScreenTroopOverride)
    Ref<UITroopGrowth> growth;
    Ref<UILabel> labelTroopDesc, labelAssignTip, labelEmpty;
    Ref<UIHeroRelicFromPanel> heroRelicFromPanel;
    Ref<UIGameResourcePanel> resPanel;
    Ref<UIButton> btnTroopCouncil, btnSellTroop, btnFavorite, btnLevelAbilityRoll;

protected:
    void Attach(IUnitsProvider& troops) override;
    void Fill(IUnitsProvider& troops) override;
    void ShowAnother() override;
    void Summon() override;

private:
    TroopSnapshot& Snapshot() const { return static_cast<TroopSnapshot&>(*GetProvider()); }
    void FindItem(const std::string& item) { heroRelicFromPanel->Show(item); }
    void HandleSellTroopClick() { Snapshot().SellTroops({Snapshot().Focused()}); }
    void HandleBtnFavoriteOnClick();
    void HandleOnLevelAbilityRoll();
    void HandleOnTroopCouncilClick();
    void RejoiceWith(const TroopOverrideMgr::Entry& before, const TroopOverrideMgr::Entry& after, TroopChange why);
};

} // namespace kelmor
