#pragma once

#include "collection/towers/UnitsProvider.h"
#include "collection/units/UIExpItemListView.h"
#include "ui/PromptDialogs.h"
#include "ui/Tabs.h"
#include "ui/UIGameResourcePanel.h"

namespace kelmor
{

// A kind of units. If the player has none, shows the reason.
class UIUnitButton : public Component
{
    COMPONENT(UIUnitButton)
    Ref<UIButton> button;
    Ref<UISprite> icon, iconLock;
    bool Show(const proto::SpellUnitType& type);

private:
    void Explain();
    proto::SpellUnitType m_type{};
};

// A tower's progress, upgrades and abilities. For a tower that the player doesn't own, the number of stones.
class UITowerPanel : public Component
{
    COMPONENT(UITowerPanel)
    Ref<UILabel> labellv, labelXP, labelStarXP, towerRank, labelRankXP, labelStoneCount;
    Ref<UIProgress> progressBarXP, progressBarStarXP, progressBarRankXP, progressBarStone;
    Ref<UIExpItemListView> expItemListView, addStarItems; // plans; stones that can be used for the tower
    Ref<UITextPage> desc, ablityDesc;                     // the usual shot; the special ability

    void Show(const UIAuxiliaryItemDetailInfo& tower);

protected:
    void Created() override;

private:
    std::string m_shown, m_desc, m_ability;
    int m_stones = 0;
};

// Shows one of the player's towers with its abilities and upgrades.
class GameScreenUnitCN : public UnitScreen
{
    COMPONENT(GameScreenUnitCN)
    Ref<UIToggle> tabMain, tabStats;
    Ref<UITowerPanel> skillInfo;
    Rows<UIHeroStatEvolvedItem> overView;
    Rows<UIUnitButton> unitManger;
    Ref<UIButton> improveStarBtn, btnRankInfo;
    Ref<UIGameResourcePanel> resPanel;

protected:
    void Created() override;
    void Attach(IUnitsProvider& units) override;
    void Fill(IUnitsProvider& units) override;

private:
    UnitsProvider& Units() const { return static_cast<UnitsProvider&>(*GetProvider()); }
    void ShowTab(const std::string&) { Changed(); }
    void ImproveStar() { Units().Evolve(); }
    void ExplainRank();
    void LevelUp(const Tower& tower, const UIHeroLevelUpInfo& info);
    void StarUp(const Tower& tower, const UIUnitEvolvedUpInfo& info);
};
using GameScreenPvpTower = GameScreenUnitCN; // only shows towers that can defend

} // namespace kelmor
