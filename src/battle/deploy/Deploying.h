#pragma once

#include "battle/flow/DeployArea.h"
#include "engine/Gestures.h"

namespace kelmor
{

// The player moves his armies by finger. Over another one both change places; beside the field it goes back.
class DeployMgr : public Component
{
    PLAIN_COMPONENT(DeployMgr)
    static void Show(bool isDeploying);
    static bool IsMovingArmy() { return s_current && s_current->m_dragged; }

protected:
    void Created() override;
    void Destroyed() override;

private:
    void Touch(const Gesture& gesture);
    void Drag(const Gesture& gesture);
    void Release();
    void Hover(DeployGridPosition cell);
    void ShowWays();
    void Paint(DeployGridPosition cell, const Color& color);
    Object& Dot();

    inline static Ref<DeployMgr> s_current;
    Ref<Army> m_dragged, m_partner; // the partner gives way, as long as the finger is over his cell
    DeployGridPosition m_origin, m_hovered;
    bool m_isInside = true;
    Vec3 m_offset{0}; // from the finger to his middle
    std::vector<Ref<Object>> m_tiles, m_dots;
    std::size_t m_usedDots = 0;
};

} // namespace kelmor
