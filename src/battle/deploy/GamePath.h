#pragma once

#include "engine/Component.h"
#include "engine/Object.h"
#include "engine/Vector.h"

#include <span>
#include <vector>

// The ways that are drawn on the field before a fight: dots with an arrow for armies that walk, a line for those that shoot.
//     path->Set({from, corner, enemy}, GamePath::EndStyle::Flanking);       may be called each frame: an unchanged way is cheap
namespace kelmor
{

class GamePath : public Component
{
    PLAIN_COMPONENT(GamePath)
    enum class EndStyle
    {
        Normal,
        Flanking // attacks from the side
    };
    static GamePath& Create(Object& parent, bool isPlayer);

    // With fewer than two points, nothing is shown. The dots of a new path move out of the army with `leadSpeed` units per
    // second; 0: a changed path is shown at once.
    void Set(std::vector<Vec3> points, EndStyle style, float leadSpeed = 100);
    void SetHighlighted(bool isHighlighted);
    void SetPulsing(bool isPulsing); // a wave runs along the dots while the army is dragged

    static constexpr float segSpacing = 2.5f, endSpacingMin = 2, endMargin = 1;
    // The distances of the dots along the way; the last one is the arrow.
    static std::vector<float> NodesOf(std::span<const Vec3> points);

protected:
    void Update() override;

private:
    void Place(float lead);
    void Paint();

    bool m_isPlayer = false, m_isHighlighted = false, m_isPulsing = false;
    EndStyle m_style = EndStyle::Normal;
    std::vector<Vec3> m_points;
    std::vector<float> m_nodes;
    std::vector<Ref<Object>> m_dots; // more than needed now: they are used again
    Ref<Object> m_end;
    float m_length = 0, m_lead = 0; // length of the path, and the part that is already drawn
    float m_leadSpeed = 0;
};

class GameProjectile : public Component
{
    PLAIN_COMPONENT(GameProjectile)
    static GameProjectile& Create(Object& parent, bool isPlayer);

    void Set(const Vec3& from, const Vec3& to);
    void Hide();
    void SetHighlighted(bool isHighlighted);
    void Flash(); // a shot runs along it
    // The arc is higher for distant targets, so that it passes over the armies between.
    static float HeightOf(float distance);

protected:
    void Update() override;

private:
    void Paint();
    bool m_isPlayer = false, m_isHighlighted = false;
    Vec3 m_from{0}, m_to{0};
    Ref<Object> m_shaft, m_head, m_shot;
    float m_flash = 1; // the share that it has run
};

} // namespace kelmor
