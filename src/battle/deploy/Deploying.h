#pragma once

#include "battle/army/Army.h"
#include "collection/heroes/Teams.h"
#include "engine/Gestures.h"

namespace kelmor
{

// Where the player's armies stand before the fight: five rows side by side, three columns, the first in front.
class DeployArea
{
public:
    static constexpr int kRows = 5, kColumns = 3;
    static constexpr float kCell = 8;

    static Vec3 GridToWorld(DeployGridPosition cell);
    static DeployGridPosition WorldToGrid(const Vec3& place); // may lie outside
    static bool IsInside(DeployGridPosition cell);
    static Army* At(DeployGridPosition cell); // the player's army there, or null

    // Where a hero stands at first: where he stood the last time, else as near to the middle as he can, shooters behind.
    static DeployGridPosition FindCell(const Hero& hero);
    static void Save(); // for the next time
};

// The player moves his armies by finger. Over another one both change places; beside the field it goes back.
class DeployMgr : public Component
{
    PLAIN_COMPONENT(DeployMgr)
    static void Begin();
    static void Finish();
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
