#include "assets/effects/FXMgr.h"

#include "assets/ResourceMgr.h"
#include "assets/effects/FXParts.h"
#include "config/Session.h"
#include "core/LevelMgr.h"
#include "engine/Engine.h"
#include "engine/Geometry.h"
#include "engine/Log.h"
#include "engine/Particles.h"

#include <algorithm>
#include <map>

namespace kelmor
{
namespace
{
std::uint64_t s_lastId = 0; // ids are never reused, so an old handle can't affect another playback

struct State
{
    std::map<std::string, std::unique_ptr<FXConfig>, std::less<>> configs; // null: the bundle doesn't contain it
    std::vector<std::pair<std::uint64_t, Ref<FXInstance>>> playing;        // sorted by id
    Ref<Object> root;                                                      // parent of idle effects
};
Session<State> s;

Object& Root()
{
    if (!s->root) {
        s->root = Object::Make("FX Root");
        s->root->KeepOverScenes();
    }
    return *s->root;
}

auto FindPlaying(std::uint64_t id)
{
    const auto found = std::ranges::lower_bound(s->playing, id, {}, [](const auto& entry) { return entry.first; });
    return found != s->playing.end() && found->first == id ? found : s->playing.end();
}

// The design sheet of assets may specify another bundle for an effect, and another effect until that bundle can be loaded.
FXConfig* LoadFX(std::string_view name, bool mayReplace = true)
{
    if (name.empty()) return nullptr;
    if (const auto known = s->configs.find(name); known != s->configs.end()) return known->second.get();
    const AssetInfo* info = ResourceMgr::GetAssetInfo(name, "FXConfig");
    const std::string bundle = info ? info->bundle : "fxs";
    if (!ResourceMgr::CanLoad(bundle)) return info && mayReplace ? LoadFX(info->placeholderName, false) : nullptr;
    const TemplatePtr source = Template::From(ResourceMgr::Load(bundle, info ? info->name : name, "GameObject", info));
    if (!source && info) return nullptr; // tried again the next time
    std::unique_ptr<FXConfig>& config = s->configs[std::string(name)];
    if (source) config = std::make_unique<FXConfig>(FXConfig{std::string(name), source, {}});
    return config.get();
}
} // namespace

// ---- single effects

void FXInstance::Describe(Type<Self>& type) { type.Fields<&Self::loop, &Self::reusable, &Self::atLeast, &Self::color>(); }

void FXInstance::Play(std::uint64_t id)
{
    m_id = id;
    m_time = 0;
    m_isEnding = m_isPaused = false;
    GetObject().SetActive(true);
    const auto begin = [](auto& parts, auto play) {
        for (auto& part : parts)
            if (part) play(*part);
    };
    begin(m_emitters, [](Particles& emitter) {
        emitter.Clear();
        emitter.Play();
    });
    begin(m_trails, [](Trail& trail) {
        trail.Clear();
        trail.SetEmission(true);
    });
    begin(m_watchers, [](FXAnimWatcher& part) { part.Restart(); });
}

void FXInstance::Hide() { GetObject().SetActive(false); }

void FXInstance::Show(float delay)
{
    Hide();
    Later(delay, &FXInstance::OnShow);
}

void FXInstance::KillSelf(float delay) { Later(delay, &FXInstance::OnKillSelf); }

void FXInstance::OnKillSelf()
{
    if (m_id) FXMgr::StopFX(m_id);
}

// Ends the effect if its parent is hidden, because the parent may be reused for another character.
void FXInstance::Disabled()
{
    if (m_id && GetObject().IsActiveSelf() && !Engine::IsQuitting()) KillSelf(0);
}

void FXInstance::EndFX()
{
    m_isEnding = true;
    for (auto& emitter : m_emitters)
        if (emitter) emitter->SetEmission(false);
    for (auto& trail : m_trails)
        if (trail) trail->SetEmission(false);
    for (auto& part : m_watchers)
        if (part) part->EndAnimator();
}

void FXInstance::Pause()
{
    m_isPaused = true;
    for (auto& emitter : m_emitters)
        if (emitter) emitter->Pause();
    for (auto& part : m_watchers)
        if (part) part->Pause();
    for (auto& part : m_materials)
        if (part) part->Pause();
}

void FXInstance::Resume()
{
    m_isPaused = false;
    for (auto& emitter : m_emitters)
        if (emitter) emitter->Resume();
    for (auto& part : m_watchers)
        if (part) part->Unpause();
    for (auto& part : m_materials)
        if (part) part->Unpause();
}

bool FXInstance::Done() const
{
    const auto isOver = [this](const auto& part) {
        if (!part) return true;
        if constexpr (requires { part->IsPaused(); })
            return !part->IsEmitting() && part->Count() == 0;
        else if constexpr (requires { part->Edges(); })
            return (m_isEnding || !loop) && part->Count() < 2; // a trail continues while its object moves
        else
            return part->Done();
    };
    return (m_isEnding || (!loop && m_time >= atLeast)) && std::ranges::all_of(m_emitters, isOver) &&
           std::ranges::all_of(m_trails, isOver) && std::ranges::all_of(m_watchers, isOver);
}

void FXInstance::LateUpdate()
{
    if (!m_id || m_isPaused) return;
    m_time += static_cast<float>(Clock::Frame());
    if (Done()) FXMgr::StopFX(m_id);
}

void FXInstance::Recycle()
{
    m_id = 0;
    Cancel(&FXInstance::OnShow);
    Cancel(&FXInstance::OnKillSelf);
    if (m_isPaused) Resume();
    GetObject().SetActive(false);
    GetObject().SetParent(&Root(), Keep::Nothing);
}

void FXInstance::Destroyed()
{
    if (!m_id || Engine::IsQuitting()) return;
    if (const auto own = FindPlaying(m_id); own != s->playing.end()) s->playing.erase(own);
}

// ---- management

FXInstance* FXMgr::Make(FXConfig& config)
{
    Object& object = config.source->CopyInactive(); // below a parent, it would lose its own rotation
    auto& made = object.GetOrAdd<FXInstance>();
    made.m_config = &config;
    made.m_angles = AnglesOf(object.LocalRotation());
    made.m_scale = object.LocalScale();
    object.SetParent(&Root(), Keep::Nothing);
    const auto find = [&]<class Part>(std::vector<Ref<Part>>& parts) {
        for (Part* part : object.GetAllBelow<Part>(true)) parts.emplace_back(*part);
    };
    find(made.m_emitters);
    find(made.m_trails);
    find(made.m_watchers);
    find(made.m_materials);
    find(made.m_leaving);
    const auto paint = [&made](auto& parts) {
        for (auto& part : parts)
            for (Color& color : part->colors)
                if (color.r == color.g && color.g == color.b && color.r < 1) color = made.color.WithAlpha(color.a);
    };
    paint(made.m_emitters);
    paint(made.m_trails);
    return &made;
}

EffectHandle FXMgr::PlayFX(std::string_view name, Object* parent, const Vec3& position, const Vec3& angles)
{
    FXConfig* config = LoadFX(name);
    if (!config) return {};
    FXInstance* effect = nullptr;
    while (!effect && !config->idle.empty()) {
        effect = config->idle.front().Get();
        config->idle.erase(config->idle.begin());
    }
    if (!effect) effect = Make(*config);
    Object& object = effect->GetObject();
    object.SetParent(parent ? parent : &Root(), Keep::Local);
    object.SetLocalPosition(position);
    object.SetLocalRotation(TurnOf(effect->m_angles + angles));
    object.SetLocalScale(effect->m_scale);
    object.SetLayerOfTree((parent ? *parent : Root()).Layer());
    const std::uint64_t id = ++s_lastId;
    s->playing.emplace_back(id, *effect);
    effect->Play(id);
    return EffectHandle(id);
}

FXInstance* FXMgr::Find(std::uint64_t id)
{
    const auto found = FindPlaying(id);
    return found == s->playing.end() ? nullptr : found->second.Get();
}

void FXMgr::StopFX(std::uint64_t id)
{
    const auto found = FindPlaying(id);
    if (found == s->playing.end()) return LogWarning("FX instance not found: {}", id);
    FXInstance* effect = found->second.Get();
    s->playing.erase(found);
    if (!effect) return;
    for (auto& part : effect->m_leaving)
        if (part) part->Detach();
    effect->m_leaving.clear();
    effect->m_id = 0;
    if (!effect->reusable || !effect->m_config) return effect->GetObject().Destroy();
    effect->Recycle();
    effect->m_config->idle.emplace_back(*effect);
}

void FXMgr::PreAllocateFX(std::string_view name, int count)
{
    FXConfig* config = LoadFX(name);
    while (config && static_cast<int>(config->idle.size()) < count) {
        FXInstance* made = Make(*config);
        if (!made->reusable) return made->GetObject().Destroy();
        made->Recycle();
        config->idle.emplace_back(*made);
    }
}

void FXMgr::ClearCache()
{
    for (auto& [id, effect] : s->playing)
        if (effect) effect->m_config = nullptr; // without a config, it is destroyed at the end instead of reused
    for (auto& [name, config] : s->configs)
        if (config)
            for (Ref<FXInstance>& idle : config->idle)
                if (idle) idle->GetObject().Destroy();
    s->configs.clear();
    LevelMgr::SetNeedUnloadUnusedAssets();
    Log("FX cache cleared.");
}

void FXMgr::OnPause()
{
    for (auto& [id, effect] : s->playing)
        if (effect) effect->Pause();
}

void FXMgr::OnUnpause()
{
    for (auto& [id, effect] : s->playing)
        if (effect) effect->Resume();
}

std::size_t FXMgr::CountPlaying() { return s->playing.size(); }

void FXMgr::Install()
{
    static FXMgr player;
    s_current = &player;
}

std::uint64_t FXMgr::Play(std::string_view name, Object& where)
{
    const EffectHandle played = PlayFX(name, &where);
    return played.Id();
}

void FXMgr::End(std::uint64_t play, bool atOnce)
{
    FXInstance* effect = Find(play);
    if (!effect) return; // has already ended by itself, which isn't an error
    atOnce ? StopFX(play) : effect->EndFX();
}

// ---- groups

void FXInstanceUnion::Add(EffectHandle effect)
{
    std::erase_if(m_FXs, [](const EffectHandle& other) { return !other.IsPlaying(); });
    if (effect.IsPlaying()) m_FXs.push_back(effect);
}

void FXInstanceUnion::Hide() const
{
    for (const EffectHandle& effect : m_FXs)
        if (FXInstance* playing = FXMgr::Find(effect.Id())) playing->Hide();
}

void FXInstanceUnion::Show() const
{
    for (const EffectHandle& effect : m_FXs)
        if (FXInstance* playing = FXMgr::Find(effect.Id())) playing->Show(0);
}

void FXInstanceUnion::Clear()
{
    for (const EffectHandle& effect : std::exchange(m_FXs, {}))
        if (const FXInstance* playing = FXMgr::Find(effect.Id()); playing && playing->loop) FXMgr::StopFX(effect.Id());
}

void FXInstanceUnion::Stop()
{
    for (EffectHandle effect : std::exchange(m_FXs, {})) effect.Stop();
}

} // namespace kelmor
