#pragma once

#include "engine/sound/AudioSource.h"

#include <vector>

namespace kelmor
{

// The sounds that are playing. Each voice belongs to a source until it has ended. Their number is limited, because more sounds
// at once can't be told apart.
class Voices
{
public:
    static constexpr std::size_t kMost = 64;

    static Voices& Get();
    void Start(const AudioSource& source, const AudioClipPtr& clip, float volume, float pitch, bool isOwn, double from);
    void Stop(const AudioSource& source, bool onlyOwn);
    bool HasOwn(const AudioSource& source) const;
    std::size_t Count() const { return m_voices.size(); }
    void SetListener(const AudioListener* listener) { m_listener = Ref<const AudioListener>(listener); }
    bool IsListener(const AudioListener& listener) const { return m_listener.Get() == &listener; }

private:
    struct Voice
    {
        unsigned name = 0; // id in the sound library; 0: not started yet
        Ref<const AudioSource> source;
        AudioClipPtr clip;
        float volume, pitch; // multiplied with the source's values
        bool isOwn;
        double from;
        float gain = -1, speed = -1; // last values sent to the library
    };

    static void Step() { Get().Update(); }
    void Update();
    void PassTime();
    bool Begin(Voice& voice);
    void Tune(Voice& voice);
    void End(Voice& voice);
    bool MakeRoom(int priority);
    void MoveListener();

    std::vector<Voice> m_voices;
    std::vector<unsigned> m_free;
    double m_unheard = 0; // seconds that still have to be mixed
    Ref<const AudioListener> m_listener;
};

} // namespace kelmor
