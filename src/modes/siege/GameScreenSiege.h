#pragma once

#include "modes/siege/SiegeMap.h"
#include "ui/ProviderView.h"
#include "ui/UIGameResourcePanel.h"
#include "ui/UIPortrait.h"
#include "ui/UITimeLeft.h"

namespace kelmor
{

// The controls over the map of the player's own city, or of the city that the player raids.
class GameScreenSiege : public ProviderScreen<SiegeMgr>
{
    COMPONENT(GameScreenSiege)
    Ref<UILabel> labelTitle, labelHint, labelLoot, labelOwner;
    Ref<UIWidget> owner; // whose city the player raids
    Ref<UIPortrait> portrait;
    Ref<UIGameResourcePanel> resPanel;
    Ref<UITimeLeft> labelTime;
    Ref<UIWidget> menu; // of one building
    Ref<UILabel> menuTitle, menuDesc, menuFacts, menuBuff, menuHelp, menuEmpty;
    Rows<UITeamMemberItem> guards;
    Ref<UITeamTroopItem> troopItem;
    Ref<UIAmount> storeValue;
    Ref<UIButton> btnBack, btnRule, btnRetreat, btnCloseMenu, btnGuard, btnCollect, btnUpgrade, btnFight;

protected:
    void Created() override;
    void Enabled() override;
    void Disabled() override;
    void Attach(SiegeMgr& siege) override;
    void Fill(SiegeMgr& siege) override;

private:
    void Open(int slot);
    void Leave();
    void CloseMenu();
    void ShowOwn(SiegeMgr& siege, const UISiegeFortressBaseInfo& place);
    void ShowOther(const UISiegeFortressBaseInfo& place, const proto::SiegeAttack* raid);
    void Guard() { SiegeMgr::Instance().EditFortressTeam(m_slot); }
    void Collect();
    void Upgrade() { SiegeMgr::Instance().UpgradeFortress(m_slot); }
    void Fight() { SiegeMgr::Instance().Fight(m_slot); }
    void Retreat() { SiegeMgr::Instance().Retreat(); }
    int m_slot = -1; // the building whose menu is open; below 0: none
};

} // namespace kelmor
