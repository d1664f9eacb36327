#pragma once

#include "engine/Singleton.h"
#include "engine/sound/AudioSource.h"
#include "platform/Sound.h"

#include <string>
#include <string_view>
#include <vector>

namespace kelmor
{

// A sound of the sheet "SoundInfo".
struct SoundInfo
{
    std::string name;
    float volume = 1;
    float fadein = 0, fadeout = 0; // seconds
    int pitchVariations = 0;       // steps from pitchMin to pitchMax, each played once before any comes again
    float pitchMin = 1, pitchMax = 1;

    AudioClipPtr clip;          // from its first play on
    bool isPlaceholder = false; // of an asset that hasn't come yet: tried again
    bool exist = true;
};

// Sounds by name. Features play them by platform/Sound.h; this is for what has a source of its own.
//     SoundMgr::PlayRandom("fx_archer_die_small", &source);       one of its variants, at a pitch of its own
// What is switched off counts as played.
class SoundMgr : public Singleton<SoundMgr>
{
    PLAIN_COMPONENT(SoundMgr)
public:
    static constexpr float DEFAULT_FADE_TIME = 0.075f;

    static void Initialize();

    // Without a source it is heard as from everywhere. A volume below 0 is the sound's own.
    static bool Play(std::string_view sound, AudioSource* source = nullptr, bool loop = false, float volume = -1,
                     float pitch = 1, double startTime = 0);
    static bool PlayRandom(std::string_view variationType, AudioSource* source = nullptr, bool loop = false);
    static bool PlayUISound(std::string_view uiEvent);

    static void Preload(std::string_view variationType);              // all its variants, so that the first play isn't late
    static SoundInfo* Get(std::string_view sound, bool load = false); // null, told once, if the sheet lacks it
    static std::string GetUISound(std::string_view uiEvent);
    static std::string GetVariationSound(std::string_view variationType, int index);

    static bool SetupAudioSource(AudioSource& source, std::string_view preset); // of the sheet "AudioSource"
    static AudioSource* GetAudioSource(std::string_view category); // a shared one: "TutorialDialogue", "CommonMagic"
    static void SetSnapShotMode(SnapShotMode mode);

    static void SetStopPlay(bool stop);                       // while a battle is caught up with
    static void SetEffects(bool areOn, float listenerVolume); // as the player wants it
    static void ClearCache();                                 // when memory runs low

    static int GetSoundNameHash(std::string_view name);
    static std::string GetSoundBundleName(int hash);

private:
    void AppPaused() override;
    void AppResumed() override;
};

// An object's own source, set up as a preset says.
class SoundObject : public Component
{
    PLAIN_COMPONENT(SoundObject)
public:
    static SoundObject& Of(Object& object, std::string_view preset);

    bool Play(std::string_view sound, bool loop = false);
    bool PlayRandom(std::string_view variationType, bool loop = false);
    void Stop();

    Ref<AudioSource> source;
    std::string sourceType;

protected:
    void Destroyed() override;
};

} // namespace kelmor
