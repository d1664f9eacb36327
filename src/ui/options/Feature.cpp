#include "core/Game.h"
#include "ui/options/SoundOptions.h"

namespace kelmor
{

static const Feature options = [](Game& game) { RegisterSounds(game.starts); };

} // namespace kelmor
