#include "modes/city/EnterCityHelper.h"

#include "config/Configurations.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "modes/city/ManorMgr.h"

namespace kelmor
{
namespace
{
const Setting<float> kInterval{"EnterCityCheckInterval", 1};
} // namespace

void EnterCityHelper::Request()
{
    ManorMgr::Instance().AskToEnter();
    m_nextCheckTime = Clock::Real() + kInterval;
    Log("EnterCityHelper: requested");
}

void EnterCityHelper::Update()
{
    if (Clock::Real() < m_nextCheckTime) return;
    if (!ManorMgr::Instance().IsAsking()) {
        LogWarning("EnterCityHelper: failed");
        return Request();
    }
    Log("EnterCityHelper: still working on it");
    m_nextCheckTime = Clock::Real() + kInterval;
}

void EnterCityHelper::OnManorEntered()
{
    Log("EnterCityHelper: done");
    Destroy();
}

} // namespace kelmor
