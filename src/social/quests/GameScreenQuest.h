#pragma once

#include "social/quests/QuestItems.h"
#include "social/quests/QuestMgr.h"
#include "ui/ProviderView.h"
#include "ui/UIGameResourcePanel.h"

#include <optional>

namespace kelmor
{

// Daily quests, missions and achievements. Opens the tab that has a reward.
class GameScreenQuest : public ProviderScreen<IQuestInfoProvider>
{
    COMPONENT(GameScreenQuest)
    Ref<UILabel> title;
    Ref<UIGameResourcePanel> resPanel;
    Ref<UIToggle> tabDaily, tabMissions, tabAchi;
    Ref<UIButton> lockDaily, lockMission; // over their tabs
    Rows<UIQuestListItem> questRoot;
    Rows<UIMissionItem> rootMission;
    Ref<UILabel> emptyMissionRoot, updatingRoot;
    Ref<UIButton> btnClose;

protected:
    void Created() override;
    void Enabled() override;
    void Disabled() override;
    void Attach(QuestMgr& quests) override;
    void Fill(QuestMgr& quests) override;
    void Mask(bool isWaiting) override;

private:
    void ChooseTab(QuestMgr& quests);
    void OnTabFilterChanged(const std::string& filter);
    void SetCurQuestList();
    void SetTabNotice();
    void StateChanged();
    void TellLocked(const char* why);
    void DailyLocked() { TellLocked("TUTORIAL/QUEST_DAILY_MASK_MESSAGE"); }
    void MissionLocked() { TellLocked("TUTORIAL/QUEST_MISSION_MASK_MESSAGE"); }
    void TurnBack() { QuestMgr::TurnBack(); }

    void Claim(const std::string& quest) { m_choosesTab |= GetProvider()->FinishQuest(quest); }
    void GoThere(const std::string& quest) { GetProvider()->QuestQuicklyStart(quest); }
    Process ShowDetail(UIQuestItemInfo quest);
    Process ChooseHeroes(UIMissionItemInfo mission);
    Process ShowProgress(UIMissionItemInfo mission);
    void ClaimMission(const std::string& mission) { GetProvider()->MissionClaim(mission); }
    void ShowRule(const std::string& mission) { QuestMgr::MissionRule(mission); }

    proto::QuestType m_curType = proto::QUEST_TYPE_ACHIEVEMENT;
    std::optional<proto::QuestType> m_listed; // the tab that questRoot shows
    bool m_choosesTab = false;                // after the screen was opened and after a claim, not with other news
};

} // namespace kelmor
