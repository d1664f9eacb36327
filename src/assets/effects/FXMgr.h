#pragma once

#include "assets/Effects.h"
#include "engine/Color.h"
#include "engine/Template.h"

#include <memory>
#include <string>
#include <vector>

// Effects are templates of the bundle "fxs" whose root carries an FXInstance. Most callers play them by PlayEffect; here is
// what lies behind it.
//     fx_hit_steel
//         [FXInstance]
//         sparks
//             [Particles]
namespace kelmor
{

class FXInstance;

// What is known of one effect, by its name.
struct FXConfig
{
    std::string name;
    TemplatePtr source;
    std::vector<Ref<FXInstance>> idle; // played and ended: the oldest is the next one
};

// One effect that plays or waits to be played again. It ends by itself when nothing in it moves any more.
class FXInstance : public Component
{
    COMPONENT(FXInstance)

    bool loop = false;    // until it is ended
    bool reusable = true; // not if parts of it leave it, see FXAnimPSCtrl
    float atLeast = 0;    // seconds that it lasts: for those whose parts come and go
    Color color = kWhite; // of all that is grey in its template: one form serves every kind of magic

    std::uint64_t Id() const { return m_id; } // of this play; 0 while it waits
    void EndFX();                             // nothing new begins; what flies lives out its life
    void Pause();
    void Resume();
    bool Done() const;

    // Of this play only: whoever plays it next isn't hidden or stopped by what is still to come.
    void Hide();
    void Show(float delay); // hidden until then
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
    Vec3 m_angles{0}, m_scale{1}; // its own, as authored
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
    // Below an object, or in the world. 0, and nothing in the log, if there is no such effect.
    static EffectHandle PlayFX(std::string_view name, Object* parent, const Vec3& position = Vec3(0),
                               const Vec3& angles = Vec3(0));
    static void StopFX(std::uint64_t id);      // once: a second time it is somebody's mistake, and told in the log
    static FXInstance* Find(std::uint64_t id); // null: it has ended
    static void PreAllocateFX(std::string_view name, int count);
    static void ClearCache();

    // The battle's clock stands still, and goes on: so do all that play now.
    static void OnPause();
    static void OnUnpause();
    static std::size_t CountPlaying();

    static void Install(); // once: from then on PlayEffect shows something

private:
    std::uint64_t Play(std::string_view name, Object& where) override;
    void End(std::uint64_t play, bool atOnce) override;
    bool IsPlaying(std::uint64_t play) const override { return Find(play); }
    static FXInstance* Make(FXConfig& config);
};

// Effects that belong together, such as those of one cast.
class FXInstanceUnion
{
public:
    void Add(EffectHandle effect);
    void Hide() const;
    void Show() const;
    void Clear(); // ends those that would last; the others end by themselves
    void Stop();  // all of them are gone

private:
    std::vector<EffectHandle> m_FXs;
};

} // namespace kelmor
