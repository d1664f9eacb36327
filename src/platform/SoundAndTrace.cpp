#include "engine/Log.h"
#include "platform/Sound.h"
#include "platform/Trace.h"

namespace kelmor
{

SoundPlayer* SoundPlayer::s_current = nullptr;
TraceSink* TraceSink::s_current = nullptr;

void PlayUISound(std::string_view name)
{
    if (!SoundPlayer::s_current) return;
    try {
        SoundPlayer::s_current->PlayUISound(name);
    } catch (...) {
        LogFailure("sound");
    }
}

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
