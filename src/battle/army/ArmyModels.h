#pragma once

#include "assets/AnimatorProxy.h"

namespace kelmor
{

class Army;

// What one sees of an army: its leader and as many soldiers as it has strength. It only looks; nothing depends on it.
class ArmyModels : public Component
{
    PLAIN_COMPONENT(ArmyModels)
    void Show(Army& army);

protected:
    void LateUpdate() override;
    void Destroyed() override;

private:
    struct Figure
    {
        Ref<Object> model; // null until its bundle is there
        AnimatorProxy animator;
        float delay = 0;  // before he does what the others do
        float fallen = 0; // seconds since then
        bool isDown = false;
    };
    void LoadSoldiers(const std::string& model);
    void Place(Figure& figure, const Ref<Object>& model, const Vec3& place, float turn);
    void Strike() { m_sinceBlow = 0; }
    void Cast();
    void Move(Figure& figure, float seconds);
    Ref<Army> m_army;
    std::vector<Figure> m_figures; // the leader first
    float m_sinceBlow = 100;
    bool m_walks = false;
};

} // namespace kelmor
