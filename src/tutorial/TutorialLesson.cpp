#include "tutorial/TutorialLesson.h"

#include "assets/characters/CharacterLoader.h"
#include "engine/Log.h"
#include "net/TutorialMessage.h"
#include "platform/Trace.h"
#include "tutorial/TutorialMgr.h"

#include <algorithm>

namespace kelmor
{

void TutorialLesson::Execute(TutorialLessonGroup& group, const ActionRegistry& actions)
{
    m_group = &group;
    m_actions = &actions;
    m_isRunning = true;
    for (const std::string& needless : group.row.forceEnds) TutorialMgr::Instance().CompleteLesson(needless);
    Log("Tutorial Lesson starting: {}", Id());
    PreloadSpeakers();
    ExecuteStep();
}

// Loads the speakers of all steps, so that they appear together with their texts.
void TutorialLesson::PreloadSpeakers() const
{
    for (const LessonStepRow& step : m_group->steps)
        for (const std::string& name : step.actions)
            if (const std::string speaker = m_actions->PortraitOf(name);
                (speaker.starts_with("RIG_") || speaker.starts_with("PFB_")) && speaker.find_first_of("<>") == speaker.npos)
                CharacterPreloader::Instance().PreLoad(speaker, LoadType::Icon);
}

// Creates all actions of a step before the first one starts, so that the step can't end early.
void TutorialLesson::ExecuteStep()
{
    const auto& steps = m_group->steps;
    std::size_t& index = m_group->stepIndex;
    while (index < steps.size() && steps[index].actions.empty()) ++index;
    if (index >= steps.size()) return Finish();
    for (const std::string& name : steps[index].actions) {
        TutorialAction& action = *m_actions->Create(name, GetObject());
        action.m_lesson = *this;
        m_open.emplace_back(action);
        m_hasOnlyWaited &= action.OnlyWaits();
    }
    m_stepFail = false;
    ForEachOpen([](TutorialAction& action) { action.Execute(); });
}

template <class Call>
void TutorialLesson::ForEachOpen(Call call)
{
    for (const Ref<TutorialAction>& action : Actions(m_open)) {
        if (!m_isRunning || !action || action->IsComplete()) continue;
        try {
            call(*action);
        } catch (...) {
            LogFailure(Who());
            TutorialMgr::Instance().AbortLesson(*this);
        }
    }
}

void TutorialLesson::UpdateLesson()
{
    ForEachOpen([](TutorialAction& action) { action.UpdateAction(); });
}

void TutorialLesson::OnEventTrigger(TutorialEventTrigger trigger)
{
    ForEachOpen([trigger](TutorialAction& action) { action.OnEventTrigger(trigger); });
}

void TutorialLesson::OnActionComplete(TutorialAction& action)
{
    if (!m_isRunning) return;
    std::erase(m_open, &action);
    if (action.CancelableAfterEffect())
        m_afterEffects.emplace_back(action);
    else
        action.DestroyNow();
    if (m_open.empty()) OnStepComplete();
}

void TutorialLesson::OnStepComplete()
{
    const std::size_t index = m_group->stepIndex++;
    const std::string biStep = m_group->isAgain ? "" : m_group->steps[index].biStep;
    Trace("tutorial_step_completed", {{"step_id", fmt::format("{}_{}", Id(), index)}});
    if (!biStep.empty()) TutorialMessage::SendBIStepComplete(biStep);
    if (m_stepFail) {
        LogWarning("step: {}_{} fail complete, move to next lesson.", Id(), index);
        TutorialMgr::Instance().SuperComplete(m_group->row.name);
        return Finish();
    }
    const bool isFinal = std::all_of(m_group->steps.begin() + static_cast<std::ptrdiff_t>(m_group->stepIndex),
                                     m_group->steps.end(), [](const LessonStepRow& step) { return step.actions.empty(); });
    Trace("tutorial_step_ends", {{"tutorial_type", m_group->row.name},
                                 {"description", biStep},
                                 {"step_number", std::to_string(index)},
                                 {"is_final", isFinal ? "True" : "False"}});
    ExecuteStep();
}

void TutorialLesson::Finish()
{
    m_isRunning = false;
    Log("Tutorial Lesson complete: {}", Id());
    if (m_finishesName) TutorialMgr::Instance().SuperComplete(m_group->row.name);
    TutorialMgr::Instance().OnLessonComplete(*this);
}

void TutorialLesson::Abort()
{
    if (!std::exchange(m_isRunning, false)) return;
    for (const Actions* actions : {&m_afterEffects, &m_open})
        for (const Ref<TutorialAction>& action : Actions(*actions))
            if (action) try {
                    action->Abort();
                } catch (...) {
                    LogFailure(action->Who());
                }
}

} // namespace kelmor
