#include "assets/Effects.h"

#include "engine/Log.h"

namespace kelmor
{

EffectPlayer* EffectPlayer::s_current = nullptr;

EffectHandle PlayEffect(std::string_view name, Object& where)
{
    if (!EffectPlayer::s_current) return {};
    try {
        return EffectHandle(EffectPlayer::s_current->Play(name, where));
    } catch (...) {
        LogFailure("effect");
        return {};
    }
}

} // namespace kelmor
