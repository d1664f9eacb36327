#pragma once

#include <string_view>

namespace kelmor::TutorialMessage
{

// Reports a finished tutorial step to the analytics.
void SendBIStepComplete(std::string_view stepName);

} // namespace kelmor::TutorialMessage
