#pragma once

#include "assets/Effects.h"
#include "config/SheetTable.h"

#include <vector>

namespace kelmor
{

// What one sees and hears when somebody greets, by the name that his row in the sheet "Character" gives.
struct EmoteFXPack
{
    std::string Name;
    std::string CoreCastFX, HandCastFX, TargetFX, EmoteFX, EmoteFX2, WeaponTrail; // effects, each at its place on him
    std::string Sound;
    static const EmoteFXPack* GetPack(std::string_view name); // null without one; an unknown name is logged
};

// Somebody's greeting, one at a time: he moves, with all that belongs to it.
//     m_emote.Play(*model, CharacterDef::GetInfo(name).emoteFXPack);
class EmotePresentation
{
public:
    void Play(Object& character, std::string_view name); // not while the last one can still be seen
    bool Done() const;
    void Clear(); // he goes

private:
    void PlayAt(Object& place, const std::string& effect);
    std::vector<EffectHandle> m_effects;
};

} // namespace kelmor
