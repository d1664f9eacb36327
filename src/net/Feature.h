#pragma once

namespace kelmor
{

class Answers;

// Registers the connection's own handlers for server messages.
void RegisterConnection(Answers& answers);

} // namespace kelmor
