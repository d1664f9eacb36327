#include "engine/StateBehaviours.h"
#include "engine/Type.h"
#include "platform/sound/SoundMgr.h"

// Sounds that scenes, templates and animation controllers name.
namespace kelmor
{
namespace
{

// Plays a sound when its object begins.
//     [KPlaySound]
//         sound: gate_opens          or "variation", for a random one of several
class KPlaySound : public Component
{
    COMPONENT(KPlaySound)
    std::string sound, variation;

protected:
    void Started() override
    {
        auto& source = GetObject().GetOrAdd<AudioSource>();
        variation.empty() ? SoundMgr::Play(sound, &source) : SoundMgr::PlayRandom(variation, &source);
        Destroy();
    }
};
void KPlaySound::Describe(Type<Self>& type) { type.Fields<&Self::sound, &Self::variation>(); }

// Plays an interface sound when its state of the controller is entered.
class AnimSoundEvent final : public StateBehaviour
{
    bool Set(std::string_view field, std::string_view value) override
    {
        if (field != "m_soundEvent") return false;
        m_soundEvent = value;
        return true;
    }
    void Entered(Animator&) const override
    {
        if (!m_soundEvent.empty()) SoundMgr::PlayUISound(m_soundEvent);
    }
    std::string m_soundEvent;
};
const KnownBehaviour<AnimSoundEvent> soundEvent{"AnimSoundEvent"};

// Plays the interface sounds that the model's clips name, for example "events: 0.5 PlaySoundEvent default_click".
class AnimEventSoundEvent : public Component
{
    COMPONENT(AnimEventSoundEvent)

private:
    void PlaySoundEvent(const std::string& sound) { SoundMgr::PlayUISound(sound); }
};
const Message<std::string> PlaySoundEvent_{"PlaySoundEvent"};
void AnimEventSoundEvent::Describe(Type<Self>& type) { type.On(PlaySoundEvent_, &Self::PlaySoundEvent); }

} // namespace
} // namespace kelmor
