#pragma once

#include "engine/Singleton.h"
#include "engine/sound/AudioSource.h"
#include "platform/Sound.h"

#include <string>
#include <string_view>
#include <vector>

namespace kelmor
{

// A row of the sheet "SoundInfo".
struct SoundInfo
{
    std::string name;
    float volume = 1;
    float fadein = 0, fadeout = 0; // in seconds
    int pitchVariations = 0;       // number of steps from pitchMin to pitchMax; all are played before one is repeated
    float pitchMin = 1, pitchMax = 1;

    AudioClipPtr clip;          // loaded when first played
    bool isPlaceholder = false; // the real asset isn't available yet, so it is requested again
    bool exist = true;
};

// Plays sounds by name. Most features use platform/Sound.h; this class is for code with its own audio source.
//     SoundMgr::PlayRandom("fx_archer_die_small", &source);       // plays a random variant with a random pitch
// If sounds are switched off, the methods behave as if the sound had been played.
class SoundMgr : public Singleton<SoundMgr>
{
    PLAIN_COMPONENT(SoundMgr)
public:
    static constexpr float DEFAULT_FADE_TIME = 0.075f;

    static void Initialize();

    // Without a source, the sound has no position. A negative volume means the sound's default.
    static bool Play(std::string_view sound, AudioSource* source = nullptr, bool loop = false, float volume = -1,
                     float pitch = 1, double startTime = 0);
    static bool PlayRandom(std::string_view variationType, AudioSource* source = nullptr, bool loop = false);
    static bool PlayUISound(std::string_view uiEvent);

    // Loads all variants, so that the first one plays without delay.
    static void Preload(std::string_view variationType);
    // Null if the sheet has no such sound; this is logged once.
    static SoundInfo* Get(std::string_view sound, bool load = false);
    static std::string GetUISound(std::string_view uiEvent);
    static std::string GetVariationSound(std::string_view variationType, int index);

    static bool SetupAudioSource(AudioSource& source, std::string_view preset); // applies a row of the sheet "AudioSource"
    // A shared source, such as "TutorialDialogue" or "CommonMagic".
    static AudioSource* GetAudioSource(std::string_view category);
    static void SetSnapShotMode(SnapShotMode mode);

    static void SetStopPlay(bool stop);                       // for skipping ahead in a battle
    static void SetEffects(bool areOn, float listenerVolume); // the player's settings
    static void ClearCache();                                 // called when memory is low

    static int GetSoundNameHash(std::string_view name);
    static std::string GetSoundBundleName(int hash);

private:
    void AppPaused() override;
    void AppResumed() override;
};

// An object's own audio source, set up with a preset.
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
