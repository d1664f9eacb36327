#include "modes/city/EnterCityHelper.h"

#include "config/Configurations.h"
#include "config/WaitSetting.h"
#include "core/Insist.h"
#include "engine/Log.h"
#include "modes/city/ManorMgr.h"

namespace kelmor
{
namespace
{
const WaitSetting kInterval{"EnterCityCheckInterval", 1, 10};
} // namespace

Process EnterCityHelper::Ask()
{
    co_await Insist([]() -> Task<bool> {
        const Outcome<Answer> answer = ManorMgr::Instance().AskToEnter();
        Log("EnterCityHelper: requested");
        for (co_await RealSeconds(kInterval); !answer.IsDone(); co_await RealSeconds(kInterval))
            Log("EnterCityHelper: still working on it");
        LogWarning("EnterCityHelper: failed"); // success would have destroyed this component
        co_return GameModes::Current() != proto::GAMEMODE_MANOR;
    });
    Destroy();
}

void EnterCityHelper::OnManorEntered()
{
    Log("EnterCityHelper: done");
    Destroy();
}

} // namespace kelmor
