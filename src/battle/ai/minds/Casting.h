#pragma once

namespace kelmor
{

class ArmyAI;

// Starts abilities, for behaviour trees and state machines. The AI sets isHeld until it has noticed the end.
void FireDefaultAbility(ArmyAI& ai); // at the current target
bool FireActiveAbility(ArmyAI& ai);  // false if it can't be cast; the energy is returned

} // namespace kelmor
