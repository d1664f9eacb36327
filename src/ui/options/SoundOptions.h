#pragma once

namespace kelmor
{

class Starts;
void RegisterSounds(Starts& starts); // sounds and the player's volume settings

} // namespace kelmor
