#include "collection/heroes/HeroMgr.h"
#include "config/Configurations.h"
#include "core/Lessons.h"
#include "core/WorldNotice.h"
#include "engine/RealLater.h"
#include "modes/campaign/CampaignMgr.h"
#include "modes/city/BuildingBehavior.h"
#include "platform/Trace.h"
#include "player/Player.h"
#include "social/quests/OwnProgress.h"
#include "social/quests/QuestMgr.h"
#include "ui/Notices.h"

// Counts the player's actions for quests.
namespace kelmor
{
using namespace proto;

namespace
{
const Setting<bool> kTellsHighestAbilities{"UsePreviewHeroAbilityMaxLevel", true};
// A new hero is only announced to other players if it has more than kCommonStars stars. Beginners who haven't paid also need
// more than kFewHeroes heroes with three stars.
constexpr int kCommonStars = 2, kBeginnerLevel = 19, kFewHeroes = 2;

// Whether the event changes the player's heroes or their power.
bool ChangesHeroes(GameEventType kind)
{
    return kind == GAME_EVENT_TYPE_UPGRADERUNE || kind == GAME_EVENT_TYPE_PROMOTEHEROES ||
           kind == GAME_EVENT_TYPE_EQUIPHEROITEM || kind == GAME_EVENT_TYPE_EQUIPRUNE ||
           kind == GAME_EVENT_TYPE_AWAKENINGHEROS || kind == GAME_EVENT_TYPE_ACQUIREHEROES;
}
} // namespace

int OwnProgress::Level() const { return Me().Level(); }
int OwnProgress::BuildingLevel(BuildingType type) const
{
    const BuildingInst* building = BuildingBehavior::Instance().GetInst(type);
    return building ? building->rating : 0;
}
int OwnProgress::Heroes(int stars) const
{
    return static_cast<int>(
        std::ranges::count_if(Heroes().ReadyHeroes(), [&](const HeroMgr::Entry& hero) { return hero->info.star >= stars; }));
}
int OwnProgress::HeroesOfKind(int stars) const
{
    return static_cast<int>(std::ranges::count_if(Heroes().ReadyHeroes(), [&](const HeroMgr::Entry& hero) {
        const HeroDef* def = HeroMgr::GetDef(hero->Id());
        return def && def->defaultStarRating >= stars;
    }));
}
int OwnProgress::FirstStarsOf(std::string_view hero) const
{
    const HeroDef* def = HeroMgr::GetDef(hero);
    return def ? def->defaultStarRating : 0;
}
int OwnProgress::AwakenedHeroes(int stars, std::string_view awakening) const
{
    return static_cast<int>(std::ranges::count_if(Heroes().ReadyHeroes(), [&](const HeroMgr::Entry& hero) {
        return hero->info.star >= stars && IsAwakened(hero->info, awakening);
    }));
}
int OwnProgress::Nodes(int stars, std::string_view partOfName) const
{
    return Me().Get<CampaignRecords>().GetRecordFitlerCount({"star:" + std::to_string(stars), "id:" + std::string(partOfName)});
}
const HeroMgr& OwnProgress::Heroes() { return Me().Get<HeroMgr>(); }

void QuestMgr::HandleGameEvent(const Happening& deed)
{
    if (ChangesHeroes(deed.kind)) Trace("heroe_infos");
    if (deed.kind == GAME_EVENT_TYPE_ACQUIREHEROES) HandleAcquireHero(deed.id);
    if (deed.kind == GAME_EVENT_TYPE_QUESTCOMPLETE) return HandleQuestComplete(deed.id);
    if (deed.kind == GAME_EVENT_TYPE_QUESTIONNAIRE) return HandleQuestionnaireResult(deed.id);
    const auto concerned = m_byKind.find(deed.kind == GAME_EVENT_TYPE_CAMPAIGN_RAID ? GAME_EVENT_TYPE_CAMPAIGN : deed.kind);
    if (concerned == m_byKind.end()) return;
    for (Quest* quest : concerned->second) {
        if (!quest->IsRunning()) continue;
        const auto now = Count(GoalOf(*quest->info), quest->node.progress, deed, OwnProgress());
        if (!now) continue;
        quest->node.progress = now->progress;
        if (now->isReached) SetQuestComplete(*quest, now->progress);
    }
}

void QuestMgr::HandleAcquireHero(const std::string& id) const
{
    const HeroDef* def = HeroMgr::GetDef(id);
    const Player& me = Me();
    if (!def || def->defaultStarRating <= kCommonStars || id == HeroMgr::kFirstHero) return;
    const HeroMgr& heroes = OwnProgress::Heroes();
    const HeroMgr::Entry hero = heroes.Find(id);
    if (!hero || (me.Level() <= kBeginnerLevel && !me.IsPaidUser() && heroes.GetReadyHeroCount(3) <= kFewHeroes)) return;
    std::vector<std::string> fields{id, std::to_string(def->defaultStarRating), me.Name(), "MSG_HERO_ACQUIRE"};
    for (std::size_t slot = 1; slot <= 4; ++slot) {
        const auto& levels = hero->info.abilityLevels;
        fields.push_back(kTellsHighestAbilities ? "50" : std::to_string(slot < levels.size() ? levels[slot] : -1));
    }
    fields.push_back(std::to_string(me.Level()));
    SendWorldNotify("hero", fields);
}

void QuestMgr::HandleQuestComplete(const std::string& claimed)
{
    const ResQuestInfo* done = GetResQuestInfo(claimed);
    if (!done) return;
    for (Quest* quest : m_byKind[GAME_EVENT_TYPE_QUESTCOMPLETE]) {
        const ResQuestInfo& info = *quest->info;
        const QuestType counted =
            info.IsExDaily() ? QUEST_TYPE_DAILY : GlobalConfig::ParseContainEnum<QuestType>(info.requireID);
        if (!quest->IsRunning() || (counted != QUEST_TYPE_INVALID && counted != done->questType)) continue;
        if (info.requireCount >= 1) {
            quest->node.progress = quest->node.progress + 1;
            if (quest->node.progress >= info.requireCount) SetQuestComplete(*quest, info.requireCount);
        } else if (info.IsExDaily() && CheckQuestCondition(*quest) && CheckDailyAllComplete()) {
            SetQuestComplete(*quest, 0);
        }
    }
}

void QuestMgr::HandleQuestionnaireResult(const std::string& survey)
{
    for (Quest* quest : m_byKind[GAME_EVENT_TYPE_QUESTIONNAIRE]) {
        if (survey.empty() || quest->info->requireID != survey || !quest->IsRunning()) continue;
        if (SetQuestComplete(*quest, quest->node.progress + 1)) Send<MSG_QUEST_COMPLETE_REQ>({.questId = quest->node.id});
        return;
    }
}

bool QuestMgr::SetQuestComplete(Quest& quest, int progress)
{
    // The raising of an ability alone counts also when the day has changed meanwhile.
    if (quest.info->questType == QUEST_TYPE_DAILY && quest.info->tempType != GAME_EVENT_TYPE_HEROSKILL && !IsDay()) {
        SendQuestDataReq();
        return false;
    }
    quest.node.state = QUEST_STATE_TYPE_COMPLETE;
    quest.node.updateTime = KUtility::NowSecond();
    quest.node.progress = progress;
    Notices::Touch("Quest");
    return true;
}

// Completes quests that only require the player to be online at a certain time.
void QuestMgr::MarkPresent()
{
    Cancel(&Self::MarkPresent);
    const DateTime now = KUtility::UserNow();
    std::optional<double> next;
    bool hasChanged = false;
    for (const auto& quest : m_quests) {
        if (quest->info->questType != QUEST_TYPE_DAILY || !quest->info->IsTimeLimit() || !quest->IsRunning()) continue;
        const double wait = (quest->start - now).TotalSeconds();
        if (wait > 0)
            next = std::min(next.value_or(wait), wait);
        else if (now <= quest->end)
            hasChanged |= SetQuestComplete(*quest, quest->info->requireCount);
    }
    if (next) RealLater(*this, *next, &Self::MarkPresent);
    if (hasChanged) OnCurrenQuestUpdate();
}

// ---- what is shown only under a condition

// Locked until the day after.
static bool Due(std::int64_t milliseconds)
{
    return milliseconds == 0 || KUtility::MsToUserLocalTime(milliseconds).Date() != KUtility::UserNow().Date();
}

bool QuestMgr::CheckQuestCondition(const Quest& quest) const
{
    const ResQuestInfo& info = *quest.info;
    if (!info.IsCondition()) return true;
    if (!Due(quest.node.lockUpdateTime)) return false;
    switch (info.conditionType) {
    case QUEST_CONDITION_PLAYERLEVEL:
        return Me().Level() >= info.conditionCount;
    case QUEST_CONDITION_BUILDINGUNLOCK: {
        const auto type = GlobalConfig::ParseContainEnum<BuildingType>(info.conditionID);
        const BuildingInst* building = type == BUILDING_NONE ? nullptr : BuildingBehavior::Instance().GetInst(type);
        return building && !building->isLock;
    }
    case QUEST_CONDITION_MAPUNLOCK: {
        const auto chapter = Parse<int>(info.conditionID);
        return !chapter || CampaignMgr::Instance().CanDoChapter(CampaignDifficultyNormal, *chapter);
    }
    case QUEST_CONDITION_FRONTQUEST:
        return IsInHistoryQuest(info.conditionID);
    case QUEST_CONDITION_TUTORIALUNLOCK:
        return Lessons::IsDone(info.conditionID);
    case QUEST_CONDITION_TIMELIMIT:
        return quest.until > KUtility::UserNow();
    default:
        LogError("MgrQuest.CheckCondition - no support for: {}", EnumName(info.conditionType));
        return true;
    }
}

// Hidden quests and those that are only available for some hours don't count.
bool QuestMgr::CheckDailyAllComplete() const
{
    return std::ranges::none_of(m_quests, [&](const auto& quest) {
        const ResQuestInfo& info = *quest->info;
        return !quest->IsComplete() && info.questType == QUEST_TYPE_DAILY && info.tempType != GAME_EVENT_TYPE_FACEBOOKLINK &&
               info.tempType != GAME_EVENT_TYPE_QUESTCOMPLETE && !info.IsTimeLimit() && IsShown(*quest);
    });
}

bool QuestMgr::IsQuestionnaireMissionActive(std::string_view survey) const
{
    return std::ranges::any_of(m_quests, [&](const auto& quest) {
        const ResQuestInfo& info = *quest->info;
        return quest->IsRunning() && info.tempType == GAME_EVENT_TYPE_QUESTIONNAIRE && info.requireID == survey &&
               (!info.IsCampaignLock() || CampaignMgr::Instance().CanDoCampaign(info.campaignLock));
    });
}

} // namespace kelmor
