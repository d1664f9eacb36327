#pragma once

#include "engine/Renderer.h"

namespace kelmor
{

// Switches between versions of a model with more or less detail, depending on its height on the screen.
//     group.SetLevels({{.height = 0.5f, .renderers = {face, hands}}, {.height = 0.1f, .renderers = {blob}}});
class LodGroup : public Component
{
    PLAIN_COMPONENT(LodGroup)
    struct Level
    {
        float height = 0; // in fractions of the screen's height: the level is used above this height
        std::vector<Ref<Renderer>> renderers{};
    };
    void SetLevels(std::vector<Level> levels);
    int Shown() const { return m_shown; } // a number beyond the last level means that nothing is shown

protected:
    void LateUpdate() override;

private:
    float HeightInPicture() const;
    std::vector<Level> m_levels;
    float m_height = 0; // of all renderers, at scale 1
    int m_shown = 0;
};

} // namespace kelmor
