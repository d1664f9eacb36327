#include "battle/Plan.h"

namespace kelmor
{

bool StartBattle(const BattlePlan& plan, std::string_view commander)
{
    if (!plan.send || (plan.check && !plan.check())) return false;
    plan.send(commander);
    return true;
}

} // namespace kelmor
