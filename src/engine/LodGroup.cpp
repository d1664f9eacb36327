#include "engine/LodGroup.h"

#include "engine/Camera.h"

#include <algorithm>

namespace kelmor
{

void LodGroup::SetLevels(std::vector<Level> levels)
{
    m_levels = std::move(levels);
    m_shown = -1;
    float low = 0, high = 0; // relative to the object's position
    for (const Level& level : m_levels)
        for (const Ref<Renderer>& renderer : level.renderers) {
            const Bounds bounds = renderer->GetBounds();
            low = std::min(low, bounds.Low().y - GetObject().Position().y);
            high = std::max(high, bounds.High().y - GetObject().Position().y);
        }
    m_height = (high - low) / std::max(GetObject().Scale().y, 1e-4f);
}

float LodGroup::HeightInPicture() const
{
    const Camera* camera = Camera::Drawing(GetObject().Layer());
    if (!camera) return 0;
    const float away = camera->isOrthographic ? 1 : std::max(camera->ToView(GetObject().Position()).z, camera->nearest);
    return m_height * GetObject().Scale().y * camera->Magnification() / away;
}

void LodGroup::LateUpdate()
{
    const float height = HeightInPicture();
    const auto seen = std::ranges::find_if(m_levels, [height](const Level& level) { return height > level.height; });
    const int shown = static_cast<int>(seen - m_levels.begin());
    if (std::exchange(m_shown, shown) == shown) return;
    for (const Level& level : m_levels)
        for (const Ref<Renderer>& renderer : level.renderers)
            if (renderer) renderer->SetEnabled(&level - m_levels.data() == shown);
}

} // namespace kelmor
