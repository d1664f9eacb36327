#pragma once

#include "battle/deploy/GamePath.h"

#include <map>

namespace kelmor
{

class Army;
class ArmyAI;

// Shows which armies will fight each other from their present cells. Two armies that attack each other meet half-way; an army
// that flanks goes all the way, and for an army that shoots a line is drawn. The ways of the selected army are highlighted.
class DeployWays : public Component
{
    PLAIN_COMPONENT(DeployWays)

protected:
    void Created() override;
    void Update() override;

private:
    struct Way
    {
        Ref<GamePath> path;
        Ref<GameProjectile> line;
        Ref<ArmyAI> target; // the last one, also while it is being moved
        int slot = 0;
    };
    void Show(Army& army, Way& way);
    void Shot();               // shows the target of the shooting army that has just been placed
    std::map<int, Way> m_ways; // by army
};

} // namespace kelmor
