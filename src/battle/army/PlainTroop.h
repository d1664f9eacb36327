#pragma once

#include "engine/Puppet.h"

namespace kelmor
{

class Army;

// What one sees of an army: its leader and as many soldiers as it has strength. It only looks; nothing depends on it.
class PlainTroop : public Component
{
    PLAIN_COMPONENT(PlainTroop)
    void Show(Army& army);

protected:
    void LateUpdate() override;

private:
    struct Figure
    {
        Ref<Puppet> body;
        Vec3 place{0}; // behind the leader
        float stride = 0;
        float fallen = 0; // seconds since then
        bool isDown = false;
    };
    void Swing() { m_swing = 0; }
    void Move(Figure& figure, bool isLeader, float seconds);
    Ref<Army> m_army;
    std::vector<Figure> m_figures; // the leader first
    float m_swing = 0;             // seconds since the last blow
};

} // namespace kelmor
