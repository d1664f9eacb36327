#pragma once

#include "engine/Process.h"
#include "engine/Singleton.h"

#include <string>

namespace kelmor
{

// Tells once who has brought this player: an advertisement that is paid for it. Without both of its keys, nobody is told.
class DomobMgr : public Singleton<DomobMgr>
{
    PLAIN_COMPONENT(DomobMgr)
public:
    Process Active();
    static std::string Signature(const std::string& appKey, const std::string& device, const std::string& signKey);

    // By which number advertisers know this device: from whoever runs that here. A PC has none.
    inline static Outcome<std::string> (*s_device)() = nullptr;

private:
    bool m_isAsking = false;
};

} // namespace kelmor
