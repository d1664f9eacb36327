#include "core/Feature.h"

#include "core/ButtonMgr.h"
#include "core/Lessons.h"
#include "net/Answers.h"
#include "proto/city.pb.h"

namespace kelmor
{

using namespace proto;

void RegisterCore(Answers& answers)
{
    answers.On(MSG_TUTORIAL_LESSON_UPDATE, &Lessons::HandleUpdate);
    for (const MessageId id : {MSG_TUTORIAL_LESSON_COMPLETE, MSG_TUTORIAL_RESET, MSG_TUTORIAL_BI_STEP_COMPLETE})
        answers.On(id, [] {}); // said by the server for its own sake
    ButtonMgr::GuardButtons();
}

} // namespace kelmor
