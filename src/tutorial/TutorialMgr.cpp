#include "tutorial/TutorialMgr.h"

#include "battle/Battle.h"
#include "battle/CombatTimebase.h"
#include "battle/Modes.h"
#include "battle/flow/CombatMgr.h"
#include "config/Configurations.h"
#include "config/ServerTime.h"
#include "config/SheetTable.h"
#include "core/Ask.h"
#include "core/ButtonMgr.h"
#include "core/GameModes.h"
#include "engine/Engine.h"
#include "engine/Find.h"
#include "engine/Log.h"
#include "engine/Preferences.h"
#include "net/Send.h"
#include "net/TutorialMessage.h"
#include "platform/Services.h"
#include "platform/Trace.h"
#include "player/CampaignRecords.h"
#include "proto/city.pb.h"
#include "tutorial/overlay/GamePanelTutorial.h"
#include "ui/GameUI.h"

namespace kelmor
{
namespace
{
const Setting<bool> kEnabled{"TutorialEnabled", true};
constexpr const char* kDebugDisable = "TutorialDebugDisable";
constexpr const char* kMain = "Main";
constexpr double kPatience = 20, kPatienceInPause = 2; // seconds
constexpr double kLongestFrame = 0.25;                 // a machine that was busy is no lesson that hangs

const SheetTable<LessonRow> lessonMap{"TutorialLessonMap", &DescribeLesson};
const SheetTable<LessonStepRow> lessonSteps{"TutorialLessons", &DescribeLessonStep, {.repeated = Repeated::Collect}};

constexpr std::pair<TutorialLessonType, std::string_view> kTabs[]{{TutorialLessonType::Main, "LessonMap"},
                                                                  {TutorialLessonType::Optional, "OptionalLessonMap"},
                                                                  {TutorialLessonType::Daily, "DailyLessonMap"},
                                                                  {TutorialLessonType::Sub, "SubLessonMap"}};

void BiCompleteLesson(const std::string& id) { Trace("tutorial_action_completed", {{"action_id", id}}); }
} // namespace

// ---- what there is to teach

void TutorialMgr::Created()
{
    ReadLessons();
    On(ButtonMgr::OnRefused(), &TutorialMgr::TellDisabled);
}
void TutorialMgr::TellDisabled() { Toast("TUTORIAL/ACTION_DISABLED"); }

void TutorialMgr::ReadLessons()
{
    for (const auto& [type, tab] : kTabs)
        for (const LessonRow& row : lessonMap) {
            if (row.tab != tab) continue;
            TutorialLessonGroup lesson{.row = row, .type = type};
            for (const LessonStepRow& step : lessonSteps)
                if (step.lesson == row.name && step.affix == row.affix) lesson.steps.push_back(step);
            bool hasWork = false;
            for (LessonStepRow& step : lesson.steps)
                std::erase_if(step.actions, [&](const std::string& action) {
                    const bool isKnown = m_actions.Has(action);
                    hasWork |= isKnown;
                    if (!isKnown) LogError("Tutorial Action is missing: {}", action);
                    return !isKnown;
                });
            if (row.isEnabled && !hasWork) LogError("The tutorial's lesson {} has nothing to teach", row.Id());
            lesson.row.isEnabled &= hasWork;
            m_lessons.push_back(std::move(lesson));
        }
    Log("loaded lesson count :{}", m_lessons.size());
}

TutorialLessonGroup* TutorialMgr::Find(std::string_view id)
{
    return FindIn(m_lessons, [id](const auto& lesson) { return !lesson.isDone && lesson.row.Id() == id; });
}

// ---- which lesson is next

// Completes lessons that the player no longer needs, and those that they would have ended.
void TutorialMgr::SkipOutgrown(TutorialLessonType type)
{
    for (const TutorialLessonGroup& lesson : m_lessons) {
        const LessonRow& row = lesson.row;
        if (lesson.type != type || !row.isEnabled || Lessons::IsDone(row.Id()) ||
            !CampaignRecords::IsCampaignFinished(row.untilWon))
            continue;
        for (const std::string& needless : row.forceEnds) CompleteLesson(needless);
        CompleteLesson(row.Id());
    }
}

bool TutorialMgr::IsResting(std::string_view id) const
{
    return std::ranges::any_of(m_lessons, [id](const auto& lesson) { return lesson.isResting && lesson.row.Id() == id; });
}

// A lesson between two others continues where the first one ended. It doesn't start if one of them was aborted.
bool TutorialMgr::IsReadyToStart(const LessonRow& row, TutorialEventTrigger trigger) const
{
    const bool isBetween = !row.follow.empty();
    const auto isPast = [&](const std::string& id) { return Lessons::IsDone(id) || (!isBetween && IsResting(id)); };
    return row.isEnabled && !Lessons::IsDone(row.Id()) &&
           !(isBetween && (Lessons::IsDone(row.follow) || IsResting(row.follow))) &&
           std::ranges::all_of(row.preLessons, isPast) &&
           (row.trigger == TutorialEventTrigger::None || row.trigger == trigger) &&
           (row.condition == TutorialEventCondition::None || Lessons::IsIn(row.condition));
}

TutorialLessonGroup* TutorialMgr::FindNextLession(TutorialEventTrigger trigger, const TutorialThread& thread)
{
    return FindIn(m_lessons, [&](const TutorialLessonGroup& lesson) {
        return lesson.type == thread.type && !lesson.isDone && !lesson.isResting &&
               (thread.lessonName.empty() || lesson.row.name == thread.lessonName) && IsReadyToStart(lesson.row, trigger);
    });
}

void TutorialMgr::Offer(TutorialThread& thread, TutorialEventTrigger trigger)
{
    if (m_disabled && thread.Chooses()) return;
    if (thread.lesson) return thread.lesson->OnEventTrigger(trigger);
    if (!thread.Chooses()) return;
    SkipOutgrown(thread.type);
    if (TutorialLessonGroup* next = FindNextLession(trigger, thread)) Begin(thread, *next);
}

void TutorialMgr::OnEventTrigger(const TutorialEventTrigger& trigger)
{
    for (std::size_t i = 0; i < m_threads.size(); ++i) Offer(m_threads[i], trigger);
}

// A running lesson doesn't depend on where the player is, unless a victory has made it needless.
void TutorialMgr::AddEventCondition()
{
    for (std::size_t i = 0; i < m_threads.size(); ++i) {
        const Ref<TutorialLesson> running = m_threads[i].lesson;
        if (running && CampaignRecords::IsCampaignFinished(running->Group().row.untilWon)) {
            running->Abort();
            Leave(*running); // skipped as outgrown below
        }
        if (!m_threads[i].lesson) Offer(m_threads[i], TutorialEventTrigger::None);
    }
}

// ---- lanes

TutorialMgr::TutorialThread& TutorialMgr::ThreadOf(const std::string& key, TutorialLessonType type,
                                                   const std::string& lessonName)
{
    auto* known = FindIn(m_threads, key, &TutorialThread::key);
    return known ? *known : m_threads.emplace_back(TutorialThread{key, type, lessonName});
}

void TutorialMgr::Begin(TutorialThread& thread, TutorialLessonGroup& lesson)
{
    auto& taught = Object::Make(lesson.row.Id(), &GetObject()).Add<TutorialLesson>();
    thread.lesson = taught;
    taught.Execute(lesson, m_actions);
}

bool TutorialMgr::InLessoning()
{
    if (!Exists()) return false;
    const auto* main = FindIn(Instance().m_threads, kMain, &TutorialThread::key);
    return main && main->lesson;
}

Outcome<bool> TutorialMgr::StartTutorial()
{
    m_disabled = !kEnabled || IsDebugDisable();
    m_disabled ? LogWarning("Tutorial Manager: Tutorial is Disabled") : Log("Tutorial Manager - starting");
    GamePanelTutorial::Begin();
    On(Lessons::OnTrigger(), &TutorialMgr::OnEventTrigger);
    On(Lessons::OnEnter(), &TutorialMgr::AddEventCondition);
    for (TutorialLessonGroup& lesson : m_lessons) lesson.isResting = false;
    Offer(ThreadOf(kMain, TutorialLessonType::Main), TutorialEventTrigger::GameEntry);
    for (TutorialLessonGroup& lesson : m_lessons) {
        const std::string id = lesson.row.Id();
        if (lesson.type == TutorialLessonType::Daily) {
            AbortThread(id);
            if (lesson.row.isEnabled && !lesson.isDone && !Lessons::LastDay(id))
                Begin(ThreadOf(id, TutorialLessonType::Daily), lesson);
        } else if (lesson.type == TutorialLessonType::Optional) {
            TutorialThread& thread = ThreadOf("Optional_" + lesson.row.name, lesson.type, lesson.row.name);
            if (!thread.lesson) Offer(thread, TutorialEventTrigger::GameEntry);
        }
    }
    if (!LoadingBlock) return false;
    Resolver<bool> isElsewhere;
    const Outcome<bool> answer = isElsewhere.GetOutcome();
    FindPlace(std::move(isElsewhere));
    return answer;
}

// Waits for the place that an action leads to. Ends without one if the lesson fails.
Process TutorialMgr::FindPlace(Resolver<bool> isElsewhere)
{
    constexpr double kWaits = 10; // seconds for the next step
    const auto isSomewhere = [] {
        return GameModes::Current() != proto::GAMEMODE_NONE || GameModes::Instance().IsSetByTutorial();
    };
    for (double begun = Clock::Real(); !isSomewhere() && (LoadingBlock || (InLessoning() && Clock::Real() < begun + kWaits));) {
        const bool isShowing = TutorialOverlay::IsSpeaking() || TutorialOverlay::IsOpMasked() || GameUI::IsAnyDialogOpened();
        if (LoadingBlock || isShowing) begun = Clock::Real();
        co_await NextFrame();
    }
    isElsewhere.Resolve(isSomewhere());
}

// Leaves the practice battle of a lesson, which doesn't end by itself.
Process TutorialMgr::LeaveDrill()
{
    co_await Seconds(1); // the lesson may lead on
    const bool isThere = GameModes::Current() == proto::GAMEMODE_BATTLE && CombatMgr::Exists() && Battle::Current().mode &&
                         Battle::Current().mode->mode == proto::BATTLE_MODE_TUTORIAL;
    if (!isThere || InLessoning()) co_return;
    CombatMgr::Instance().AbortCombat();
    GameModes::Instance().TutorialSetScene(proto::GAMEMODE_MANOR);
}

void TutorialMgr::OpenThread(const std::string& id)
{
    TutorialLessonGroup* lesson = Find(id);
    if (!lesson || lesson->type != TutorialLessonType::Sub || !lesson->row.isEnabled) return;
    AbortThread(id);
    lesson->stepIndex = 0;
    lesson->isAgain = true;
    Begin(ThreadOf(id, TutorialLessonType::Sub), *lesson);
}

void TutorialMgr::AbortThread(const std::string& id)
{
    const auto* thread = FindIn(m_threads, id, &TutorialThread::key);
    if (thread && thread->lesson) AbortLesson(*thread->lesson);
}

// ---- their ends

void TutorialMgr::Leave(TutorialLesson& lesson)
{
    for (TutorialThread& thread : m_threads)
        if (thread.lesson == &lesson) thread.lesson = nullptr;
    lesson.GetObject().Destroy();
}

void TutorialMgr::AbortLesson(TutorialLesson& lesson)
{
    if (TutorialLessonGroup* group = Find(lesson.Id())) group->isResting = true;
    LogWarning("Tutorial Lesson aborted: {}", lesson.Id());
    lesson.Abort();
    Leave(lesson);
    LeaveDrill();
}

void TutorialMgr::OnLessonComplete(TutorialLesson& lesson)
{
    const std::string id = lesson.Id();
    Report(Service::AppServices, "lesson", {{"lesson", id}});
    auto* thread = FindIn(m_threads, &lesson, [](const TutorialThread& each) { return each.lesson.Get(); });
    Leave(lesson);
    CompleteLesson(id);
    if (thread && !thread->lesson) Offer(*thread, TutorialEventTrigger::None);
    LeaveDrill();
}

void TutorialMgr::CompleteLesson(const std::string& id)
{
    TutorialLessonGroup* lesson = Find(id);
    if (!lesson || (lesson->type != TutorialLessonType::Daily && Lessons::IsDone(id))) return;
    Lessons::SetDone(id);
    if (lesson->type == TutorialLessonType::Daily) {
        const DateTime now = KUtility::UserNow();
        Lessons::SetLastDay(id, {.year = now.Year(), .month = now.Month(), .day = now.Day()});
    }
    // A lesson between two others isn't reported to the server itself. It counts as done once the lesson after it is done;
    // until then it returns after a restart.
    if (lesson->type != TutorialLessonType::Sub && lesson->row.follow.empty()) {
        Send<proto::MSG_TUTORIAL_LESSON_COMPLETE>({.lessonName = id});
        if (lesson->type != TutorialLessonType::Daily) BiCompleteLesson(id);
        for (TutorialLessonGroup& needless : m_lessons) {
            if (needless.isDone || !needless.row.isEnabled || needless.type != TutorialLessonType::Main ||
                needless.row.follow != id)
                continue;
            Lessons::SetDone(needless.row.Id());
            needless.isDone = true;
            BiCompleteLesson(needless.row.Id());
        }
    }
    if (!lesson->isAgain && lesson->row.isEnabled && !lesson->row.biStep.empty())
        TutorialMessage::SendBIStepComplete(lesson->row.biStep);
    lesson->isDone = true;
}

void TutorialMgr::SuperComplete(const std::string& lessonName)
{
    const auto isTaught = [this](const TutorialLessonGroup& lesson) {
        return std::ranges::any_of(m_threads,
                                   [&](const auto& each) { return each.lesson && &each.lesson->Group() == &lesson; });
    };
    for (const TutorialLessonGroup& lesson : m_lessons)
        if (lesson.row.name == lessonName && lesson.row.isEnabled && !isTaught(lesson)) CompleteLesson(lesson.row.Id());
}

// ---- switching it off

bool TutorialMgr::IsDebugDisable() { return Preferences::Has(kDebugDisable); }

void TutorialMgr::DebugDisableSwicth()
{
    m_disabled = !IsDebugDisable();
    Log("tutorial debug: {} tutorial.", m_disabled ? "disable" : "enable");
    if (m_disabled)
        Preferences::SetText(kDebugDisable, "Yes");
    else
        Preferences::Delete(kDebugDisable);
    Preferences::Save();
    if (m_disabled) AbortIf([](const TutorialThread& thread) { return thread.Chooses(); });
}

void TutorialMgr::AbortIf(bool (*isMeant)(const TutorialThread&))
{
    for (std::size_t i = 0; i < m_threads.size(); ++i)
        if (m_threads[i].lesson && isMeant(m_threads[i])) AbortLesson(*m_threads[i].lesson);
}

// ---- each frame

void TutorialMgr::Update()
{
    for (std::size_t i = 0; i < m_threads.size(); ++i)
        if (m_threads[i].lesson) m_threads[i].lesson->UpdateLesson();
    FreePlayer();
}

// Behind a mask without a hole the player waits for something that may never come; while the fight is paused it can't.
void TutorialMgr::FreePlayer()
{
    const auto* panel = GamePanelTutorial::Ins();
    const bool isBlocked = panel && panel->TakesEverything() && GameUI::IsIdle() && GameUI::CurrentScreen() != "Loading";
    m_blocked = isBlocked ? m_blocked + std::min(Clock::RealFrame(), kLongestFrame) : 0;
    if (m_blocked < (CombatTimebase::CombatPaused() ? kPatienceInPause : kPatience)) return;
    LogError("The tutorial has locked the player in: whatever it teaches is aborted");
    AbortIf([](const TutorialThread& thread) { return !thread.lesson->HasOnlyWaited(); });
    TutorialOverlay::DisableOpMask(true);
    m_blocked = 0;
}

} // namespace kelmor
