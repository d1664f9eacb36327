#include "modes/chess/AutoChessFog.h"

#include "battle/flow/CombatMgr.h"
#include "config/Configurations.h"
#include "engine/Engine.h"

namespace kelmor
{

static const Setting<float> kTime{"AutoChessFogAnimaTime", 5};

void AutoChessFog::Describe(Type<Self>& type) { type.Fields<&Self::left, &Self::right, &Self::away>(); }

void AutoChessFog::Created() { On(CombatMgr::OnDeploying, &Self::Change); }

void AutoChessFog::Enabled()
{
    for (const auto& side : {left, right})
        if (side) side->SetLocalPosition(Vec3(0));
}

void AutoChessFog::Change(const bool& isDeploying)
{
    if (!isDeploying) Disperse();
}

Process AutoChessFog::Disperse()
{
    co_await NextFrame(); // the enemy is installed from then on
    co_await Until([] { return !CombatMgr::Instance().TaskHasProgress(); });
    const double begun = Clock::Game(), seconds = std::max<double>(kTime, 0.1);
    for (double share = 0; share < 1;) {
        co_await NextFrame();
        share = std::min((Clock::Game() - begun) / seconds, 1.0);
        const float gone = away * static_cast<float>(share * share);
        if (left) left->SetLocalPosition({-gone, 0, 0});
        if (right) right->SetLocalPosition({gone, 0, 0});
    }
}

} // namespace kelmor
