#pragma once

#include "assets/Effects.h"
#include "config/SheetTable.h"

#include <vector>

namespace kelmor
{

// Effects and sounds of a character's greeting. The sheet "Character" refers to a pack by its name.
struct EmoteFXPack
{
    std::string Name;
    std::string CoreCastFX, HandCastFX, TargetFX, EmoteFX, EmoteFX2, WeaponTrail; // effects at different places of the model
    std::string Sound;
    static const EmoteFXPack* GetPack(std::string_view name); // null if the name is empty or unknown; unknown names are logged
};

// Plays a character's greeting with effects and sounds, one at a time.
//     m_emote.Play(*model, CharacterDef::GetInfo(name).emoteFXPack);
class EmotePresentation
{
public:
    void Play(Object& character, std::string_view name); // ignored while the previous one is visible
    bool Done() const;
    void Clear(); // call when the character is removed

private:
    void PlayAt(Object& place, const std::string& effect);
    std::vector<EffectHandle> m_effects;
};

} // namespace kelmor
