#pragma once

#include "engine/sound/AudioSource.h"

#include <vector>

namespace kelmor
{

// What sounds right now. A voice belongs to a source until it has ended; more of them than this nobody can tell apart.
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
        unsigned name = 0; // of the library's source; 0: hasn't begun
        Ref<const AudioSource> source;
        AudioClipPtr clip;
        float volume, pitch; // beside the source's
        bool isOwn;
        double from;
        float gain = -1, speed = -1; // as last told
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
    double m_unheard = 0; // seconds that are still to be mixed
    Ref<const AudioListener> m_listener;
};

} // namespace kelmor
