#pragma once

#include "config/SheetColumns.h"
#include "core/Lessons.h"

#include <algorithm>

namespace kelmor
{

enum class TutorialLessonType
{
    Main,
    Daily,
    Sub,     // started by other lessons
    Optional // runs beside the main lessons; only one of each name at a time
};

// The sheet "TutorialLessonMap": which lessons there are, and what has to come before each.
struct LessonRow
{
    std::string tab, name, affix, biStep;
    bool isEnabled = false;
    std::vector<std::string> preLessons, forceEnds; // those that must be done, and those that it makes needless
    std::string follow;                             // the lesson after this one: if it is done, this one isn't needed
    std::string untilWon;                           // the lesson is skipped if the player has already won this fight
    TutorialEventTrigger trigger = TutorialEventTrigger::None;
    TutorialEventCondition condition = TutorialEventCondition::None;

    std::string Id() const { return name + affix; }
};

inline void DescribeLesson(Columns<LessonRow>& column)
{
    column.Category(&LessonRow::tab);
    column("Lesson Name", &LessonRow::name).Needed();
    column("Affix", &LessonRow::affix);
    column.Key(column->Id());
    column->isEnabled = ToLower(column.Get<std::string>("Enabled")).find('y') != std::string::npos;
    column("BIStep", &LessonRow::biStep);
    if (column->tab != "LessonMap" && column->tab != "OptionalLessonMap") return;
    column("Pre Lessons", &LessonRow::preLessons, ';');
    column("Event Trigger", &LessonRow::trigger);
    column("Event Condition", &LessonRow::condition);
    column("Follow Lesson", &LessonRow::follow);
    column("Force End Lessons", &LessonRow::forceEnds, ';');
    column("Until Won", &LessonRow::untilWon);
    std::erase(column->preLessons, "");
    std::erase(column->forceEnds, "");
}

// The sheet "TutorialLessons": a tab for each lesson's name, a row for each step. What a step names happens side by side.
struct LessonStepRow
{
    std::string lesson, affix, biStep;
    std::vector<std::string> actions;
};

inline void DescribeLessonStep(Columns<LessonStepRow>& column)
{
    column.Category(&LessonStepRow::lesson);
    column("Affix", &LessonStepRow::affix);
    column("BIStep", &LessonStepRow::biStep);
    column.Numbered(1, 5, "Action{}", &LessonStepRow::actions, EmptyCells::LeftOut);
}

} // namespace kelmor
