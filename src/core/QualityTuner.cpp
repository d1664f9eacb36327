#include "core/QualityTuner.h"

#include "config/Configurations.h"
#include "config/Session.h"
#include "core/GameCore.h"
#include "core/GameQualities.h"
#include "core/LevelMgr.h"
#include "core/Nodes.h"
#include "engine/Log.h"

namespace kelmor
{
namespace
{
const Setting<bool> kEnabled{"TuningForkEnabled", true};
const Setting<int> kMostLevel{"MaxQualityLevel", 3};

struct State
{
    Ref<QualityTuner> tuner;
};
Session<State> s;
TunerLibrary* s_library = nullptr;
} // namespace

TunerLibrary& TunerLibrary::Current()
{
    static TunerLibrary none;
    return s_library ? *s_library : none;
}
void TunerLibrary::Set(TunerLibrary* library) { s_library = library; }

void QualityTuner::Init()
{
    if (kEnabled) s->tuner = GameCore::Instance().GetObject().GetOrAdd<QualityTuner>();
}

QualityTuner* QualityTuner::Active()
{
    QualityTuner* tuner = kEnabled ? s->tuner.Get() : nullptr;
    return tuner && tuner->m_initialize ? tuner : nullptr;
}

void QualityTuner::Started()
{
    m_initialize = TunerLibrary::Current().Start();
    Log("Tuningfork is {}initialized", m_initialize ? "" : "not ");
    if (!m_initialize) return;
    On(TunerLibrary::Current().onFidelity, &Self::Receive);
    On(LevelMgr::Instance().onLoadingBegin, &Self::LoadBegins);
    On(LevelMgr::Instance().onLoadingEnd, &Self::NotLoadingAnnotation);
    On(ClientContext::Instance().onContextInto, &Self::Entered);
    SetEnvironment(TunerAnnotation::City);
    UpdateFidelityParameters();
}

void QualityTuner::Entered(const ContextNodeType& place)
{
    if (place == ContextNodeType::HeroTempleSelect) SetEnvironmentToHeroTemple();
    if (place == ContextNodeType::Manor) SetEnvironmentToCity();
    if (place == ContextNodeType::ChestRoom) SetEnvironmentToTreasureRoom();
}

void QualityTuner::Receive(int level)
{
    Log("Receive fidelity parameters: {}", level);
    const auto proposed = static_cast<QualityLevel>(level);
    if (level >= 0 && level <= kMostLevel && proposed < QualityLevel::Unknown && proposed != GameQualities::Level())
        GameQualities::Propose(proposed);
}

void QualityTuner::LoadBegins(const std::string& levelName, const std::string&, bool)
{
    UpdateEnvironment(levelName);
    LoadingAnnotation();
}

void QualityTuner::SetCurrentAnnotation(TunerAnnotation::LoadingState state)
{
    if (const QualityTuner* tuner = Active())
        TunerLibrary::Current().SetAnnotation({.loadingState = state, .currentEnvironment = tuner->m_environment});
}

void QualityTuner::SetEnvironment(TunerAnnotation::Environment environment)
{
    if (QualityTuner* tuner = Active()) tuner->m_environment = environment;
    NotLoadingAnnotation();
}

void QualityTuner::SetEnvironmentToTreasureRoom()
{
    if (QualityTuner* tuner = Active()) tuner->m_environment = TunerAnnotation::Treasureroom;
}

void QualityTuner::UpdateFidelityParameters()
{
    if (Active()) TunerLibrary::Current().SetFidelity(static_cast<int>(GameQualities::Level()));
}

void QualityTuner::UpdateEnvironment(std::string_view levelName)
{
    QualityTuner* tuner = levelName.empty() ? nullptr : Active();
    if (!tuner) return;
    const auto has = [levelName](std::string_view part) { return levelName.find(part) != std::string_view::npos; };
    const auto environment = has("City")                 ? TunerAnnotation::City
                             : has("Campaign")           ? TunerAnnotation::Campaign
                             : has("Reg") && has("@SVS") ? TunerAnnotation::Battlefield
                             : has("TocDemoScene")       ? TunerAnnotation::Tocscene
                             : has("SiegeMain")          ? TunerAnnotation::Siegemain
                                                         : TunerAnnotation::Invalid;
    if (environment != TunerAnnotation::Invalid) return SetEnvironment(environment);
    tuner->m_environment = environment;
}

} // namespace kelmor
