#pragma once

#include "tutorial/LessonRows.h"
#include "tutorial/TutorialAction.h"

namespace kelmor
{

class ActionRegistry;

// A lesson with its steps, as the sheets tell it, and how far the player is.
struct TutorialLessonGroup
{
    LessonRow row;
    std::vector<LessonStepRow> steps;
    TutorialLessonType type{};
    std::size_t stepIndex = 0; // where it goes on if it was broken off
    bool isDone = false;       // in this run: it leaves the stage for good
    bool isResting = false;    // it was aborted: until the next start
    bool isAgain = false;      // nobody counts those who repeat it
};

// One that is being taught. Its object goes with it, and with that whatever its actions listen to.
class TutorialLesson : public Component
{
    PLAIN_COMPONENT(TutorialLesson)
public:
    void Execute(TutorialLessonGroup& group, const ActionRegistry& actions);
    void UpdateLesson();
    void OnEventTrigger(TutorialEventTrigger trigger);
    // Takes back whatever its actions have left on the screen, those of earlier steps first. From then on nothing completes it.
    void Abort();

    const TutorialLessonGroup& Group() const { return *m_group; }
    std::string Id() const { return m_group->row.Id(); }
    void OnActionComplete(TutorialAction& action);
    void FailStep() { m_stepFail = true; }
    bool HasOnlyWaited() const { return m_hasOnlyWaited; } // so it can't have locked the screen

private:
    using Actions = std::vector<Ref<TutorialAction>>;
    void ExecuteStep();
    void OnStepComplete();
    void Finish();
    template <class Call>
    void ForEachOpen(Call call);

    TutorialLessonGroup* m_group = nullptr;
    const ActionRegistry* m_actions = nullptr;
    Actions m_open;         // of the current step
    Actions m_afterEffects; // complete, but to be undone if the lesson is aborted
    bool m_isRunning = false, m_stepFail = false, m_hasOnlyWaited = true;
};

} // namespace kelmor
