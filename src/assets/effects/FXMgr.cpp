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
#include <unordered_map>

namespace kelmor
{
namespace
{
std::uint64_t s_lastId = 0; // never again the same: an old handle reaches nobody else's effect

struct State
{
    std::map<std::string, std::unique_ptr<FXConfig>, std::less<>> configs; // null: the bundle doesn't hold it
    std::unordered_map<std::uint64_t, Ref<FXInstance>> playing;
    Ref<Object> root; // where those lie that wait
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

FXConfig* LoadFX(std::string_view name)
{
    if (name.empty()) return nullptr;
    if (const auto known = s->configs.find(name); known != s->configs.end()) return known->second.get();
    if (!ResourceMgr::CanLoad("fxs")) return nullptr; // it may come yet
    const TemplatePtr source = Template::From(ResourceMgr::Load("fxs", name, "GameObject", false));
    std::unique_ptr<FXConfig>& config = s->configs[std::string(name)];
    if (source) config = std::make_unique<FXConfig>(FXConfig{std::string(name), source, {}});
    return config.get();
}
} // namespace

// ---- one effect

void FXInstance::Describe(Type<Self>& type) { type.Fields<&Self::loop, &Self::reusable, &Self::atLeast>(); }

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
}

void FXInstance::Resume()
{
    m_isPaused = false;
    for (auto& emitter : m_emitters)
        if (emitter) emitter->Resume();
    for (auto& part : m_watchers)
        if (part) part->Unpause();
}

bool FXInstance::Done() const
{
    const auto isOver = [this](const auto& part) {
        if (!part) return true;
        if constexpr (requires { part->IsPaused(); })
            return !part->IsEmitting() && part->Count() == 0;
        else if constexpr (requires { part->Edges(); })
            return (m_isEnding || !loop) && part->Count() < 2; // it flies on for as long as it is carried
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
    GetObject().SetActive(false);
    GetObject().SetParent(&Root(), Keep::Nothing);
}

void FXInstance::Destroyed()
{
    if (m_id && !Engine::IsQuitting()) s->playing.erase(m_id);
}

// ---- all of them

FXInstance* FXMgr::Make(FXConfig& config)
{
    Object& object = config.source->CopyInactive(&Root());
    auto& made = object.GetOrAdd<FXInstance>();
    made.m_config = &config;
    const auto find = [&]<class Part>(std::vector<Ref<Part>>& parts) {
        for (Part* part : object.GetAllBelow<Part>(true)) parts.emplace_back(*part);
    };
    find(made.m_emitters);
    find(made.m_trails);
    find(made.m_watchers);
    find(made.m_leaving);
    return &made;
}

EffectHandle FXMgr::PlayFX(std::string_view name, Object* parent, const Vec3& position, const Vec3& angles)
{
    FXConfig* config = LoadFX(name);
    if (!config) return {};
    FXInstance* effect = nullptr;
    while (!effect && !config->idle.empty()) {
        effect = config->idle.front().Get();
        config->idle.pop_front();
    }
    if (!effect) effect = Make(*config);
    Object& object = effect->GetObject();
    const Quat own = object.LocalRotation();
    object.SetParent(parent ? parent : &Root(), Keep::Local);
    object.SetLocalPosition(position);
    if (angles != Vec3(0)) object.SetLocalRotation(own * TurnOf(angles));
    if (parent) object.SetLayerOfTree(parent->Layer());
    const std::uint64_t id = ++s_lastId;
    s->playing.emplace(id, *effect);
    effect->Play(id);
    return EffectHandle(id);
}

FXInstance* FXMgr::Find(std::uint64_t id)
{
    const auto found = s->playing.find(id);
    return found == s->playing.end() ? nullptr : found->second.Get();
}

void FXMgr::StopFX(std::uint64_t id)
{
    const auto found = s->playing.extract(id);
    FXInstance* effect = found ? found.mapped().Get() : nullptr;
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
        if (effect) effect->m_config = nullptr; // it ends as those that aren't reusable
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
    if (FXInstance* effect = atOnce ? nullptr : Find(play)) return effect->EndFX();
    StopFX(play);
}

} // namespace kelmor
