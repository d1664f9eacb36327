#include "ui/stage/Emotes.h"

#include "assets/AnimatorProxy.h"
#include "config/SceneTools.h"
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
    // At his feet where he has no such place.
    const auto at = [&](const char* place) -> Object& {
        Object* found = KUtility::FindChild(character, place);
        return found ? *found : character;
    };
    PlayAt(at("ACH_CoreCast"), pack->CoreCastFX);
    for (int hand = 1; hand <= 5; ++hand)
        if (Object* place = KUtility::FindChild(character, fmt::format("ACH_Cast{:02}", hand)))
            PlayAt(*place, pack->HandCastFX);
    PlayAt(at("ACH_Target"), pack->TargetFX);
    PlayAt(at("ACH_Item_Emote"), pack->EmoteFX);
    PlayAt(at("ACH_Item_Emote_2"), pack->EmoteFX2);
    PlayAt(character, pack->WeaponTrail);
    if (!pack->Sound.empty()) PlayUISound(pack->Sound);
}

void EmotePresentation::PlayAt(Object& place, const std::string& effect)
{
    if (effect.empty()) return;
    constexpr float kWithinStage = 0.6f; // of its size in battle
    Object* smaller = place.Child("emote");
    if (!smaller) {
        smaller = &Object::Make("emote", &place);
        smaller->SetLocalScale(Vec3(kWithinStage));
    }
    m_effects.push_back(PlayEffect(effect, *smaller));
}

bool EmotePresentation::Done() const { return std::ranges::none_of(m_effects, &EffectHandle::IsPlaying); }

void EmotePresentation::Clear()
{
    for (EffectHandle& effect : m_effects) effect.Stop();
    m_effects.clear();
}

} // namespace kelmor
