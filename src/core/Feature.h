#pragma once

namespace kelmor
{

class Answers;

// What the core itself takes of the server's news, and of the buttons.
void RegisterCore(Answers& answers);

} // namespace kelmor
