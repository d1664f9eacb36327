#pragma once

namespace kelmor
{

class Answers;
class Starts;

// What of the core start-up begins, and what it hears of the server.
void RegisterCore(Answers& answers, Starts& starts);

} // namespace kelmor
