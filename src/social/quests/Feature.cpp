#include "collection/troops/TroopOverrideMgr.h"
#include "core/Game.h"
#include "core/Lessons.h"
#include "core/Nodes.h"
#include "core/Starts.h"
#include "modes/city/CityFeatures.h"
#include "net/Answers.h"
#include "player/Lock.h"
#include "player/PlayerData.h"
#include "social/quests/GameScreenQuest.h"
#include "ui/Notices.h"
#include "ui/hud/HudButtons.h"

namespace kelmor
{
using namespace proto;

namespace
{
constexpr Lock kOpen{.nodeIfSet = "QuestUnlock"};

template <QuestType type>
bool HasNews()
{
    if (type == QUEST_TYPE_MISSION && QuestMgr::IsLockMission()) return false;
    return (type == QUEST_TYPE_MISSION && !QuestMgr::IsMissionTutorialCompleted()) || QuestMgr::Instance().IsNotice(type);
}

void Enter()
{
    if (!QuestMgr::IsLockMission()) Lessons::SetDone("MissionsOpen"); // there is something to teach now
    Lessons::Add(TutorialEventCondition::In_Quest);
    SwitchIn(ContextNodeType::Quest, {key::BI = std::string("screen_manor_contextmenu")});
}

UIQuestItemInfo SampleQuest()
{
    const std::vector<UIQuestItemInfo> all = QuestMgr::Instance().GetQuestItems(QUEST_TYPE_ACHIEVEMENT);
    return all.empty() ? UIQuestItemInfo{} : all.front();
}
UIMissionItemInfo SampleMission()
{
    const std::vector<UIMissionItemInfo> all = QuestMgr::Instance().GetMissionItems();
    return all.empty() ? UIMissionItemInfo{} : all.back();
}
} // namespace

const Feature quests = [](Game& game) {
    game.starts.Add("QuestMgr", &QuestMgr::Init);
    game.playerData.At(LoadStep::Quests, [](Player&, MsgPlayerDataRsp& data) {
        QuestMgr::Instance().InitQuest(std::move(data.quests), std::move(data.questHistory), std::move(data.missions));
        QuestMgr::Instance().SendQuestDataReq(); // after this request the server also sends changes
    });
    game.answers.On(MSG_QUEST_UPDATE_RSP, &QuestMgr::HandleQuestUpdateRsp);
    game.answers.On(MSG_MISSION_OPERATION_RSP, &QuestMgr::HandleMissionOpRsp);

    game.notices.Add("Quest", [] { return kOpen.IsOpen() && QuestMgr::Instance().GetCommonNotice(); }, "Menu");
    game.notices.Add("QuestDaily", &HasNews<QUEST_TYPE_DAILY>);
    game.notices.Add("QuestMissions", &HasNews<QUEST_TYPE_MISSION>);
    game.notices.Add("QuestAchievements", &HasNews<QUEST_TYPE_ACHIEVEMENT>);
    // The castle in the city opens the quests.
    CityFeatures::Of(BUILDING_CASTLE) = {.enter = [](const BuildingVisit&) { kOpen.IsOpen() ? Enter() : kOpen.Explain(); },
                                         .hasNews = [] { return kOpen.IsOpen() && QuestMgr::Instance().GetCommonNotice(); }};
    HudButtons::Of(HudButton::Quest) = {.press = &Enter, .isShown = [] { return kOpen.IsOpen(); }, .notice = "Quest"};
    TroopOverrideMgr::s_isAchieved = [](std::string_view quest) { return QuestMgr::Instance().IsInHistoryQuest(quest); };

    game.screens.Add<GameScreenQuest>("Quest", {.prefab = "Game/screen_quest", .indoors = true, .place = "castle"});
    game.nodes.Add(ContextNodeType::Quest, {.passby = &QuestMgr::Instance});
    game.dialogs.Add<UIQuestDetailItem>("QuestDetail").sample = [] { Show(SampleQuest()); };
    game.dialogs.Add<UIMissionProgressView>("MissionProgress").sample = [] {
        UIMissionItemInfo mission = SampleMission();
        mission.remainTime = Deadline::After(mission.needHourTime * 1800);
        Show(UIMissionProgressInfo{std::move(mission)});
    };
    game.dialogs.Add<UIMissionSelectHeroView>("MissionSelectHero", {.prefab = "Game/dialog_missionselecthero"}).sample = [] {
        const UIMissionItemInfo mission = SampleMission();
        Show(UIMissionSelectHeroInfo{.name = mission.questName,
                                     .tag = mission.heroTagType,
                                     .heroes = QuestMgr::Instance().GetAllMisisonHeroes(mission.questID),
                                     .heroSlot = mission.heroSlot,
                                     .specialbonus = true});
    };
};

} // namespace kelmor
