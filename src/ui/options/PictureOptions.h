#pragma once

namespace kelmor
{

struct Game;
void RegisterPicture(Game& game); // graphics quality, frame rate and low memory

} // namespace kelmor
