#pragma once

#include "engine/Process.h"
#include "engine/Singleton.h"

#include <string>

namespace kelmor
{

// Reports the installation once to the advertising service that brought the player. Does nothing unless both keys are set.
class DomobMgr : public Singleton<DomobMgr>
{
    PLAIN_COMPONENT(DomobMgr)
public:
    Process Active();
    static std::string Signature(const std::string& appKey, const std::string& device, const std::string& signKey);

    // The device's advertising id, provided by the platform. Not available on a PC.
    inline static Outcome<std::string> (*s_device)() = nullptr;

private:
    bool m_isAsking = false;
};

} // namespace kelmor
