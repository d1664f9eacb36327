#pragma once

#include "engine/Log.h"
#include "engine/Singleton.h"

#include <string>

namespace kelmor
{

// A link from outside has opened the app. The operating system sends this message to the object "DeepLinkListener".
inline Message<std::string> HandleDeepLink_{"HandleDeepLink"};

class DeepLinkListener : public Singleton<DeepLinkListener>
{
    COMPONENT(DeepLinkListener)
    static void Init() { Instance(); }

private:
    void HandleDeepLink(const std::string& param);
};

} // namespace kelmor
