#include "engine/Log.h"
#include "platform/Sound.h"
#include "platform/Trace.h"

namespace kelmor
{

SoundPlayer* SoundPlayer::s_current = nullptr;
TraceSink* TraceSink::s_current = nullptr;

namespace
{
template <class... Args>
void Play(void (SoundPlayer::*what)(Args...), Args... args)
{
    if (!SoundPlayer::s_current) return;
    try {
        (SoundPlayer::s_current->*what)(args...);
    } catch (...) {
        LogFailure("sound");
    }
}
} // namespace

void PlayUISound(std::string_view name) { Play(&SoundPlayer::PlayUISound, name); }
void PlayBattleSound(std::string_view name, Object& where, std::string_view preset)
{
    Play<std::string_view, Object&, std::string_view>(&SoundPlayer::PlayBattleSound, name, where, preset);
}
void PlayMusic(std::string_view name) { Play(&SoundPlayer::PlayMusic, name); }
void SetAmbience(bool isHeard, std::string_view place) { Play(&SoundPlayer::SetAmbience, isHeard, place); }
void SetSnapShotMode(SnapShotMode mode) { Play(&SoundPlayer::SetSnapShotMode, mode); }

void Trace(std::string_view event, const TraceValues& values)
{
    if (!TraceSink::s_current) return;
    try {
        TraceSink::s_current->Trace(event, values);
    } catch (...) {
        LogFailure("analytics");
    }
}

} // namespace kelmor
