#pragma once

namespace kelmor
{

class ArmyAI;

// What trees and states do alike when an ability begins. The mind holds it until it has seen the end: isHeld.
void FireDefaultAbility(ArmyAI& ai); // at his target
bool FireActiveAbility(ArmyAI& ai);  // false: refused, and its energy given back

} // namespace kelmor
