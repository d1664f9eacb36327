#pragma once

#include "battle/abilities/Ability.h"

namespace kelmor
{

// A cannon that stands in a scene and shoots at whoever is nearest. It is no army: nobody can strike, choose or hold it. The
// towers that defend a team are armies of their own kind.
//     Watch
//         [ShootingTower]
//             type: Ballista
//             team: TEAM_ENEMY
//             mainCannon: muzzle
// Stats and ability are those of the hero who stands for its type in "ShootingTowerDef".
class ShootingTower : public Component, public ICombatObject
{
    COMPONENT(ShootingTower)
    static constexpr float TOWER_MIN_ATK_COOL_DOWN = 0.001f; // seconds

    std::string type;
    int level = 1;
    proto::Team team = proto::TEAM_ENEMY;
    Ref<Object> mainCannon; // where its shots leave; without one, where it stands

    void Init(int id); // it joins the battle
    void Join();       // with an id of its own, and shoots
    void BeginCombat() { m_battleBegin = true; }
    void StopCombat() { m_battleBegin = false; }
    bool InCombat() const { return m_battleBegin; }
    void FireShoot();

    std::string ICO_Name() const override { return type; }
    Object* ICO_SceneObject() const override { return &GetObject(); }
    Vec3 ICO_Position() const override { return GetObject().Position(); }
    AbilityPoints ICO_Commander() const override;
    int ICO_GetAbilityLevel(std::string_view) const override { return level; }

protected:
    void Started() override;
    void Update() override;
    void Destroyed() override;

private:
    Ability m_ability;
    float m_coolDown = 0; // seconds until the next shot
    bool m_battleBegin = false;
};

} // namespace kelmor
