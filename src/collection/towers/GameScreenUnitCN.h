#pragma once

#include "collection/towers/UnitsProvider.h"
#include "collection/units/UIExpItemListView.h"
#include "ui/PromptDialogs.h"
#include "ui/Tabs.h"
#include "ui/UIGameResourcePanel.h"

namespace kelmor
{

// A kind of units. One of which the player has none says why.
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

// How far a tower has come, what takes it further, and what it can; of one that isn't there yet, how many stones are.
class UITowerPanel : public Component
{
    COMPONENT(UITowerPanel)
    Ref<UILabel> labellv, labelXP, labelStarXP, towerRank, labelRankXP, labelStoneCount;
    Ref<UIProgress> progressBarXP, progressBarStarXP, progressBarRankXP, progressBarStone;
    Ref<UIExpItemListView> expItemListView, addStarItems; // plans; stones that count as its own
    Ref<UITextPage> desc, ablityDesc;                     // its usual shot; what it can besides

    void Show(const UIAuxiliaryItemDetailInfo& tower);

protected:
    void Created() override;

private:
    std::string m_shown, m_desc, m_ability;
    int m_stones = 0;
};

// The player's towers, one at a time: what they can, and all that makes them better.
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
using GameScreenPvpTower = GameScreenUnitCN; // those that can defend

} // namespace kelmor
