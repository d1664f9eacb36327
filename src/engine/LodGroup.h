#pragma once

#include "engine/Renderer.h"

namespace kelmor
{

// The same body with more or fewer details, by how tall it comes out on the screen.
//     group.SetLevels({{.height = 0.5f, .renderers = {face, hands}}, {.height = 0.1f, .renderers = {blob}}});
class LodGroup : public Component
{
    PLAIN_COMPONENT(LodGroup)
    struct Level
    {
        float height = 0; // shares of the picture: shown above this, and not above that of the level before
        std::vector<Ref<Renderer>> renderers{};
    };
    void SetLevels(std::vector<Level> levels);
    const std::vector<Level>& Levels() const { return m_levels; }
    int Shown() const { return m_shown; } // beyond the last one: nothing of it

protected:
    void LateUpdate() override;

private:
    float HeightInPicture() const;
    std::vector<Level> m_levels;
    float m_height = 0; // of all of them, at scale 1
    int m_shown = 0;
};

} // namespace kelmor
