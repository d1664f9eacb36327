#pragma once

#include "engine/Object.h"

// Seen by name: never fails, never waits. Who shows effects registers behind it.
//     EffectHandle glow = PlayEffect("fx_ui_hero_craft", buttonCraft->GetObject());
namespace kelmor
{

class EffectPlayer
{
public:
    virtual ~EffectPlayer() = default;
    // The play's number; 0 if nothing is shown.
    virtual std::uint64_t Play(std::string_view name, Object& where) = 0;
    virtual void End(std::uint64_t play, bool atOnce) = 0;
    virtual bool IsPlaying(std::uint64_t play) const = 0;
    static EffectPlayer* s_current;
};

// Knows its play's number: a pooled effect that went on to someone else is out of its reach.
class EffectHandle
{
public:
    EffectHandle() = default;
    explicit EffectHandle(std::uint64_t play) : m_play(play) {}
    void End() { Finish(false); } // dies out
    void Stop() { Finish(true); } // is gone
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
