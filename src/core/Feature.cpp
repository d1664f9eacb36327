#include "core/Feature.h"

#include "core/AppUpdate.h"
#include "core/DeepLinkListener.h"
#include "core/GameQualities.h"
#include "core/HalcyraMgr.h"
#include "core/LogReflector.h"
#include "core/QualityTuner.h"
#include "core/ResolutionSelector.h"
#include "core/Starts.h"
#include "net/Answers.h"

namespace kelmor
{

using namespace proto;

void RegisterCore(Answers& answers, Starts& starts)
{
    starts.Add("VersionCheck", &AppUpdate::CheckVersion);
    starts.Add("LogReflector", &LogReflector::Init);
    starts.Add("DeepLinkListener", &DeepLinkListener::Init);
    starts.Add("HalcyraMgr", &HalcyraMgr::Init);
    starts.Add("ResolutionSelector", &ResolutionSelector::Create);
    starts.Add("GameQualities", &GameQualities::Load);
    starts.Add("QualityTuner", &QualityTuner::Init);
    starts.Add("ResolutionSelector.Switch", &ResolutionSelector::SwitchIfRequired);
    // The player needn't know that the server refused a report. Later reports are sent all the same.
    answers.On(
        MSG_CLIENT_ERROR,
        [](ErrorCode code) {
            if (code != NONE) LogWarning("The server takes no error report: {}", EnumName(code));
        },
        Errors::Mine);
}

} // namespace kelmor
