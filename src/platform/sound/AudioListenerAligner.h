#pragma once

#include "engine/Singleton.h"

namespace kelmor
{

// The one listener: he hears from where the main camera sees.
class AudioListenerAligner : public Singleton<AudioListenerAligner>
{
    PLAIN_COMPONENT(AudioListenerAligner)
public:
    static void Create() { Instance(); }

protected:
    void Created() override;
    void LateUpdate() override;
};

} // namespace kelmor
