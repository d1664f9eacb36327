#pragma once

#include "assets/characters/AutoPlayAnimations.h"
#include "engine/Renderer.h"

// Small components for the templates of battlefields and their objects.
namespace kelmor
{

// The root of a battlefield: shows objects again that the last battle has hidden, and removes all armies when the scene is
// unloaded.
class BattleScene : public Component
{
    PLAIN_COMPONENT(BattleScene)

protected:
    void Enabled() override;
    void Disabled() override;
};

// Replaces a detailed model by a simple one when it is far away.
class LODController : public Component
{
    COMPONENT(LODController)
    float screenRelativeTransitionHeight = 0.08f; // share of the screen's height above which the detailed model is shown
    std::vector<Ref<Renderer>> renderersHigh, renderersLow;

protected:
    void Started() override;
    void LateUpdate() override;

private:
    enum class Shown
    {
        Unknown,
        High,
        Low
    } m_shown = Shown::Unknown;
};

// Keeps its rotation when its parent turns.
class LockRotation : public Component
{
    PLAIN_COMPONENT(LockRotation)

protected:
    void Started() override { m_rotation = GetObject().Rotation(); }
    void LateUpdate() override { GetObject().SetRotation(m_rotation); }

private:
    Quat m_rotation{1, 0, 0, 0};
};

// Not used yet: shows all DirectionIndicators on its children except the one for the current direction.
class DirectionSelector : public Component
{
    PLAIN_COMPONENT(DirectionSelector)
    int CurrentDirection() const { return m_currentDirection; }
    void SetCurrentDirection(int direction);

private:
    int m_currentDirection = -1;
};
class DirectionIndicator : public Component
{
    COMPONENT(DirectionIndicator)
    int direction = 0;
};

// Moves a banner in the wind: plays a random clip at intervals that differ between banners.
class UnitFlagRandomEffect : public Component
{
    COMPONENT(UnitFlagRandomEffect)
    float randomStep = 3, randomStepRandomOffset = 0.5f; // seconds, and the greatest deviation of a banner
    Ref<ClipPlayer> flagAnimation;
    std::vector<std::string> clips;

protected:
    void Started() override;

private:
    void RandomFlag();
    int m_seed = 0, m_turn = 0;
};

} // namespace kelmor
