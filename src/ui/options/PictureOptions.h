#pragma once

namespace kelmor
{

struct Game;
void RegisterPicture(Game& game); // how fine it is, the frame rate, and what helps when memory runs short

} // namespace kelmor
