#pragma once

#include <string_view>

namespace kelmor::TutorialMessage
{

// A step of the tutorial, for whoever counts how far players come.
void SendBIStepComplete(std::string_view stepName);

} // namespace kelmor::TutorialMessage
