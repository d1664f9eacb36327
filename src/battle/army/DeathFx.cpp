#include "battle/army/DeathFx.h"

#include "assets/characters/CharacterDef.h"
#include "assets/effects/FXMgr.h"
#include "battle/Battle.h"
#include "battle/CombatTimebase.h"
#include "battle/army/ArmySounds.h"
#include "config/Configurations.h"
#include "config/SceneTools.h"
#include "engine/Engine.h"
#include "engine/Geometry.h"

#include <algorithm>

namespace kelmor
{
namespace
{
const Setting<float> kDecayDuration{"DeathDecayDuration", 1.5f}, kSoldiersLie{"DeathDecayDelayTime", 2.5f};
constexpr float kLeadersLie = 4; // seconds
std::vector<Ref<DeathFxBase>> s_running;
} // namespace

// ---- what all have in common

void DeathFxBase::Describe(Type<Self>& type) { type.Fields<&Self::startDelay>(); }

void DeathFxBase::StartDeathFx()
{
    Restore();
    m_hasBegun = true;
    m_delayTimer = startDelay;
    Begin();
    s_running.emplace_back(*this);
    Engine::AddToFrame(FrameStep::Animation, &DeathFxBase::AdvanceAll);
}

void DeathFxBase::Restore()
{
    Stop();
    m_isComplete = false;
    if (std::exchange(m_hasBegun, false)) End();
}

void DeathFxBase::Stop()
{
    std::erase_if(s_running, [this](const Ref<DeathFxBase>& one) { return one == this; });
}

void DeathFxBase::Destroyed()
{
    if (!Engine::IsQuitting()) Stop();
}

// Their own updates would end with the model that they hide.
void DeathFxBase::AdvanceAll()
{
    const float seconds = CombatTimebase::DeltaTime();
    if (seconds <= 0 || s_running.empty()) return;
    for (const Ref<DeathFxBase>& running : std::vector(s_running)) {
        if (!running) continue;
        if (running->m_delayTimer > 0 && (running->m_delayTimer -= seconds) > 0) continue;
        if (!running->Advance(seconds)) continue;
        running->m_isComplete = true;
        running->Stop();
    }
}

// ---- dissolving, sinking

void DeathDecay::Describe(Type<Self>& type) { type.Fields<&Self::decayTime>(); }

void DeathDecay::Begin()
{
    m_elapsed = 0;
    m_renderers.clear();
    for (Renderer* renderer : KUtility::FindRenderersWithTagOrSMR(GetObject(), CharacterDef::TAG_CHARACTER_MODEL))
        m_renderers.emplace_back(*renderer);
}

bool DeathDecay::Advance(float seconds)
{
    m_elapsed += seconds;
    const float duration = decayTime > 0 ? decayTime : kDecayDuration.Get();
    const float share = duration > 0 ? std::min(m_elapsed / duration, 1.0f) : 1;
    UpdateDecay(share);
    return share >= 1;
}

void DeathDecay::UpdateDecay(float share)
{
    for (const Ref<Renderer>& renderer : m_renderers)
        if (renderer) CharacterDef::SetDecay(*renderer, share);
}

void DeathDecay::End() { DeathDecay::UpdateDecay(0); }

void DeathDecaySink::Begin()
{
    DeathDecay::Begin();
    m_sinkInitPos = GetObject().LocalPosition();
}

void DeathDecaySink::UpdateDecay(float share) { GetObject().SetLocalPosition(m_sinkInitPos - Vec3(0, SINK_DEPTH * share, 0)); }

// ---- effects and sounds

void DeathPlayFx::Describe(Type<Self>& type) { type.Fields<&Self::fxList, &Self::hideCharacterBeforePlayFX>(); }

void DeathPlayFx::Begin()
{
    m_elapsed = 0;
    m_played = 0;
    std::ranges::stable_sort(fxList, {}, &FxInfo::delayTime);
}

bool DeathPlayFx::Advance(float seconds)
{
    m_elapsed += seconds;
    for (; m_played < fxList.size() && fxList[m_played].delayTime <= m_elapsed; ++m_played)
        if (!Battle::Current().catchingUp) Play(fxList[m_played]);
    return m_played == fxList.size() && std::ranges::none_of(m_playing, &EffectHandle::IsPlaying);
}

void DeathPlayFx::Play(const FxInfo& info)
{
    Object& object = GetObject();
    ArmySounds::PlayUnplaced(info.soundName);
    if (info.fxName.empty()) return;
    if (!hideCharacterBeforePlayFX) {
        m_playing.push_back(PlayEffect(info.fxName, object));
        return;
    }
    const Vec3 place = object.Position(), angles = AnglesOf(object.LocalRotation());
    if (const auto* character = object.GetAbove<CharacterDef>(true)) character->GetObject().SetActive(false);
    const EffectHandle effect = FXMgr::PlayFX(info.fxName, nullptr, place, angles);
    if (const FXInstance* played = FXMgr::Find(effect.Id())) played->GetObject().SetLayerOfTree(object.Layer());
    m_playing.push_back(effect);
}

void DeathPlayFx::End()
{
    for (EffectHandle& effect : m_playing) effect.Stop();
    m_playing.clear();
}

void DeathHideObject::Created()
{
    const auto* character = GetObject().GetAbove<CharacterDef>(true);
    if (character && character->loadType == LoadType::Statue) GetObject().SetActive(false);
}

bool DeathHideObject::Advance(float)
{
    GetObject().SetActive(false);
    return true;
}

// ---- all of a model

DeathFx DeathFx::OfCommander(Object& model)
{
    DeathFx all;
    for (DeathFxBase* effect : model.GetAllBelow<DeathFxBase>(true)) all.m_effects.emplace_back(*effect);
    if (!all.m_effects.empty()) return all;
    auto& usual = model.Add<DeathDecay>();
    usual.SetDelayTime(kLeadersLie);
    all.m_effects.emplace_back(usual);
    return all;
}

DeathFx DeathFx::OfSoldier(Object& model)
{
    DeathFx one;
    auto* own = model.GetBelow<DeathDecay>(true);
    if (!own) {
        own = &model.Add<DeathDecaySink>();
        own->SetDelayTime(kSoldiersLie);
    }
    one.m_effects.emplace_back(*own);
    return one;
}

void DeathFx::Start() const
{
    for (const Ref<DeathFxBase>& effect : m_effects)
        if (effect) effect->StartDeathFx();
}
bool DeathFx::IsComplete() const
{
    return std::ranges::all_of(m_effects, [](const Ref<DeathFxBase>& effect) { return !effect || effect->IsComplete(); });
}
void DeathFx::Restore() const
{
    for (const Ref<DeathFxBase>& effect : m_effects)
        if (effect) effect->Restore();
}

} // namespace kelmor
