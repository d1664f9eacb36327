#pragma once

namespace kelmor
{

class Answers;
class Starts;

// What the core itself takes of the server's news and of the buttons, and what of it start-up begins.
void RegisterCore(Answers& answers, Starts& starts);

} // namespace kelmor
