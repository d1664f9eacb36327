#pragma once

#include "assets/Effects.h"
#include "engine/Template.h"

#include <deque>
#include <memory>
#include <string>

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
    std::deque<Ref<FXInstance>> idle; // played and ended: the oldest is the next one
};

// One effect that plays or waits to be played again. It ends by itself when nothing in it moves any more.
class FXInstance : public Component
{
    COMPONENT(FXInstance)

    bool loop = false;    // until it is ended
    bool reusable = true; // not if parts of it leave it, see FXAnimPSCtrl
    float atLeast = 0;    // seconds that it lasts: for those whose parts come and go

    std::uint64_t Id() const { return m_id; } // of this play; 0 while it waits
    void EndFX();                             // nothing new begins; what flies lives out its life
    void Pause();
    void Resume();
    bool Done() const;

protected:
    void LateUpdate() override;
    void Destroyed() override;

private:
    friend class FXMgr;
    void Play(std::uint64_t id);
    void Recycle();

    FXConfig* m_config = nullptr;
    std::uint64_t m_id = 0;
    float m_time = 0;
    bool m_isEnding = false, m_isPaused = false;
    std::vector<Ref<class Particles>> m_emitters;
    std::vector<Ref<class Trail>> m_trails;
    std::vector<Ref<class FXAnimWatcher>> m_watchers;
    std::vector<Ref<class FXAnimPSCtrl>> m_leaving;
};

class FXMgr final : public EffectPlayer
{
public:
    // Below an object, or in the world. 0, and nothing in the log, if there is no such effect.
    static EffectHandle PlayFX(std::string_view name, Object* parent, const Vec3& position = Vec3(0),
                               const Vec3& angles = Vec3(0));
    static void StopFX(std::uint64_t id);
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

} // namespace kelmor
