#pragma once

#include <string_view>

// What the game server learns of the tutorial. Its answer tells which lessons are finished: see core/Lessons.h.
namespace kelmor::TutorialMessage
{

void SendLessonCompleteReq(std::string_view lessonName);
void SendBIStepComplete(std::string_view stepName); // for analytics
void SendReset();

} // namespace kelmor::TutorialMessage
