#pragma once

#include "alliance/AllianceGuardians.h"
#include "alliance/AlliancePanels.h"
#include "alliance/raids/RaidView.h"
#include "alliance/war/WarView.h"
#include "assets/Effects.h"
#include "ui/Tabs.h"
#include "ui/UIGameResourcePanel.h"
#include "ui/stage/UI3DHeroGroup.h"

namespace kelmor
{

// The alliance hall: members, ranking, guardians and common activities.
class GameScreenAlliance : public ProviderScreen<IAllianceMemberInfoProvider>
{
    COMPONENT(GameScreenAlliance)
    static constexpr const char* k_mailPanel = "alliance_member_menu_mail";
    Ref<UIButton> btnBack, btnManage, btnJoinAlliance, btnCommunity, btnShop, btnBlessings, btnEditNotice, btnRankRuleInfo;
    Ref<UIGameResourcePanel> resPanel;
    Ref<UISprite> iconAlliance, iconCountry;
    Ref<UILabel> nameValue, memberValue, countryStr, allianceInfoValue, messageValue, updatingRoot;
    Ref<UIToggle> tabMain, tabRank, tabGuardians, tabWar, tabRaids;
    Ref<UIButton> lockRaids;          // over its tab
    Ref<UIWidget> mainView, rankView; // each with its list
    Rows<UIAllianceMemberItem> memberRoot;
    Ref<UI3DHeroGroup> allies; // models of lent heroes, if there is room below
    Rows<UIAllianceRankItem> rankListGrid;
    Ref<UIAllianceGuardianView> guardianView;
    Ref<UIAllianceWarView> warView;
    Ref<UIAllianceRaidView> raidView;

protected:
    void Created() override;
    void Attach(AllianceMgr& alliances) override;
    void Fill(AllianceMgr& alliances) override;
    void Mask(bool isWaiting) override;
    void Disabled() override;

private:
    void TendFire();
    void ShowAllies();
    void ShowTab(const std::string& filter);
    void TurnToRaids();
    void ExplainRaids();
    void ShowMember(const std::string& userId);
    void Manage();
    void Recruit() { AllianceMgr::Instance().RecruitAllies(); }
    void RequestCommunity() { AllianceMgr::Instance().RequestCommunity(); }
    void EditNotice();
    void ExplainRanking() { AllianceMgr::Instance().ShowAllianceRankRuleInfo(); }
    void OpenStore();
    void OpenBlessings();
    std::string m_tab = "main";
    bool m_returns = false; // the player comes back from a place that was entered here, and finds the same tab
    EffectHandle m_fire;
};

} // namespace kelmor
