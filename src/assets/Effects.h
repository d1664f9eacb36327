#pragma once

#include "engine/Object.h"

// Plays effects by name. Playing never fails and never waits. The implementation in assets/effects registers itself here.
//     EffectHandle glow = PlayEffect("fx_ui_hero_craft", buttonCraft->GetObject());
namespace kelmor
{

class EffectPlayer
{
public:
    virtual ~EffectPlayer() = default;
    // Returns a number that identifies this playback, or 0 if nothing is shown.
    virtual std::uint64_t Play(std::string_view name, Object& where) = 0;
    virtual void End(std::uint64_t play, bool atOnce) = 0;
    virtual bool IsPlaying(std::uint64_t play) const = 0;
    static EffectPlayer* s_current;
};

// Controls one playback. When the effect has ended and is reused for another playback, the handle has no effect.
class EffectHandle
{
public:
    EffectHandle() = default;
    explicit EffectHandle(std::uint64_t play) : m_play(play) {}
    void End() { Finish(false); } // lets the effect fade out
    void Stop() { Finish(true); } // removes the effect at once
    std::uint64_t Id() const { return m_play; }
    bool IsPlaying() const { return m_play && EffectPlayer::s_current && EffectPlayer::s_current->IsPlaying(m_play); }

private:
    void Finish(bool atOnce)
    {
        if (m_play && EffectPlayer::s_current) EffectPlayer::s_current->End(m_play, atOnce);
        m_play = 0;
    }
    std::uint64_t m_play = 0;
};

EffectHandle PlayEffect(std::string_view name, Object& where);

} // namespace kelmor
