#pragma once

#include "engine/Singleton.h"

namespace kelmor
{

// Keeps the listener at the position of the main camera.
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
