#pragma once

#include "battle/abilities/Ability.h"

namespace kelmor
{

// A cannon in a scene that shoots at the nearest enemy. It isn't an army: it can't be attacked, targeted or stunned. The towers
// that defend a team are armies.
//     Watch
//         [ShootingTower]
//             type: Ballista
//             team: TEAM_ENEMY
//             mainCannon: muzzle
// "ShootingTowerDef" names a hero for each type, whose stats and ability the tower has.
class ShootingTower : public Component, public ICombatObject
{
    COMPONENT(ShootingTower)
    static constexpr float TOWER_MIN_ATK_COOL_DOWN = 0.001f; // seconds

    std::string type;
    int level = 1;
    proto::Team team = proto::TEAM_ENEMY;
    Ref<Object> mainCannon; // the origin of its shots; without one, the tower's position

    void Init(int id); // adds it to the battle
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
