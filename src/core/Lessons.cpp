#include "core/Lessons.h"

#include "config/Session.h"
#include "engine/Find.h"
#include "proto/city.pb.h"

#include <map>
#include <set>
#include <vector>

namespace kelmor
{
namespace
{
struct State
{
    Event<TutorialEventTrigger> onTrigger;
    Event<TutorialEventCondition> onEnter;
    std::vector<TutorialEventCondition> conditions;
    std::set<std::string, std::less<>> done;
    std::map<std::string, proto::KDate, std::less<>> lastDays;
    bool ready = false;
};
Session<State> s;
} // namespace

void Lessons::Trigger(TutorialEventTrigger trigger) { s->onTrigger(trigger); }
Event<TutorialEventTrigger>& Lessons::OnTrigger() { return s->onTrigger; }

void Lessons::Enter(TutorialEventCondition condition)
{
    LeaveAll();
    Add(condition);
}
void Lessons::Add(TutorialEventCondition condition)
{
    if (!IsIn(condition)) s->conditions.push_back(condition);
    s->onEnter(condition);
}
void Lessons::Leave(TutorialEventCondition condition) { std::erase(s->conditions, condition); }
void Lessons::LeaveAll() { s->conditions.clear(); }
bool Lessons::IsIn(TutorialEventCondition condition) { return Contains(s->conditions, condition); }
Event<TutorialEventCondition>& Lessons::OnEnter() { return s->onEnter; }

bool Lessons::IsReady() { return s->ready; }
bool Lessons::IsDone(std::string_view lesson) { return s->done.contains(lesson); }
void Lessons::SetDone(const std::string& lesson, bool done)
{
    if (done)
        s->done.insert(lesson);
    else
        s->done.erase(lesson);
}
const proto::KDate* Lessons::LastDay(std::string_view lesson)
{
    const auto found = s->lastDays.find(lesson);
    return found == s->lastDays.end() ? nullptr : &found->second;
}
void Lessons::SetLastDay(const std::string& lesson, const proto::KDate& date) { s->lastDays[lesson] = date; }

void Lessons::HandleUpdate(const proto::MsgTutorialLessonUpdate& update)
{
    for (const proto::MsgLessonInfo& lesson : update.lessonList) {
        SetDone(lesson.lessonName, lesson.lessonComplete);
        if (lesson.lessonComplete && lesson.lastZoneDate.Has()) SetLastDay(lesson.lessonName, lesson.lastZoneDate);
    }
    s->ready = true;
}

} // namespace kelmor
