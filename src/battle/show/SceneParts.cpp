#include "battle/show/SceneParts.h"

#include "assets/characters/CharacterDef.h"
#include "battle/CombatObjMgr.h"
#include "battle/show/CameraPathMgr.h"
#include "core/Game.h"
#include "engine/Camera.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Random.h"

#include <cmath>

namespace kelmor
{

// In viewers the player turns the whole model.
const Feature lockedParts = [](Game&) {
    CharacterDef::OnSetup().Add([](Object& model, LoadType type) {
        if (type != LoadType::Viewer) return;
        for (LockRotation* part : model.GetAllBelow<LockRotation>(true)) part->SetEnabled(false);
    });
};

void BattleScene::Enabled()
{
    for (const CameraPathLocator* locator : GetObject().GetAllBelow<CameraPathLocator>(true)) {
        Log("CameraPathLocator found \"{}\".", locator->GetObject().Name());
        locator->GetObject().SetActive(true);
    }
}

void BattleScene::Disabled()
{
    if (!Engine::IsQuitting()) CombatObjMgr::Clear();
}

void LODController::Describe(Type<Self>& type)
{
    type.Fields<&Self::screenRelativeTransitionHeight, &Self::renderersHigh, &Self::renderersLow>();
}

void LODController::Started()
{
    float& height = screenRelativeTransitionHeight;
    if (height >= 0 && height <= 1) return;
    height = std::abs(std::fmod(height, 1.0f));
    LogWarning("ScreenRelativeTransitionHeight is out of range. It is {} now.", height);
}

void LODController::LateUpdate()
{
    const Camera* camera = Camera::Main();
    if (!camera || renderersHigh.empty() || !renderersHigh.front()) return;
    const Bounds bounds = renderersHigh.front()->GetBounds();
    const float distance = camera->isOrthographic ? 1 : std::max(camera->ToView(bounds.center).z, camera->nearest);
    const bool isNear = bounds.size.y * camera->Magnification() / distance > screenRelativeTransitionHeight;
    if (const Shown now = isNear ? Shown::High : Shown::Low; std::exchange(m_shown, now) == now) return;
    for (const Ref<Renderer>& renderer : renderersHigh)
        if (renderer) renderer->SetEnabled(isNear);
    for (const Ref<Renderer>& renderer : renderersLow)
        if (renderer) renderer->SetEnabled(!isNear);
}

void DirectionSelector::SetCurrentDirection(int direction)
{
    if (std::exchange(m_currentDirection, direction) == direction) return;
    for (Object* child : GetObject().Children())
        if (const auto* marker = child->Get<DirectionIndicator>()) child->SetActive(marker->direction != direction);
}
void DirectionIndicator::Describe(Type<Self>& type) { type.Fields<&Self::direction>(); }

void UnitFlagRandomEffect::Describe(Type<Self>& type)
{
    type.Fields<&Self::randomStep, &Self::randomStepRandomOffset, &Self::flagAnimation, &Self::clips>();
}

void UnitFlagRandomEffect::Started()
{
    if (!flagAnimation || clips.empty()) return;
    static int s_banners = 0;
    m_seed = ++s_banners;
    randomStep += (2 * Chance(m_seed, 0, 8) - 1) * randomStepRandomOffset;
    Repeat(randomStep, randomStep, &UnitFlagRandomEffect::RandomFlag);
}

void UnitFlagRandomEffect::RandomFlag()
{
    const auto chosen = static_cast<std::size_t>(Chance(m_seed, ++m_turn, 8) * static_cast<float>(clips.size()));
    if (flagAnimation) flagAnimation->Play(Name(clips[std::min(chosen, clips.size() - 1)]));
}

} // namespace kelmor
