#pragma once

#include "assets/Effects.h"
#include "engine/Color.h"
#include "engine/Template.h"

#include <memory>
#include <string>
#include <vector>

// Manages effects. An effect is a template in the bundle "fxs" with an FXInstance at its root. Most code plays effects with
// PlayEffect.
//     fx_hit_steel
//         [FXInstance]
//         sparks
//             [Particles]
namespace kelmor
{

class FXInstance;

// Everything known about one effect.
struct FXConfig
{
    std::string name;
    TemplatePtr source;
    std::vector<Ref<FXInstance>> idle; // instances that can be reused; the oldest first
};

// One instance of an effect. It ends by itself when it has nothing left to show.
class FXInstance : public Component
{
    COMPONENT(FXInstance)

    bool loop = false;    // repeats until stopped
    bool reusable = true; // must be false if parts are detached, see FXAnimPSCtrl
    float atLeast = 0;    // minimum duration in seconds, for effects whose parts are added later
    Color color = kWhite; // replaces all grey parts of the template, so that one effect serves for several kinds of magic

    std::uint64_t Id() const { return m_id; } // of this playback; 0 while idle
    void EndFX();                             // stops the emission; existing particles remain until they disappear
    void Pause();
    void Resume();
    bool Done() const;

    // These affect only the current playback. Pending calls don't affect the next one.
    void Hide();
    void Show(float delay); // remains hidden during the delay
    void KillSelf(float delay);

protected:
    void LateUpdate() override;
    void Disabled() override;
    void Destroyed() override;

private:
    friend class FXMgr;
    void Play(std::uint64_t id);
    void Recycle();
    void OnShow() { GetObject().SetActive(true); }
    void OnKillSelf();

    FXConfig* m_config = nullptr;
    Vec3 m_angles{0}, m_scale{1}; // as set in the template
    std::uint64_t m_id = 0;
    float m_time = 0;
    bool m_isEnding = false, m_isPaused = false;
    std::vector<Ref<class Particles>> m_emitters;
    std::vector<Ref<class Trail>> m_trails;
    std::vector<Ref<class FXAnimWatcher>> m_watchers;
    std::vector<Ref<class FXMatWatcher>> m_materials;
    std::vector<Ref<class FXAnimPSCtrl>> m_leaving;
};

class FXMgr final : public EffectPlayer
{
public:
    // Plays an effect below an object or in the world. Returns 0 without logging anything if there is no such effect.
    static EffectHandle PlayFX(std::string_view name, Object* parent, const Vec3& position = Vec3(0),
                               const Vec3& angles = Vec3(0));
    static void StopFX(std::uint64_t id);      // stopping the same playback twice is an error and is logged
    static FXInstance* Find(std::uint64_t id); // null if it has ended
    static void PreAllocateFX(std::string_view name, int count);
    static void ClearCache();

    // Pauses and resumes all running effects with the battle's clock.
    static void OnPause();
    static void OnUnpause();
    static std::size_t CountPlaying();

    static void Install(); // call this once; before that, PlayEffect shows nothing

private:
    std::uint64_t Play(std::string_view name, Object& where) override;
    void End(std::uint64_t play, bool atOnce) override;
    bool IsPlaying(std::uint64_t play) const override { return Find(play); }
    static FXInstance* Make(FXConfig& config);
};

// A group of effects, for example those of one spell.
class FXInstanceUnion
{
public:
    void Add(EffectHandle effect);
    void Hide() const;
    void Show() const;
    void Clear(); // stops those that repeat; the others end by themselves
    void Stop();  // removes all at once

private:
    std::vector<EffectHandle> m_FXs;
};

} // namespace kelmor
