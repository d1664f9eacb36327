#include "social/quests/GameScreenQuest.h"

#include "core/Nodes.h"
#include "engine/Find.h"
#include "ui/Notices.h"
#include "ui/Tabs.h"

namespace kelmor
{
using namespace proto;

namespace
{
struct Tab
{
    const char* filter;
    QuestType type;
    const char* notice;
};
constexpr Tab kTabs[] = {{"daily", QUEST_TYPE_DAILY, "QuestDaily"},
                         {"missions", QUEST_TYPE_MISSION, "QuestMissions"},
                         {"achievements", QUEST_TYPE_ACHIEVEMENT, "QuestAchievements"}};
const NodeKey<bool> kHasBeenSeen{"HasBeenSeen"}; // on the way back, the player finds the same tab and row
const char* FilterOf(QuestType type) { return std::ranges::find(kTabs, type, &Tab::type)->filter; }
} // namespace

void GameScreenQuest::Describe(Type<Self>& type)
{
    type.Text<&Self::title>("QUEST/TITLE");
    type.Part<&Self::resPanel>(ShowsResources({GameFoodCurrency, GameGoldCurrency, GameGemCurrency}));
    type.Part<&Self::tabDaily>(IsTab("daily"));
    type.Part<&Self::tabMissions>(IsTab("missions"));
    type.Part<&Self::tabAchi>(IsTab("achievements"));
    type.Text<&Self::tabDaily>("QUEST/DAILY");
    type.Text<&Self::tabMissions>("QUEST/MISSIONS");
    type.Text<&Self::tabAchi>("QUEST/ACHIEVEMENTS");
    type.Button<&Self::lockDaily>(&Self::DailyLocked);
    type.Text<&Self::lockDaily>("QUEST/DAILY");
    type.Button<&Self::lockMission>(&Self::MissionLocked);
    type.Text<&Self::lockMission>("QUEST/MISSIONS");
    type.Parts<&Self::questRoot, &Self::rootMission, &Self::emptyMissionRoot>();
    type.Text<&Self::updatingRoot>("QUEST/UPDATING");
    type.Button<&Self::btnClose>(&Self::TurnBack, "quest_close");
    type.On(OnTabFilterChanged_, &Self::OnTabFilterChanged);
    type.On(HandleCurrentQuestUpdate_, &Self::StateChanged);
    type.On(OnQuestItemClaimClick_, &Self::Claim);
    type.On(OnQuestItemShowClick_, &Self::GoThere);
    type.On(OnShowQuestDetail_, &Self::ShowDetail);
    type.On(HandleMissionStartClicked_, &Self::ChooseHeroes);
    type.On(HandleMissionProgressClicked_, &Self::ShowProgress);
    type.On(HandleMissionClaimClicked_, &Self::ClaimMission);
    type.On(HandleMissionRuleClicked_, &Self::ShowRule);
}

void GameScreenQuest::Created()
{
    btnClose->TakeBackKey();
    questRoot->SetRoom({1300, 800});
    rootMission->SetRoom({1300, 800});
    tabDaily->SetName("QuestTab_Daily_Off"); // a gate that refuses leaves the tab as it was
    tabMissions->SetName("QuestTab_Missions_Off");
    tabAchi->SetName("QuestTab_Achi_Off");
    for (const auto& [tab, i] : {std::pair{tabDaily, 0u}, {tabMissions, 1u}, {tabAchi, 2u}})
        ShowsNotice::On(*tab, kTabs[i].notice);
}

void GameScreenQuest::Enabled()
{
    ProviderScreen::Enabled();
    updatingRoot->GetObject().SetActive(false);
}

void GameScreenQuest::Disabled()
{
    ProviderScreen::Disabled();
    Notices::Touch("Quest");
}

void GameScreenQuest::Attach(QuestMgr& quests)
{
    NodeParameters* place = ClientContext::Instance().ParametersOf(ContextNodeType::Quest);
    m_choosesTab = !place || !place->Get(kHasBeenSeen);
    if (place) place->Set(kHasBeenSeen = true);
    if (m_choosesTab) m_listed.reset();
    Follow(quests.OnQuestUpdate, &Self::Changed);
    Follow(quests.OnCurrenQuestUpdate, &Self::StateChanged);
    Await(quests.SendQuestDataReq());
}

void GameScreenQuest::Mask(bool isWaiting)
{
    updatingRoot->GetObject().SetActive(isWaiting);
    if (isWaiting) {
        questRoot->GetObject().SetActive(false);
        rootMission->GetObject().SetActive(false);
    }
}

void GameScreenQuest::Fill(QuestMgr& quests)
{
    if (updatingRoot->GetObject().IsActiveSelf()) return;
    for (const auto& [tab, lock, isLocked] :
         {std::tuple{tabDaily, lockDaily, QuestMgr::IsLockDaily()}, {tabMissions, lockMission, QuestMgr::IsLockMission()}}) {
        tab->GetObject().SetActive(!isLocked);
        lock->GetObject().SetActive(isLocked);
    }
    if (std::exchange(m_choosesTab, false)) ChooseTab(quests);
    GetObject().GetOrAdd<TabManager>().SwitchToTab(FilterOf(m_curType), false);
    SetCurQuestList();
}

// Selects a tab with news, unless the current tab has some.
void GameScreenQuest::ChooseTab(QuestMgr& quests)
{
    if (quests.IsNotice(m_curType)) return;
    for (const QuestType type : {QUEST_TYPE_MISSION, QUEST_TYPE_DAILY, QUEST_TYPE_ACHIEVEMENT})
        if (quests.IsNotice(type)) return static_cast<void>(m_curType = type);
    const bool hasDaily = !QuestMgr::IsLockDaily() && !quests.IsQuestTypeClear(QUEST_TYPE_DAILY);
    if (quests.IsQuestTypeClear(QUEST_TYPE_MISSION)) m_curType = hasDaily ? QUEST_TYPE_DAILY : QUEST_TYPE_ACHIEVEMENT;
}

void GameScreenQuest::OnTabFilterChanged(const std::string& filter)
{
    const auto* tab = FindIn(kTabs, filter, [](const Tab& one) { return std::string_view(one.filter); });
    if (!tab || tab->type == m_curType) return;
    m_curType = tab->type;
    SetCurQuestList();
}

void GameScreenQuest::SetCurQuestList()
{
    QuestMgr* quests = GetProvider();
    if (!quests) return;
    SetTabNotice();
    const bool areMissions = m_curType == QUEST_TYPE_MISSION;
    questRoot->GetObject().SetActive(!areMissions);
    rootMission->GetObject().SetActive(areMissions);
    const auto tellIfEmpty = [&](bool isEmpty, const char* why) {
        emptyMissionRoot->SetText(why);
        emptyMissionRoot->GetObject().SetActive(isEmpty);
    };
    if (!areMissions) {
        std::vector<UIQuestItemInfo> items = quests->GetQuestItems(m_curType);
        tellIfEmpty(items.empty() && m_curType == QUEST_TYPE_DAILY, "QUEST/ALL_DONE");
        return questRoot.Show(std::move(items), {.keepPlace = std::exchange(m_listed, m_curType) == m_curType});
    }
    std::vector<UIMissionItemInfo> missions = quests->GetMissionItems();
    tellIfEmpty(missions.empty(), "QUEST/NO_MISSION");
    rootMission.Show(std::move(missions), {.keepPlace = true});
}

void GameScreenQuest::SetTabNotice()
{
    for (const Tab& tab : kTabs) Notices::Touch(tab.notice);
}

void GameScreenQuest::StateChanged()
{
    for (const char* dialog : {"MissionSelectHero", "MissionProgress"}) GameUI::CloseDialog(dialog); // their data is outdated
    SetCurQuestList();
}

void GameScreenQuest::TellLocked(const char* why) { Toast(why, MessageType::Warning); }

// ---- what is asked before

Process GameScreenQuest::ShowDetail(UIQuestItemInfo quest)
{
    if (!co_await Show(quest)) co_return;
    const bool isTooMuch = GetProvider()->IsQuestRewardOverCapacity(quest.questID);
    if (!isTooMuch || co_await Ask("QUEST/OVER_CAPACITY_TITLE", "QUEST/OVER_CAPACITY")) Claim(quest.questID);
}

Process GameScreenQuest::ChooseHeroes(UIMissionItemInfo mission)
{
    UIMissionSelectHeroInfo info{.name = mission.questName,
                                 .tag = mission.heroTagType,
                                 .heroes = GetProvider()->GetAllMisisonHeroes(mission.questID),
                                 .heroSlot = mission.heroSlot,
                                 .specialbonus = mission.specialbonus};
    const std::vector<std::string> heroes = co_await Show(std::move(info));
    if (!heroes.empty()) GetProvider()->MissionStart(mission.questID, heroes);
}

Process GameScreenQuest::ShowProgress(UIMissionItemInfo mission)
{
    const MissionWish wish = co_await Show(UIMissionProgressInfo{mission});
    if (wish == MissionWish::FinishNow) GetProvider()->MissionClaimByGem(mission.questID);
    if (wish == MissionWish::Abandon) GetProvider()->MissionAbandon(mission.questID);
}

} // namespace kelmor
