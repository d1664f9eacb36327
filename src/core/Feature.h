#pragma once

namespace kelmor
{

class Answers;
class Starts;

// Registers the core's start-up steps and its handlers for server messages.
void RegisterCore(Answers& answers, Starts& starts);

} // namespace kelmor
