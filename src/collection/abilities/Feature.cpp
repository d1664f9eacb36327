#include "collection/abilities/AbilityData.h"
#include "core/Game.h"
#include "core/Starts.h"

namespace kelmor
{
const Feature abilities = [](Game& game) { game.starts.Add("AbilityData", &AbilityData::Init); };
} // namespace kelmor
