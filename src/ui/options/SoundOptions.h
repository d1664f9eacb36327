#pragma once

namespace kelmor
{

class Starts;
void RegisterSounds(Starts& starts); // and how loud the player wants them

} // namespace kelmor
