#pragma once

namespace kelmor
{

class Answers;

// What the connection itself takes of the server's answers and pushes.
void RegisterConnection(Answers& answers);

} // namespace kelmor
