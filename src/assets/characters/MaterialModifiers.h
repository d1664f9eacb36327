#pragma once

#include "engine/Color.h"
#include "engine/Renderer.h"

#include <span>
#include <vector>

namespace kelmor
{

// Changes the materials of its object for as long as it is there. Several may lie over each other and go in any order.
class MaterialModifier : public Component
{
    PLAIN_COMPONENT(MaterialModifier)

    virtual void ApplyMaterial(std::span<Renderer* const> renderers) = 0;

protected:
    void Created() override; // over what was there before
    void Destroyed() override;
};

// A house that grows out of the ground: its materials begin at height 0.
class ConstructionEffect : public MaterialModifier
{
    PLAIN_COMPONENT(ConstructionEffect)
    void ApplyMaterial(std::span<Renderer* const> renderers) override;
};

// Knows what each modifier of an object has found, so that it can be put back.
class MaterialModifierMgr : public Component
{
    PLAIN_COMPONENT(MaterialModifierMgr)

    void Push(MaterialModifier& modifier);
    void Pop(const MaterialModifier& modifier);

private:
    struct MaterialModifierInfo
    {
        const MaterialModifier* modifier;
        std::vector<MaterialPtr> materials; // copies, of one renderer after the other
    };
    std::vector<Renderer*> Renderers() const; // that still live
    std::vector<MaterialPtr> SaveMaterials() const;
    void RestoreMaterials(const std::vector<MaterialPtr>& saved) const;
    std::vector<Ref<Renderer>> m_renderers;
    std::vector<MaterialModifierInfo> m_modifiers; // oldest first
    bool m_hasGathered = false;
};

// Leads the colour of an effect's materials to another one, and puts it back when it is switched off.
class MaterialValueAnimator : public Component
{
    COMPONENT(MaterialValueAnimator)

    std::vector<Ref<Renderer>> myRenderers; // none: all on the object and below it
    bool m_changeColor = false, m_changeAlpha = false;
    Color m_TintColor = kWhite;
    bool m_runReverse = false;
    float m_time = 0; // seconds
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
