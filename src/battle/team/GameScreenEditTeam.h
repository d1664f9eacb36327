#pragma once

#include "battle/team/AuxiliaryItems.h"
#include "battle/team/EditTeam.h"
#include "battle/team/HeroItems.h"
#include "battle/team/TeamItem.h"
#include "collection/spells/SpellWidgets.h"
#include "net/Pending.h"
#include "ui/ProviderView.h"
#include "ui/SmallWidgets.h"
#include "ui/Tabs.h"
#include "ui/UITimeLeft.h"

namespace kelmor
{

// The screen on which a team is edited: the chosen heroes above, the available ones below. One screen serves all modes; the
// rules are in its model.
class GameScreenBasicEditTeam : public ProviderScreen<IBattleEditTeamBasicInfoProvider>
{
    COMPONENT(GameScreenBasicEditTeam)
    Ref<UILabel> titleValue, labelPower, labelEnemiesPower, hint;
    Ref<UITimeLeft> labelTime;
    Ref<UIButton> btnBack, btnFight;
    Ref<UIToggle> tabHeroes, tabGuardian, tabTroops, tabTowers, tabPreset;
    Rows<UITeamHeroItem> grideSelected;
    Rows<UIReserveHeroItem> grideReserveHeros;
    Rows<UITroopDeployItem> troopRoot;
    Rows<UITeamItem> presetRoot;
    Rows<UITowerDeployItem> towerRoot;
    Ref<UITroop3DItem> troopDeployedItem;
    Ref<UITower3DItem> towerDeployedItem;
    Ref<UISprite> btnCommanderAbility;
    Ref<UISpellSelectButton> spell;
    Ref<UIGemUnlockItem> presetItemGemUnlock;
    Ref<UIWidget> lineUp, choice; // the chosen and the available heroes
    Ref<UISurface> tray;          // below the latter

protected:
    void Created() override;
    void Attach(IBattleEditTeamBasicInfoProvider& team) override;
    void Fill(IBattleEditTeamBasicInfoProvider& team) override;
    virtual void ShowTeam(IBattleEditTeamBasicInfoProvider& team);
    virtual void ShowList(IBattleEditTeamBasicInfoProvider& team); // of the chosen tab
    virtual void TurnBack();
    virtual void TurnForward();
    void AppPaused() override;

private:
    void CheckPlace();
    void Fit();
    // ---- heroes
    void ReserveClicked(const std::string& id);
    void SelectedClicked(const std::string& id);
    void HeroDropped(const HeroDrop& drop);
    void HeroChanged(const std::string& id, const bool& isIn);
    void SetLeader(const std::string& id);
    std::optional<UIHeroAbilityInfo> LeaderAbility() const;
    Tip ExplainLeader();
    void UpdateGuardianNotice();
    void SwitchAbility(const std::string& id);
    // ---- tabs
    void OnTabFilterChanged(const std::string& filter);
    void ForceSwitch(const std::string& filter);
    // ---- troops
    void TroopDeploySelected(const std::string& id);
    void TowerDeploySelected(const std::string& id);
    // ---- saved teams
    void ShowNewPreset();
    void LoadPreset(const int& index);
    void SavePreset(const int& index) { SaveAt(index); }
    Process SaveAt(int index);
    void RenamePreset(const PresetName& named);
    Process UnlockPreset();

    Pending m_unlock;
    std::string m_filterStr = "heroes";
    float m_tabsAt = 0;
};

} // namespace kelmor
