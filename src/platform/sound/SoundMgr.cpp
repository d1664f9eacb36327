#include "platform/sound/SoundMgr.h"

#include "assets/CommonDef.h"
#include "assets/ResourceMgr.h"
#include "config/Chance.h"
#include "config/Session.h"
#include "config/SheetTable.h"
#include "config/TextMap.h"
#include "core/GameCore.h"
#include "core/LevelMgr.h"
#include "engine/Camera.h"
#include "engine/Log.h"
#include "engine/Template.h"
#include "engine/Window.h"
#include "engine/sound/AudioMixer.h"
#include "engine/sound/AudioOutput.h"
#include "platform/sound/AudioListenerAligner.h"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <set>

namespace kelmor
{
namespace
{
constexpr int kAttempts = 5;
constexpr float kDefaultMaxDistance = 500;
constexpr double kSnapShotTransition = 0.25;

struct SoundRow
{
    std::string name;
    int volume = 100;            // in per cent
    int fadein = 0, fadeout = 0; // in milliseconds
    int pitchVariations = 0;
    float pitchMin = 1, pitchMax = 1;
};
const SheetTable<SoundRow> s_sounds{"SoundInfo", [](Columns<SoundRow>& column) {
                                        column("Name", &SoundRow::name).Key().Needed();
                                        column("Volume", &SoundRow::volume);
                                        column("Fadein", &SoundRow::fadein);
                                        column("Fadeout", &SoundRow::fadeout);
                                        column("PitchVariations", &SoundRow::pitchVariations);
                                        column("PitchMin", &SoundRow::pitchMin);
                                        column("PitchMax", &SoundRow::pitchMax);
                                    }};

struct VariationRow
{
    std::string type;
    int count = 0;
};
const SheetTable<VariationRow> s_variations{"SoundVariations",
                                            [](Columns<VariationRow>& column) {
                                                column("Type", &VariationRow::type).Key().Needed();
                                                column("Variations", &VariationRow::count).Needed();
                                            },
                                            {.repeated = Repeated::Refuse}};

struct AudioSourceInfo
{
    std::string name;
    int priority = 1;
    std::string rolloff;
    float maxDistance = 0;
    std::string group;
};
const SheetTable<AudioSourceInfo> s_presets{"AudioSource",
                                            [](Columns<AudioSourceInfo>& column) {
                                                column("Name", &AudioSourceInfo::name).Key().Needed();
                                                column("Priority", &AudioSourceInfo::priority);
                                                column("Rolloff", &AudioSourceInfo::rolloff);
                                                column("Max Distance", &AudioSourceInfo::maxDistance);
                                                column("Group", &AudioSourceInfo::group);
                                            },
                                            {.repeated = Repeated::Refuse}};

struct UISoundRow
{
    std::string event, sound;
};
const SheetTable<UISoundRow> s_uiSounds{"UISound",
                                        [](Columns<UISoundRow>& column) {
                                            column("UI Event", &UISoundRow::event).Key().Needed();
                                            column("Sound", &UISoundRow::sound).Needed();
                                        },
                                        {.repeated = Repeated::Refuse}};

struct SnapShotInfo
{
    SnapShotMode mode = SnapShotMode::Unknown;
    std::string snapShot;
};
const SheetTable<SnapShotInfo> s_snapShots{"SnapShotInfo",
                                           [](Columns<SnapShotInfo>& column) {
                                               column("Mode", &SnapShotInfo::mode, Match::Contains);
                                               column("SnapShot Name", &SnapShotInfo::snapShot);
                                           },
                                           {.tab = "SnapShot", .repeated = Repeated::Collect}};

// A variant with a pitch.
struct SoundPitch
{
    int index = 1;
    float pitch = 1;
};

struct State
{
    TextMap<SoundInfo> sounds;
    TextMap<std::vector<SoundPitch>> bags; // for each type, what hasn't been played yet in this round
    TextMap<Ref<AudioSource>> commonAudioSources;
    std::set<std::string, std::less<>> spamFilter; // messages that were already logged
    Ref<AudioMixer> mixer;
    Ref<AudioSource> flat;
    SnapShotMode snapShot = SnapShotMode::Unknown;
    bool stopPlay = false, effects = true;
};
Session<State> s;

void WarnOnce(std::string_view text, std::string_view name)
{
    if (s->spamFilter.emplace(name).second) LogWarning("{}{}", text, name);
}

void LoadClip(SoundInfo& info)
{
    if (info.clip && info.clip->GetState() == AudioClip::State::Broken) info.clip = nullptr, info.exist = false;
    if (!info.exist || (info.clip && !info.isPlaceholder)) return;
    const std::string& name = info.name;
    const AssetInfo* asset = ResourceMgr::GetAssetInfo(name, "AudioClip");
    const std::string place = asset ? asset->bundle : SoundMgr::GetSoundBundleName(SoundMgr::GetSoundNameHash(name));
    if (const auto bundle = ResourceMgr::GetLoadedAssetBundle(place)) {
        info.isPlaceholder = false;
        info.clip = bundle->Has(name, "AudioClip") ? AudioClip::Load([bundle, name] { return bundle->Load(name, "AudioClip"); })
                                                   : nullptr;
    } else if (!info.clip) {
        const AssetPtr other = ResourceMgr::Load(place, name, "AudioClip", false, &info.isPlaceholder);
        if (other) info.clip = AudioClip::Load([other] { return other; }); // NOLINT(performance-no-automatic-move)
    }
    if (!info.clip && !asset) info.exist = false; // an asset listed in the design sheets may still arrive
}

std::vector<SoundPitch> FillBag(std::string_view type, int count)
{
    std::vector<SoundPitch> bag;
    for (int index = 1; index <= count; ++index) {
        const SoundInfo* info = SoundMgr::Get(SoundMgr::GetVariationSound(type, index));
        if (!info) continue;
        const int steps = info->pitchVariations;
        if (steps < 2) bag.push_back({index, 1});
        for (int i = 0; steps >= 2 && i < steps; ++i)
            bag.push_back({index, info->pitchMin + (info->pitchMax - info->pitchMin) * static_cast<float>(i) /
                                                       static_cast<float>(steps - 1)});
    }
    KUtility::Shuffle(bag);
    return bag;
}

std::optional<SoundPitch> Draw(const VariationRow& variation)
{
    std::vector<SoundPitch>& bag = s->bags[variation.type];
    if (bag.empty()) bag = FillBag(variation.type, variation.count);
    if (bag.empty()) return {};
    const SoundPitch drawn = bag.back();
    bag.pop_back();
    return drawn;
}

AudioSource& AddSource(std::string_view category, std::string_view preset)
{
    Object& object = Object::Make(fmt::format("AudioSource: {}", category), &SoundMgr::Instance().GetObject());
    AudioSource& source = object.Add<AudioSource>();
    if (!preset.empty()) SoundMgr::SetupAudioSource(source, preset);
    return source;
}
} // namespace

void SoundMgr::Initialize()
{
    AudioOutput::SetPaused(Window::IsMinimized()); // a restart can destroy this object before it is resumed
    if (Exists()) return;
    Object& object = Instance().GetObject();
    if (GameCore::Exists()) object.SetParent(&GameCore::Instance().GetObject(), Keep::Local);
    if (const TemplatePtr mixer = FindTemplate("Mixer"))
        s->mixer = mixer->Copy(&object).Get<AudioMixer>();
    else
        LogError("Failed to load AudioMixer \"Mixer\".");
    s->flat = AddSource("UI", "");
    s->commonAudioSources["TutorialDialogue"] = AddSource("TutorialDialogue", "Dialogue");
    s->commonAudioSources["CommonMagic"] = AddSource("CommonMagic", "Magic");
    AudioListenerAligner::Create();
}

void SoundMgr::AppPaused() { AudioOutput::SetPaused(true); }
void SoundMgr::AppResumed() { AudioOutput::SetPaused(false); }

SoundInfo* SoundMgr::Get(std::string_view sound, bool load)
{
    if (sound.empty()) return nullptr;
    auto found = s->sounds.find(sound);
    if (found == s->sounds.end()) {
        const SoundRow* row = s_sounds.Find(sound);
        if (!row) return WarnOnce("SoundInfo not found: ", sound), nullptr;
        SoundInfo info{.name = row->name,
                       .volume = std::clamp(static_cast<float>(row->volume) / 100, 0.0f, 1.0f),
                       .fadein = static_cast<float>(row->fadein) / 1000,
                       .fadeout = static_cast<float>(row->fadeout) / 1000,
                       .pitchVariations = row->pitchVariations,
                       .pitchMin = row->pitchMin,
                       .pitchMax = row->pitchMax};
        found = s->sounds.emplace(row->name, std::move(info)).first;
    }
    SoundInfo& info = found->second;
    if (load) LoadClip(info);
    return info.exist ? &info : nullptr;
}

bool SoundMgr::Play(std::string_view sound, AudioSource* source, bool loop, float volume, float pitch, double startTime)
{
    if (!s->effects || s->stopPlay) return true;
    const SoundInfo* info = Get(sound, true);
    if (!info || !info->clip) return false;
    if (volume < 0) volume = info->volume;
    if (!source) source = s->flat.Get();
    if (!source) return false;
    if (!loop) return source->PlayOneShot(info->clip, volume, pitch), true;
    source->pitch = pitch;
    source->loop = true;
    source->clip = info->clip;
    source->volume = volume;
    source->Play(startTime);
    return true;
}

bool SoundMgr::PlayRandom(std::string_view type, AudioSource* source, bool loop)
{
    const VariationRow* variation = s_variations.Find(type);
    if (!variation) {
        if (s_sounds.Find(type)) return Play(type, source, loop);
        WarnOnce("Sound not found: ", type);
        return false;
    }
    for (int attempt = 0; attempt < kAttempts; ++attempt)
        if (const auto drawn = Draw(*variation))
            if (Play(GetVariationSound(type, drawn->index), source, loop, -1, drawn->pitch)) return true;
    WarnOnce("Sound - unable to play variation: ", type);
    return false;
}

void SoundMgr::Preload(std::string_view type)
{
    if (!s->effects || !AudioOutput::HasSpeakers()) return; // can't be heard
    const VariationRow* variation = s_variations.Find(type);
    if (!variation && s_sounds.Find(type)) Get(type, true);
    for (int index = 1; variation && index <= variation->count; ++index) Get(GetVariationSound(type, index), true);
}

std::string SoundMgr::GetUISound(std::string_view uiEvent)
{
    const UISoundRow* row = uiEvent.empty() ? nullptr : s_uiSounds.Find(uiEvent);
    return row ? row->sound : "";
}
bool SoundMgr::PlayUISound(std::string_view uiEvent)
{
    const std::string sound = GetUISound(uiEvent);
    return !sound.empty() && Play(sound);
}

std::string SoundMgr::GetVariationSound(std::string_view type, int index) { return fmt::format("{}_{:02}", type, index); }

bool SoundMgr::SetupAudioSource(AudioSource& source, std::string_view preset)
{
    const AudioSourceInfo* info = s_presets.Find(preset);
    if (!info) {
        LogError("AudioSourceInfo \"{}\" not found for \"{}\".", preset, source.GetObject().Name());
        return false;
    }
    source.priority = info->priority;
    source.maxDistance = info->maxDistance > 0 ? info->maxDistance : kDefaultMaxDistance;
    const std::string rolloff = ToLower(info->rolloff);
    source.rolloff = rolloff == "linear"   ? AudioSource::Rolloff::Linear
                     : rolloff == "custom" ? AudioSource::Rolloff::Custom
                                           : AudioSource::Rolloff::Logarithmic;
    const bool isKnown = s->mixer && s->mixer->HasGroup(info->group);
    if (!isKnown && !info->group.empty()) LogWarning("AudioMixerGroup \"{}\" not found, use default instead.", info->group);
    source.group = isKnown ? info->group : "Master";
    return true;
}

AudioSource* SoundMgr::GetAudioSource(std::string_view category)
{
    const auto found = s->commonAudioSources.find(category);
    return found == s->commonAudioSources.end() ? nullptr : found->second.Get();
}

void SoundMgr::SetSnapShotMode(SnapShotMode mode)
{
    if (mode == s->snapShot || !s->mixer) return;
    for (const SnapShotInfo& info : s_snapShots) {
        if (info.mode != mode) continue;
        if (!s->mixer->HasSnapshot(info.snapShot)) {
            LogError("SoundMgr - could not find snapshot: {}", info.snapShot);
            continue;
        }
        s->snapShot = mode;
        return s->mixer->TransitionTo(info.snapShot, kSnapShotTransition);
    }
}

void SoundMgr::SetStopPlay(bool stop) { s->stopPlay = stop; }
void SoundMgr::SetEffects(bool areOn, float listenerVolume)
{
    s->effects = areOn;
    AudioListener::volume = listenerVolume;
}

void SoundMgr::ClearCache()
{
    for (auto& [name, info] : s->sounds) info.clip = nullptr, info.isPlaceholder = false;
    LevelMgr::SetNeedUnloadUnusedAssets();
    Log("Sound cache cleared.");
}

int SoundMgr::GetSoundNameHash(std::string_view name)
{
    int sum = 0; // names are ASCII
    for (const char letter : name) sum += static_cast<unsigned char>(letter);
    return sum % CommonDef::SOUND_HASH_GROUP_NUM;
}
std::string SoundMgr::GetSoundBundleName(int hash) { return fmt::format("{}_{}", CommonDef::AB_SOUNDS, hash); }

// ---- sources of objects

SoundObject& SoundObject::Of(Object& object, std::string_view preset)
{
    for (Component* component : object.Components())
        if (auto* known = dynamic_cast<SoundObject*>(component); known && known->sourceType == preset) return *known;
    SoundObject& made = object.Add<SoundObject>();
    made.sourceType = preset;
    made.source = object.Add<AudioSource>();
    made.source->inWorld = preset != "UICombat"; // characters on screens stand far from the listener
    SoundMgr::SetupAudioSource(*made.source, preset);
    return made;
}

bool SoundObject::Play(std::string_view sound, bool loop) { return source && SoundMgr::Play(sound, source.Get(), loop); }
bool SoundObject::PlayRandom(std::string_view type, bool loop) { return SoundMgr::PlayRandom(type, source.Get(), loop); }
void SoundObject::Stop()
{
    if (!source) return;
    source->Stop();
    source->clip = nullptr;
    source->volume = source->pitch = 1; // a looping sound has changed them
}
void SoundObject::Destroyed()
{
    if (source) source->Destroy();
}

} // namespace kelmor
