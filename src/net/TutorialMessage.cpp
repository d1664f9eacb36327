#include "net/TutorialMessage.h"

#include "engine/Log.h"
#include "net/Send.h"
#include "proto/city.pb.h"

namespace kelmor
{

using namespace proto;

void TutorialMessage::SendBIStepComplete(std::string_view stepName)
{
    Log("TOVRIN_BI:{}", stepName);
    Send<MSG_TUTORIAL_BI_STEP_COMPLETE>({.stepName = stepName});
}

} // namespace kelmor
