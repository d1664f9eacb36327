#include "core/Game.h"
#include "core/Starts.h"
#include "net/Answers.h"
#include "proto/city.pb.h"
#include "tutorial/TutorialMgr.h"
#include "ui/Prompts.h"

namespace kelmor
{

using namespace proto;

static void HandleLessonUpdate(const MsgTutorialLessonUpdate& update)
{
    if (update.lessonList.size() == 1 && update.lessonList.front().lessonName == "TowerGain")
        CenterMessage({.title = "TUTORIAL/TOWER_UNLOCK_NOTICE_TITLE",
                       .content = "TUTORIAL/TOWER_UNLOCK_NOTICE_CONTENT",
                       .icon = "portrait_watchtower"});
    Lessons::HandleUpdate(update);
}

const Feature tutorial = [](Game& game) {
    game.answers.On(MSG_TUTORIAL_LESSON_UPDATE, &HandleLessonUpdate);
    for (const MessageId id : {MSG_TUTORIAL_LESSON_COMPLETE, MSG_TUTORIAL_RESET, MSG_TUTORIAL_BI_STEP_COMPLETE})
        game.answers.On(id, [] {}); // the client needs nothing from these answers
    game.starts.Add("TutorialMgr", &TutorialMgr::Initialize);
    game.starts.Add("TutorialMgr.StartTutorial", &TutorialMgr::StartTutorial);
    Lessons::s_isTeaching = &TutorialMgr::InLessoning;
};

} // namespace kelmor
