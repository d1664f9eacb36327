#pragma once

// Not used yet: changes an object's materials for a while and restores them.

#include "engine/Color.h"
#include "engine/Renderer.h"

#include <span>
#include <vector>

namespace kelmor
{

// Changes the materials of its object as long as it exists. Several modifiers can be added and removed in any order.
class MaterialModifier : public Component
{
    PLAIN_COMPONENT(MaterialModifier)

    virtual void ApplyMaterial(std::span<Renderer* const> renderers) = 0;

protected:
    void Created() override; // takes effect over the earlier modifiers
    void Destroyed() override;
};

// For buildings that rise from the ground: the materials begin at height 0.
class ConstructionEffect : public MaterialModifier
{
    PLAIN_COMPONENT(ConstructionEffect)
    void ApplyMaterial(std::span<Renderer* const> renderers) override;
};

// Stores the materials that each modifier has replaced, to restore them later.
class MaterialModifierMgr : public Component
{
    PLAIN_COMPONENT(MaterialModifierMgr)

    void Push(MaterialModifier& modifier);
    void Pop(const MaterialModifier& modifier);

private:
    struct MaterialModifierInfo
    {
        const MaterialModifier* modifier;
        std::vector<MaterialPtr> materials; // copies of all renderers' materials in sequence
    };
    std::vector<Renderer*> Renderers() const; // only those that still exist
    std::vector<MaterialPtr> SaveMaterials() const;
    void RestoreMaterials(const std::vector<MaterialPtr>& saved) const;
    std::vector<Ref<Renderer>> m_renderers;
    std::vector<MaterialModifierInfo> m_modifiers; // from oldest to newest
    bool m_hasGathered = false;
};

// Changes the colour of an effect's materials over time, and restores it when disabled.
class MaterialValueAnimator : public Component
{
    COMPONENT(MaterialValueAnimator)

    std::vector<Ref<Renderer>> myRenderers; // empty: all on the object and below it
    bool m_changeColor = false, m_changeAlpha = false;
    Color m_TintColor = kWhite;
    bool m_runReverse = false;
    float m_time = 0; // in seconds
    bool IsDone() const { return m_done; }

protected:
    void Enabled() override;
    void Update() override;
    void Disabled() override;

private:
    struct MaterialAnimInfo
    {
        MaterialPtr material;
        MaterialKey colorSetting;
        Color start, end;
    };
    void Apply() const;
    std::vector<MaterialAnimInfo> m_materials;
    float m_deltaTime = 0;
    bool m_done = false;
};

} // namespace kelmor
