#include "platform/sound/AudioListenerAligner.h"

#include "engine/Camera.h"
#include "engine/sound/AudioSource.h"

namespace kelmor
{

void AudioListenerAligner::Created()
{
    GetObject().SetName("AudioListener");
    GetObject().GetOrAdd<AudioListener>();
}

void AudioListenerAligner::LateUpdate()
{
    const Camera* camera = Camera::Main();
    if (!camera) return;
    const Object& eyes = camera->GetObject();
    GetObject().SetPosition(eyes.Position());
    GetObject().SetRotation(eyes.Rotation());
}

} // namespace kelmor
