#pragma once

#include "battle/deploy/GamePath.h"

#include <map>

namespace kelmor
{

class Army;

// Who will meet whom, as they stand now. Two who walk up to each other meet half-way; whoever falls on somebody from the side
// goes all the way, and who shoots draws a line. An army that is looked at stands out, with all that concerns it.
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
    };
    void Show(Army& army, Way& way);
    void Shot();               // whoever was put down shows whom he will shoot at
    std::map<int, Way> m_ways; // by army
};

} // namespace kelmor
