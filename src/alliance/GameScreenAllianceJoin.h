#pragma once

#include "alliance/AllianceForm.h"
#include "ui/UIGameResourcePanel.h"

namespace kelmor
{

using IAllianceJoinInfoProvider = AllianceMgr;

// A new one, for gems.
class UIAllianceCreateView : public Component
{
    COMPONENT(UIAllianceCreateView)
    Ref<UIInput> inputNameValue;
    Ref<UILabel> maxNameTips;
    Ref<UIAllianceForm> form;
    Ref<UIAmount> costValue;
    Ref<UIButton> btnCreate;
    void ShowCost();

protected:
    void Created() override;
    void Enabled() override { ShowCost(); }

private:
    void NameTyped();
    void Create();
};

// The screen for players without an alliance: find one or found a new one.
class GameScreenAllianceJoin : public ProviderScreen<IAllianceJoinInfoProvider>
{
    COMPONENT(GameScreenAllianceJoin)
    Ref<UIButton> btnBack, btnSearch;
    Ref<UIGameResourcePanel> resPanel;
    Ref<UIToggle> tabJoin, tabCreate;
    Ref<UIWidget> joinView; // the search and the list
    Ref<UIInput> inputValue;
    Rows<UIAllianceListItem> allianceRoot;
    Ref<UIAllianceCreateView> createView;
    Ref<UILabel> updatingRoot;

protected:
    void Created() override;
    void Attach(AllianceMgr& alliances) override;
    void Fill(AllianceMgr& alliances) override;
    void Mask(bool isWaiting) override;

private:
    void HandleAllianceSearch();
    void HandleAllianceJoin(const std::int64_t& id);
    void HandleAllianceWithdraw(const std::int64_t& id);
    void ResourcesChanged() { createView->ShowCost(); }
    void AskForNews();
    bool m_isFound = false; // whether the list is the result of a search
    bool m_isNewList = false;
};

} // namespace kelmor
