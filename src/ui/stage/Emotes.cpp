#include "ui/stage/Emotes.h"

#include "assets/AnimatorProxy.h"
#include "assets/characters/ModelPlaces.h"
#include "engine/Log.h"
#include "platform/Sound.h"

#include <algorithm>

namespace kelmor
{

namespace
{
void DescribeEmote(Columns<EmoteFXPack>& column)
{
    column("Name", &EmoteFXPack::Name).Needed().Key();
    column("Core Cast FX", &EmoteFXPack::CoreCastFX);
    column("Hand Cast FX", &EmoteFXPack::HandCastFX);
    column("Target FX", &EmoteFXPack::TargetFX);
    column("Emote FX", &EmoteFXPack::EmoteFX);
    column("Emote FX 2", &EmoteFXPack::EmoteFX2);
    column("WeaponTrail", &EmoteFXPack::WeaponTrail);
    column("Sound", &EmoteFXPack::Sound);
}
const SheetTable<EmoteFXPack> kPacks{"EmoteFXPacks", &DescribeEmote};
const Name kEmote{"EmoteSummoned"};
} // namespace

const EmoteFXPack* EmoteFXPack::GetPack(std::string_view name)
{
    if (name.empty()) return nullptr;
    const EmoteFXPack* pack = kPacks.Find(name);
    if (!pack) LogWarning("EmoteFXPack: Unable to find FX Pack for emote '{}'.", name);
    return pack;
}

void EmotePresentation::Play(Object& character, std::string_view name)
{
    if (!Done()) return;
    m_effects.clear();
    const AnimatorProxy animator(character);
    animator.ResetTrigger(kEmote);
    animator.SetTrigger(kEmote);
    const EmoteFXPack* pack = EmoteFXPack::GetPack(name);
    if (!pack) return;
    PlayAt(PlaceOn(character, kCoreCast), pack->CoreCastFX);
    for (Object* hand : HandsOf(character)) PlayAt(*hand, pack->HandCastFX);
    PlayAt(PlaceOn(character, "ACH_Target"), pack->TargetFX);
    PlayAt(PlaceOn(character, "ACH_Item_Emote"), pack->EmoteFX);
    PlayAt(PlaceOn(character, "ACH_Item_Emote_2"), pack->EmoteFX2);
    PlayAt(character, pack->WeaponTrail);
    if (!pack->Sound.empty()) PlayBattleSound(pack->Sound, character, "UICombat");
}

void EmotePresentation::PlayAt(Object& place, const std::string& effect)
{
    if (!effect.empty()) m_effects.push_back(PlayEffect(effect, place));
}

bool EmotePresentation::Done() const { return std::ranges::none_of(m_effects, &EffectHandle::IsPlaying); }

void EmotePresentation::Clear()
{
    for (EffectHandle& effect : m_effects) effect.Stop();
    m_effects.clear();
}

} // namespace kelmor
